#pragma once
#include "platform/longrun.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QWidget>

class QLabel;
class QPushButton;

// A long run: how far it is, a way to stop it, and by name what was skipped. The window stays alive
// meanwhile, but takes nothing else on.
//
//     Progress::Run run(progress_, int(claims.size()));
//     for (int i = 0; i < claims.size() && run.at(i); ++i)
//         if (!check(claims[i])) run.skip(claims[i].name());
class Progress : public QWidget
{
    Q_OBJECT
public:
    // One run. It ends with its block, also when an error leaves it.
    class Run : public LongRun
    {
    public:
        Run(Progress *progress, int total) : progress_(progress) { progress_->start(total); }
        ~Run() override { progress_->finish(); }
        Q_DISABLE_COPY(Run)
        bool at(int done) { return progress_->at(done); } // false once the user has stopped it
        void say(const QString &text) override;
        bool step(qsizetype done, qsizetype total, const QString &text = {}) override;
        void skip(const QString &what) override;

    private:
        Progress *progress_;
    };

    explicit Progress(QWidget *parent = nullptr);
    void setStopText(const QString &text);
    const QStringList &skipped() const { return skipped_; }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void start(int total);
    bool at(int done);
    void skip(const QString &what);
    void finish();

    class Bar;
    Bar *bar_;
    QPushButton *stop_;
    QLabel *skippedText_;
    QStringList skipped_;
    QElapsedTimer lastLook_;
    QPointer<QWidget> before_; // had the keys
    bool stopped_ = false;
};
