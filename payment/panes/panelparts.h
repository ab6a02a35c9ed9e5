#pragma once
#include "look/sheetview.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

// What the panels of the payment window are made of.

inline QVBoxLayout *panelLayout(QWidget *panel)
{
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins(0, 8, 0, 0);
    layout->setSpacing(8);
    return layout;
}

// A double click on any of them lists in full.
inline constexpr char panelTitleName[] = "panelTitle";
inline QLabel *panelTitle(const QString &text)
{
    auto *title = new QLabel(text);
    title->setObjectName(panelTitleName);
    title->setProperty("role", "strong");
    return title;
}

// Enter presses it only while it has the keys.
inline QPushButton *panelButton(const QString &text, std::function<void()> done, const char *role = "")
{
    auto *button = new QPushButton(text);
    button->setAutoDefault(false);
    button->setProperty("role", role);
    QObject::connect(button, &QPushButton::clicked, button, [done = std::move(done)] {
        if (SheetView::finishEditingAnywhere()) done();
    });
    return button;
}

inline QHBoxLayout *sideBySide(const QList<QWidget *> &widgets) // none: the free room
{
    auto *line = new QHBoxLayout;
    line->setSpacing(8);
    for (QWidget *widget : widgets) widget ? line->addWidget(widget) : line->addStretch();
    return line;
}
