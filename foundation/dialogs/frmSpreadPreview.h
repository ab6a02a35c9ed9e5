#pragma once
#include "foundation/previewpages.h"
#include "look/dialog.h"
#include "platform/printing/sheetprint.h"

class QLabel;

// A sheet as it will be printed. Margins and orientation chosen here stay in the caller's SheetPrint.
//
//     SheetPrint print{.sheet = &list, .title = "수납 현황"};
//     frmSpreadPreview(print, this).exec();
//
// A finished Printout has its places fixed, and so no page setup.
class frmSpreadPreview : public Dialog
{
    Q_OBJECT
public:
    explicit frmSpreadPreview(SheetPrint &print, QWidget *parent = nullptr);
    explicit frmSpreadPreview(const Printout &printout, QWidget *parent = nullptr);

private:
    frmSpreadPreview(const Printout &printout, SheetPrint *print, QWidget *parent);
    class Pages;
    void setZoom(int zoom);
    void switchZoom();
    void turn(void (PreviewPages::*turn)());
    void showPages();
    void printAndClose();
    void setUp();

    SheetPrint *print_; // none for a finished printout
    Printout printout_;
    PreviewPages pages_;
    int zoom_ = firstPreviewZoom; // as chosen in the page setup
    int shownZoom_ = firstPreviewZoom;
    Pages *view_;
    QLabel *pageText_;
    QPushButton *previous_, *next_;
};
