#include "visit/panes/frmChtHistory.h"

#include "platform/clock.h"
#include "visit/panes/notegrid.h"
#include "visit/panes/visitonscreen.h"

frmChtHistory::frmChtHistory(VisitOnScreen &screen) : Pane(historyNotes.title)
{
    auto *grid = new NoteGrid(historyNotes);
    setContent(grid);
    const Visit &visit = screen.visit;
    connect(&screen, &VisitOnScreen::opened, this, [grid, &visit] {
        // A patient without a day has a history too, to which a note of today may be added.
        grid->open(visit.hasPatient() ? visit.chtNo() : QString(),
                   visit.ymd.isEmpty() ? Clock::ymd() : visit.ymd, visit.notes);
    });
    connect(&screen, &VisitOnScreen::notesChanged, this, [grid, &visit] { grid->setNotes(visit.notes); });
    connect(grid, &NoteGrid::stored, this,
            [grid, &screen] { screen.change([&](Visit &visit) { visit.notes = grid->notes(); }); });
    connect(&screen, &VisitOnScreen::unsavedWanted, this, [grid](QStringList &what) {
        if (grid->hasUnsaved()) what += "기록";
    });
    connect(this, &Pane::activated, grid, &NoteGrid::goToFreeRow);
}
