#pragma once
#include <QStringList>

// Starts another program, in its own folder, and goes on without it. A name ending in ".exe" also finds the
// program as it is called on other systems. False when there is none or it doesn't start.
bool startProgram(const QString &file, const QStringList &arguments = {});
