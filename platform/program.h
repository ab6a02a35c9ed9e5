#pragma once
#include <QStringList>

// Starts another program, in its own folder, and goes on without it. A name ending in ".exe" also finds the
// program as it is called on other systems. False when there is none or it doesn't start.
bool startProgram(const QString &file, const QStringList &arguments = {});
QString notStartedText(const QString &file); // what the user is told then

// One of our own: it lies beside the running program, or else in the program folder, and is this same
// workstation.
bool startSiblingProgram(const QString &name);
