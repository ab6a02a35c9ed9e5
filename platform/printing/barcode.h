#pragma once
#include <QByteArray>
#include <QImage>

enum class Symbology {
    Qr,     // any bytes; readable with up to 15 % of it smudged
    Code39, // digits, capitals and a few signs; without a check digit or a line of text
};

// The symbol, black on white, with the blank margin that a scanner needs. A Failure when it can't hold this.
QImage barcode(Symbology symbology, const QByteArray &content);
