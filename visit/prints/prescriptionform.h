#pragma once
#include "platform/printing/formgrid.h"
#include "visit/prints/prescriptionpaper.h"

#include <optional>

enum class PrescriptionForm {
    Blank,      // the whole form, for plain paper
    PrePrinted, // only what is filled in
};
std::optional<PrescriptionForm> clinicsPrescriptionForm(); // nothing: it prints none

// From the clinic's file in ss_tab, else the built-in one. A file that can't be read or written is a Failure.
FormGrid emptyPrescriptionForm(PrescriptionForm form);
QString
savePrescriptionForm(PrescriptionForm form); // the empty one, for the clinic to edit; answers the file

// Each copy has as many pages as its drugs, injections, notes and barcodes need, and each page the whole
// head. Without a number of copies there is one that doesn't say whose it is, for the screen.
Printout prescriptionPages(const PrescriptionPaper &paper, PrescriptionForm form,
                           std::optional<int> copies = {});
