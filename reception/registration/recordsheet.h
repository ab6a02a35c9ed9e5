#pragma once
#include "platform/printing/formgrid.h"

class Registration;

// The front sheet of a patient's paper record. The clinic lays it out: a cell whose whole text is a keyword
// prints the patient's value. What can't be read, written or printed is a Failure.
namespace RecordSheet
{
inline constexpr char folder[] = "c:\\Qelo";
inline constexpr char layoutFile[] = "c:\\Qelo\\chartprint.ss2";
inline constexpr char builtInFile[] = "c:\\Qelo\\spprint.ss2";

QStringList keywords();
FormGrid builtIn();
FormGrid layout(); // the clinic's, else the built-in one
FormGrid filled(FormGrid layout, const Registration &registration);
void print(const FormGrid &sheet);

// After a patient was saved, where the clinic wants it: asks, prints, and tells what fails.
void offer(const Registration &registration);
} // namespace RecordSheet
