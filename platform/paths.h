#pragma once
#include <QString>

// Settings, messages and option files name files as Windows does: C:\Qelo\db\PERSON, with any letters'
// case, with or without ".mdb". This is the one place that turns such a name into a file of this computer.
class Paths
{
public:
    // Drive letters are folders below this one (C:\Qelo is <drives>/c/Qelo). Empty on Windows, where they
    // are what they say.
    static void setDrives(const QString &folder);
    static QString drives();

    // The folder that a program calls its own: settings databases, ini files, pictures.
    static void setProgramFolder(const QString &folder);
    static QString programFolder();
    static QString inProgram(const QString &name); // "ini\\user.ini" below the program folder

    // The real file or folder. Each part of the name is matched without regard to case; a part that does
    // not exist stays as written, so that a new file gets the name that was asked for.
    static QString real(const QString &name);
    static QString database(const QString &name); // adds ".mdb" when the name has no extension
};
