#pragma once
#include "look/tests/typing.h"

// From the desk's empty form onto the waiting list, without the mouse: 홍길동, whom the sample clinic gives
// the chart number 13308.
inline void registerNewPatient()
{
    press(Qt::Key_Return); // the proposed number
    typeFields("홍길동|8001011000008|010-5550-0001|010-9999-8888|411370||새벽길 1");
    press(Qt::Key_Return, 6);          // the classes are right
    typeFields("2080||1-3307190000|"); // insured himself
    press(Qt::Key_Insert);
}
