#pragma once
#include "visit/records/library.h"

// Changes to the libraries. Each is stored at once, and touches nothing else that another workstation may
// have changed meanwhile. What is refused or fails is thrown as a Failure.

// A new one has no code before. A group that gets another code keeps its entries.
void storeInLibrary(Library::Kind kind, const Library::Entry &before, const Library::Entry &entry);
void removeFromLibrary(Library::Kind kind, const Library::Entry &entry); // a group with its entries

// A diagnosis or an order as its master names it. Refuses a code that the slip wouldn't take.
Library::Entry masterEntry(Library::Kind kind, const QString &code, const QString &group);
