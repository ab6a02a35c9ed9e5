#pragma once
#include <QStringList>
#include <array>

// The settings of the pharmacy link, in the program folder: setup0.ini for the clinic and the port, and
// setup1.ini to setup20.ini for the pharmacies, each of 50 lines.
struct LinkSetup {
    struct Item {
        QString label;
        int line;                 // of the file, from 1
        QStringList choices = {}; // none: any text
    };
    static const QList<Item> clinicItems, portItems, pharmacyItems;

    struct File {
        QStringList lines = QStringList(50);
        QString &operator[](int line) { return lines[line - 1]; }
        const QString &operator[](int line) const { return lines[line - 1]; }
    };
    File clinic;
    std::array<File, 20> pharmacies; // one without a name has no file

    static LinkSetup load();
    void save() const; // throws Failure

    int com() const;                   // 0: the link is not used
    QString lineSettings() const;      // "9600,N,8,1"
    QStringList pharmacyTexts() const; // number and name of those that have both
};
