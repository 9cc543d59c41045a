// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RecordStream.h"

#include "records/RecordTable.h"

#include <algorithm>

namespace Brantel
{
/// Whether these bytes begin a record of a drawing. Such a CONTINUE record has nothing to do with the one before it.
static bool startsDrawing(const uchar *data, quint32 size)
{
    if (size < 8)
        return false;
    const quint16 first = readU16(data), type = readU16(data + 2);
    // The type alone could turn up by chance in a text, so version, instance and often the length
    // have to fit, too.
    const int version = first & 0xF, instance = first >> 4;
    const quint32 length = readU32(data + 4);
    switch (type) {
    case 0xF002:
    case 0xF003:
    case 0xF004:
        return version == 0xF && instance == 0;
    case 0xF00A:
        return version == 0x2 && instance <= 202 && length == 8;
    case 0xF009:
        return version == 0x1 && instance == 0 && length == 16;
    case 0xF00D:
    case 0xF011:
        return version == 0x0 && instance == 0 && length == 0;
    case 0xF010:
        return version == 0x0 && instance == 0 && (length == 8 || length == 18);
    default:
        return false;
    }
}

// Keeps a pointer into the bytes of the stream, which must therefore outlive this object
// unchanged.
RecordStream::RecordStream(const QByteArray &stream, Version version)
    : m_data(reinterpret_cast<const uchar *>(stream.constData()))
    , m_size(stream.size())
{
    m_record.version = version;
}

bool RecordStream::next(quint32 border)
{
    if (quint64(m_position) + 4 > m_size)
        return false;
    m_record.position = m_position;
    m_record.type = readU16(m_data + m_position);
    // The previous call looked ahead and found that this CONTINUE record carries on a drawing, so
    // it is passed on as one.
    if (m_isDrawingNext)
        m_record.type = MsoDrawingRecord::id;
    m_isDrawingNext = false;
    m_record.breaks.clear();
    m_record.size = readU16(m_data + m_position + 2);
    m_record.data = m_data + m_position + 4;
    m_position += 4 + m_record.size;
    // The border counts only if a BOF or BoundSheet record really stands there.
    m_end = isBorder(border) ? border : m_size;
    if (m_position > m_end) {
        // A record that would end at 120 with the border at 100 loses 20 bytes. The minimum keeps
        // the size from wrapping around when even the header reaches over.
        m_record.size -= std::min(m_record.size, m_position - m_end);
        m_position = m_end;
        m_isCut = true;
    }
    // Without a continuation the data stays a pointer into the stream, and nothing is copied.
    if (continues())
        join();
    return true;
}

bool RecordStream::isBorder(quint32 position) const
{
    const quint16 type = quint64(position) + 4 <= m_size ? readU16(m_data + position) : 0;
    return type == BOFRecord::id || type == BoundSheetRecord::id;
}

// Looks at the next header without moving on, but also sets m_isDrawingNext for the following call
// of next().
bool RecordStream::continues()
{
    if (quint64(m_position) + 4 > m_end)
        return false;
    const quint16 type = readU16(m_data + m_position);
    // Drawing groups go on in records of their own type, too.
    if (type == MsoDrawingGroupRecord::id)
        return m_record.type == type;
    if (type != ContinueRecord::id)
        return false;
    const quint32 size = std::min<quint32>(readU16(m_data + m_position + 2), m_end - m_position - 4);
    // A long drawing goes on behind what belongs to its shapes: objects, texts and whole charts.
    const bool isOfShape = m_record.type == ObjRecord::id || m_record.type == TxORecord::id || m_record.type == EOFRecord::id;
    m_isDrawingNext = isOfShape && startsDrawing(m_data + m_position + 4, size);
    return !m_isDrawingNext;
}

void RecordStream::join()
{
    // The buffer is used again for later records, so joined data is valid only until the next call
    // of next().
    m_joined.assign(m_record.data, m_record.data + m_record.size);
    while (continues()) {
        const quint32 size = std::min<quint32>(readU16(m_data + m_position + 2), m_end - m_position - 4);
        // Noted before the bytes are added: 100 bytes followed by parts of 50 and 30 give breaks
        // at 100 and 150.
        m_record.breaks.push_back(m_joined.size());
        m_joined.insert(m_joined.end(), m_data + m_position + 4, m_data + m_position + 4 + size);
        m_position += 4 + size;
    }
    // Only set now, because growing may have moved the buffer.
    m_record.data = m_joined.data();
    m_record.size = m_joined.size();
}
}
