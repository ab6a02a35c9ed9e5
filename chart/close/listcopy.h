#pragma once
#include "foundation/records/list.h"

// Where the imaging program keeps a list.dbf, it gets the row of each closed visit. That is its affair alone:
// whatever goes wrong is passed over.
void copyToArchiveList(const Class_List &row);
