#pragma once
#include <QMap>
#include <QToolBar>

class Commands;

// The bar below the menu: each command is its name with its key above it.
//
//     addToolBar(new CommandBar(commands_, this)); // Qt::BottomToolBarArea: at the bottom
class CommandBar : public QToolBar
{
    Q_OBJECT
public:
    explicit CommandBar(Commands *commands, QWidget *parent = nullptr);

    void setMenusShown(bool shown); // a button for each menu, while the menu bar is hidden
    void setButtonShown(const QString &id, bool shown);
    void setPictureSize(int pixels);       // a line drawing over each command; 0: none
    QPoint below(const QString &id) const; // on the screen, for the menu that a command pops up

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    struct Entry {
        QAction *place;
        QWidget *button;
        bool rare;
        bool wanted = true;
    };
    void addMenus(Commands *commands);
    void fit();

    QMap<QString, int> byId_;
    QList<Entry> entries_;
    int menus_ = 0; // the first entries
};
