#pragma once
#include <QObject>

class Pane;
class PaneArea;

// Background colours that the user gave to panes. While he picks, a right click on one of them asks for it.
class PaneColours : public QObject
{
    Q_OBJECT
public:
    explicit PaneColours(PaneArea *area);

    void load();
    bool save() const;
    void setPicking(bool on);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    PaneArea *area_;
    bool picking_ = false;
};
