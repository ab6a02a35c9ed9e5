#pragma once
#include <QString>

// What is different on each computer of the clinic, and on each of several workstations that one computer
// plays. It stands in workstation.ini, in the working directory or else beside the program:
//
//     [Files]
//     Program=Qelo            the program folder; the file's own folder when missing
//     Drives=drives           C:\Qelo is drives/c/Qelo; not needed on Windows
//     [Network]
//     Ports=20000             added to every UDP port; 0, the real ports, when missing
//     Address=127.0.0.2       this workstation's own address, when it can't be the computer's
//     [Printers]
//     Folder=prints           prints become files in this folder, where there is no printer
//     LPT1=/dev/usb/lp0       the device, file or printer behind a port
//     [Camera]
//     Folder=camera           its pictures play the live video, where there is no camera
//     [SmartCard]
//     File=card.txt           stands in for the card in the reader
//     [Serial]
//     COM3=/dev/ttyUSB0       the device behind a serial port, where it isn't called so
//
// Files and folders are named from the file's own.
class Workstation
{
public:
    static void load(); // by a program's main, before anything else

    static quint16 port(int known);
    static QString address() { return value("Network", "Address"); } // empty when it isn't fixed
    static QString value(const QString &section, const QString &key);
    static QString path(const QString &section, const QString &key); // empty when it names none
};
