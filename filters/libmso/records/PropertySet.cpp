// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PropertySet.h"

#include "CodePage.h"
#include "RecordReader.h"

#include <QDateTime>
#include <QTextCodec>

namespace
{
/// Each value stands where the table says. Only that tells the length of a value of a kind that nobody reads.
void readValues(LittleEndianInputStream &in, MSO::PropertySet &set)
{
    const qint64 start = set.streamOffset;
    const qint64 first = in.pos();
    const qint64 end = qMin(start + set.size, in.size());
    qint64 furthest = first;
    qint64 bytesRead = 0;
    for (const MSO::PropertyIdentifierAndOffset &entry : qAsConst(set.propertyIdentifierAndOffset)) {
        const qint64 position = start + entry.offset;
        if (position >= first && position < end)
            in.rewind({in.mark().device, position});
        const qint64 before = in.pos();
        readNext(in, set.property);
        furthest = qMax(furthest, in.pos());

        // A thousand entries may all name one text.
        bytesRead += in.pos() - before;
        if (bytesRead > in.size() - first)
            throw IncorrectValueException(in.pos(), "values don't overlap");
    }
    in.rewind({in.mark().device, furthest});
}
}

static const MSO::TypedPropertyValue *findValue(const MSO::PropertySet &set, quint32 identifier)
{
    const int count = qMin(set.property.size(), set.propertyIdentifierAndOffset.size());
    for (int i = 0; i < count; ++i) {
        if (set.propertyIdentifierAndOffset[i].propertyIdentifier == identifier)
            return &set.property[i];
    }
    return nullptr;
}

QString fileTimeText(quint32 low, quint32 high)
{
    constexpr quint64 ticksTo1970 = 116444736000000000, ticksPerSecond = 10000000;
    const quint64 ticks = quint64(high) << 32 | low;
    if (ticks <= ticksTo1970)
        return QString();
    return QDateTime::fromSecsSinceEpoch(qint64((ticks - ticksTo1970) / ticksPerSecond), Qt::UTC).toString(Qt::ISODate);
}

QString propertyText(const MSO::PropertySet &set, quint32 identifier)
{
    constexpr quint32 codePage = 1, unicode = 1200;
    const MSO::TypedPropertyValue *value = findValue(set, identifier);
    if (value && value->vtFiletime)
        return fileTimeText(quint32(value->vtFiletime->dwLowDateTime), quint32(value->vtFiletime->dwHighDateTime));
    if (!value || !(value->vtLpstr || value->vtLpwstr))
        return QString();
    const MSO::TypedPropertyValue *number = findValue(set, codePage);
    const QString text = value->vtLpwstr ? codecForCodePage(unicode)->toUnicode(value->vtLpwstr->characters)
                                         : codecForCodePage(number ? quint16(number->vtI2) : 1252)->toUnicode(value->vtLpstr->characters);
    return text.left(text.indexOf(QChar(0))); // padding follows
}

// clang-format off
#include "ReadRecords.h"
#define VALUES(Type, name) readValues(in, _s);
#include "PropertySet.def"
#undef VALUES
#include "EndRecords.h"
// clang-format on

MSO::PropertySet readSummary(const QByteArray &stream)
{
    MSO::SummaryInformationPropertySetStream summary;
    try {
        LittleEndianInputStream in(stream);
        MSO::parse(in, summary);
    } catch (const IOException &) {
        // What could be read counts.
    }
    return summary.propertySet.propertySet0;
}
