#pragma once
#include <QElapsedTimer>
#include <QWidget>

class QLabel;
class QPushButton;

// A long run: how far it is, a way to stop it, and by name what was skipped. The window stays alive
// meanwhile, but takes nothing else on.
//
//     progress->start(int(claims.size()));
//     for (int i = 0; i < claims.size() && progress->at(i); ++i)
//         if (!check(claims[i])) progress->skip(claims[i].name());
//     progress->finish();
class Progress : public QWidget
{
    Q_OBJECT
public:
    explicit Progress(QWidget *parent = nullptr);
    ~Progress() override { finish(); }

    void start(int total);
    bool at(int done); // false once the user has stopped the run
    void skip(const QString &what);
    void finish();
    bool isStopped() const { return stopped_; }
    const QStringList &skipped() const { return skipped_; }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    class Bar;
    Bar *bar_;
    QPushButton *stop_;
    QLabel *skippedText_;
    QStringList skipped_;
    QElapsedTimer lastLook_;
    bool running_ = false;
    bool stopped_ = false;
};
