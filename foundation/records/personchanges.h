#pragma once
#include "foundation/records/person.h"

// Stores what the user changed of a patient since he was `read`, and nothing else. Another workstation may
// have stored him meanwhile: what it changed stays, and `patient` has it afterwards. Where both changed the
// same, the user is asked whose it shall be.
//
//     Class_Person read = patient;                // as it is shown
//     patient.Rec_Mv = typed;                     // as often as it takes
//     if (!saveChanges(patient, read)) return;    // he is as he was typed, and nothing was written
bool saveChanges(Class_Person &patient, const Class_Person &read);

// Before a stored patient gets another name the user is asked: the next patient's number or an order, typed
// where the keys were left, would stand in its place.
bool acceptsName(const Class_Person &patient, const Class_Person &read);
