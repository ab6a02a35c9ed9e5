#include "foundation/selection.h"

Selection SelectionContext;

void ClearSelection()
{
    Selection empty;
    empty.SetupIdx = SelectionContext.SetupIdx;
    SelectionContext = empty;
}
