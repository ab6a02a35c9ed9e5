#pragma once

// SQLite's own file access, with one difference. A save over several databases leaves full paths in their
// journals, and whoever opens the databases after a computer died in mid-save follows them. But each computer
// may see the clinic's folder at a path of its own (/home/kim/drives/c/Qelo, Z:\Qelo), and a file that is not
// at the path written there would count as "this save was finished": half of it would stay. So paths of other
// computers are looked up from the drive letter on, and one that leads nowhere is an error.
//
// The answer is the name to give to sqlite3_open_v2.
const char *sharedFiles();
