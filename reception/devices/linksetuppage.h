#pragma once
#include "platform/sheet.h"
#include "reception/devices/linksetup.h"

#include <QWidget>

// Edits the settings of the pharmacy link in place.
class LinkSetupPage : public QWidget
{
    Q_OBJECT
public:
    explicit LinkSetupPage(LinkSetup &setup);

private:
    QWidget *makeFields();
    QWidget *makePharmacies();

    LinkSetup &setup_;
    Sheet pharmacies_;
};
