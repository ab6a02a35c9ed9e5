#pragma once

// At a program's start, once the settings are loaded: looks at every folder in which they place a database,
// and clears away what dead workstations left there. False when one of them can't keep a save whole; the user
// was told, and the program must end.
bool checkDataFolders();
