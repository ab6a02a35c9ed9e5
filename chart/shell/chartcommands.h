#pragma once
#include "look/commands.h"

// The chart's commands in the order of menus and command bar.
extern const QList<Command> chartCommands;

// Commands that start a program of the program folder.
extern const QMap<QString, QString> chartPrograms;

// The commands that the user may take out of the bar, as "버튼    설정" names them.
extern const QList<QPair<QString, QString>> chartButtons;
