// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SummaryInfo.h"

#include "Record.h"
#include "Workbook.h"

#include <CodePage.h>
#include <Ole2.h>

#include <QDateTime>
#include <QTextCodec>

namespace Brantel
{
namespace
{
enum PropertyType {
    Int16 = 2,
    ByteText = 30,
    WideText = 31,
    FileTime = 64,
};
constexpr int codePage = 1, editingTime = 10;
constexpr quint64 ticksTo1970 = 116444736000000000, ticksPerSecond = 10000000;

// The text up to its first zero character. Without one, indexOf() gives -1 and left(-1) returns
// the whole text.
QString untilEnd(const QString &text)
{
    return text.left(text.indexOf(QChar(0)));
}
}

void readSummaryInfo(Ole2::Storage &storage, Workbook &workbook)
{
    if (Ole2::Stream more(&storage, "/DocumentSummaryInformation"); !more.fail())
        workbook.moreProperties = more.readAll();
    Ole2::Stream file(&storage, "/SummaryInformation");
    if (file.fail())
        return;
    const QByteArray stream = file.readAll();
    // Borrows the bytes of `stream`, which must outlive every reader made from it.
    Record whole;
    whole.data = reinterpret_cast<const uchar *>(stream.constData());
    whole.size = stream.size();

    // The place of the first section stands at byte 44. Its first 4 bytes, the section's size, are
    // skipped, so that `properties` begins at the count.
    const quint32 section = RecordReader(whole, 44).u32();
    RecordReader properties(whole, section + 4);
    const QTextCodec *codec = QTextCodec::codecForName("CP1252");
    // A count that is too large for the file ends with the data.
    for (quint32 count = properties.u32(); count > 0 && !properties.atEnd(); --count) {
        const int id = properties.u32();
        // Places count from the section's start. A reader of its own leaves `properties` at the
        // next pair.
        RecordReader value(whole, section + properties.u32());
        const quint32 type = value.u32() & 0xFFFF;
        // Holds for the byte texts listed after it; those before are read as CP1252.
        if (id == codePage && type == Int16) {
            codec = codecForCodePage(value.u16());
        } else if (type == ByteText) {
            const quint32 size = value.u32();
            const QByteArray stored = value.bytes(size);
            if (value.isGood())
                workbook.properties[id] = untilEnd(textOf(stored, codec));
        } else if (type == WideText) {
            const quint32 size = value.u32();
            const QString stored = value.characters(size, true);
            if (value.isGood())
                workbook.properties[id] = untilEnd(stored);
        } else if (type == FileTime && id != editingTime) {
            // Ticks of 100 ns since 1601, lower half first: 116444736010000000 is one second after
            // the start of 1970. The editing time has the same type but is a duration, so it is
            // left out above.
            const quint64 low = value.u32();
            const quint64 ticks = low | quint64(value.u32()) << 32;
            if (value.isGood() && ticks > ticksTo1970)
                workbook.properties[id] = QDateTime::fromSecsSinceEpoch((ticks - ticksTo1970) / ticksPerSecond).toString(Qt::ISODate);
        }
    }
}
}
