#pragma once
#include <QFileInfo>

// A file or folder as the server has it now. A computer remembers for up to a minute what it has seen of a
// network folder, so QFileInfo and QFile::exists show another workstation's new file as absent and a changed
// one with its old size and time. Wherever another workstation may have made, changed or removed it:
//
//     const QFileInfo file = freshLook(folder + "\\result.txt");    // any name that Paths::real takes
//     if (file.isFile() && file.lastModified() != known) read(file.filePath());
//
// Opening the file or listing the folder right afterwards is fresh too. It costs two trips to the server. The
// file is not opened, so it may be a database: closing any handle on one drops this program's locks on it.
QFileInfo freshLook(const QString &name);

// SQLite's own file access, with three differences. Whether a dead computer left a journal is asked of the
// server. What another computer has cleared up already is no error. And a save over several databases
// leaves full paths in their journals, and whoever opens the databases after a computer died in mid-save
// follows them. But each computer may see the clinic's folder at a path of its own (/home/kim/drives/c/Qelo,
// Z:\Qelo), and a file that is not at the path written there would count as "this save was finished": half of
// it would stay. So paths of other computers are looked up from the drive letter on, and one that leads
// nowhere is an error.
//
// The answer is the name to give to sqlite3_open_v2.
const char *sharedFiles();

// Whether the server says for certain that a journal, named as any computer names it, is not there.
bool journalIsGone(const QByteArray &name);
