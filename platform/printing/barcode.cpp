#include "platform/printing/barcode.h"

#include "platform/failure.h"

#include <memory>
#include <zint.h>

QImage barcode(Symbology symbology, const QByteArray &content)
{
    const int levelM = 2;
    const std::unique_ptr<zint_symbol, void (*)(zint_symbol *)> symbol(ZBarcode_Create(), ZBarcode_Delete);
    symbol->symbology = symbology == Symbology::Qr ? BARCODE_QRCODE : BARCODE_CODE39;
    if (symbology == Symbology::Qr) symbol->option_1 = levelM;
    symbol->input_mode = DATA_MODE;
    symbol->output_options = BARCODE_QUIET_ZONES;
    symbol->show_hrt = false;
    symbol->scale = 3; // six dots to the narrowest bar, whose edges so stay sharp when it is scaled
    if (ZBarcode_Encode_and_Buffer(symbol.get(), reinterpret_cast<const uchar *>(content.constData()),
                                   int(content.size()), 0) >= ZINT_ERROR)
        throw Failure(QString("바코드를 만들지 못하였습니다. %1").arg(symbol->errtxt));
    return QImage(symbol->bitmap, symbol->bitmap_width, symbol->bitmap_height, 3 * symbol->bitmap_width,
                  QImage::Format_RGB888)
        .convertToFormat(QImage::Format_Grayscale8);
}
