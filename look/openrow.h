#pragma once
#include <functional>

class SheetView;

// For a list beside the fields of one of its rows. The user may look round in the list; when the keys leave
// it for another part of the window, its mark goes back to the row that is open there (0: none), so that it
// never suggests another than the one who is acted on.
void keepOpenRowMarked(SheetView *list, const std::function<int()> &openRow);
