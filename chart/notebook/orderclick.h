#pragma once

class QWidget;
class VisitOnScreen;
struct BoardItem;

// A click on a department's item in the order panel: orders it for the visit on screen, or withdraws it. A
// head stands for its group. An X-ray asks how it is to be taken. What can't be done is told.
// True when the orders have changed.
bool LabSpread_Click_Public(VisitOnScreen &screen, const BoardItem &item, QWidget *panel);
