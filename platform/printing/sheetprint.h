#pragma once
#include "platform/printing/printout.h"
#include "platform/sheet.h"

// How a sheet is printed as a table: title, head and foot line on every page, the columns' titles above each
// part of the rows. Columns have their widths on screen, and all of them become narrower together where the
// paper is too narrow. A preview with its page setup changes these values, and the caller keeps them.
struct SheetPrint {
    // "{page}" and "{pages}" are the page's number and how many there are.
    struct Edge {
        QString left = {}, centre = {}, right = {};
    };

    const Sheet *sheet = nullptr;
    QString title = {};
    Edge header = {};
    Edge footer = {{}, "{page}", {}};
    double left = 0.5, right = 0.5, top = 0.5, bottom = 0.5; // margins in inches
    bool landscape = false;

    QSizeF room() const; // between the margins, in inches
    Printout printout() const;
};
