#pragma once
#include "look/commands.h"
#include "look/layouts.h"

// The chart's commands in the order of menus and command bar.
extern const QList<Command> chartCommands;

// Commands that start a program of the program folder.
extern const QMap<QString, QString> chartPrograms;

// The panes, and the commands that the user may take out of the bar, as menus and layout files name them.
extern const Layouts::Table chartLayouts;
