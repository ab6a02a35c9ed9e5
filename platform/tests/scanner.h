#pragma once
#include "platform/printing/printout.h"

#include <QPainter>
#include <ZXing/ReadBarcode.h>

// What a barcode scanner reads from a page that was printed at 300 dots an inch; empty when nothing.
inline QByteArray scanned(const Printout &printout, int page = 1)
{
    const double dotsPerMm = 300 / 25.4;
    QImage paper((QSizeF(printout.width(), printout.height()) * dotsPerMm).toSize(), QImage::Format_RGB32);
    paper.fill(Qt::white);
    {
        QPainter painter(&paper);
        printout.paint(painter, page, dotsPerMm);
    }
    const ZXing::Result read = ZXing::ReadBarcode(
        {paper.constBits(), paper.width(), paper.height(), ZXing::ImageFormat::BGRX,
         int(paper.bytesPerLine())},
        ZXing::DecodeHints().setFormats(ZXing::BarcodeFormat::QRCode | ZXing::BarcodeFormat::Code39));
    return {reinterpret_cast<const char *>(read.bytes().data()), qsizetype(read.bytes().size())};
}
