#pragma once
#include "look/fields.h"
#include "look/theme.h"

#include <QLabel>
#include <QVBoxLayout>

// What the capture station's dialogs are made of.

inline QVBoxLayout *titled(QLabel *title, QWidget *content)
{
    Theme::mark(title, "role", "strong");
    if (qobject_cast<QFrame *>(content)) Theme::mark(content, "framed", true);
    auto *layout = new QVBoxLayout;
    layout->setSpacing(4);
    layout->addWidget(title);
    layout->addWidget(content, 1);
    return layout;
}

inline QVBoxLayout *titled(const QString &title, QWidget *content)
{
    return titled(new QLabel(title), content);
}

// A name is picked or typed.
inline QComboBox *nameCombo()
{
    auto *combo = new ListField;
    combo->setEditable(true);
    combo->setInsertPolicy(QComboBox::NoInsert);
    combo->setCompleter(nullptr); // it would turn a new name into an old one that begins so
    combo->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    combo->setMinimumWidth(140);
    return combo;
}

inline void refill(QComboBox *combo, const QStringList &names) // its text stays
{
    const QString text = combo->currentText();
    combo->clear();
    combo->addItems(names);
    combo->setCurrentIndex(combo->findText(text));
    combo->setEditText(text);
}
