#include "platform/devices/smartcardreader.h"

#include "platform/devices/workstation.h"
#include "platform/inifile.h"
#include "platform/sharedfiles.h"

namespace
{
// Lines "3.0=3132..." of tag, item and content.
class CardFile : public SmartCardReader
{
public:
    int open() override
    {
        path_ = Workstation::path("SmartCard", "File");
        return path_.isEmpty() ? NoPort : Done;
    }
    int read(int tag, QByteArray &content) override
    {
        if (!freshLook(path_).isFile()) return NoCard;
        content.clear();
        for (int item = 0; item <= (tag == tags ? mostItems : 0); ++item)
            content += QByteArray::fromHex(IniFile(path_).value("Card", key(tag, item)).toLatin1());
        return content.isEmpty() ? NoData : Done;
    }
    int write(int tag, const QByteArray &content, int item) override
    {
        if (!freshLook(path_).isFile()) return NoCard;
        return IniFile(path_).setValue("Card", key(tag, item), content.toHex().toUpper()) ? Done : BadAnswer;
    }
    void pause() override {} // a file is ready at once
    void close() override { path_.clear(); }

private:
    static QString key(int tag, int item) { return QString("%1.%2").arg(tag).arg(item); }
    QString path_;
};
} // namespace

SmartCardReader &SmartCardReader::current()
{
    static CardFile file;
    return file;
}
