// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Record.h"

#include <QByteArray>

namespace Brantel
{
/// Splits a workbook stream into records.
class RecordStream
{
public:
    RecordStream(const QByteArray &stream, Version version);

    /// No record reaches over `border`, where the sheets or their names begin: one with a damaged length would take them along.
    bool next(quint32 border);

    Record &record() { return m_record; }
    quint32 position() const { return m_position; }
    bool isCut() const { return m_isCut; }

private:
    bool isBorder(quint32 position) const;
    bool continues();
    void join();

    const uchar *const m_data;
    const quint32 m_size;
    quint32 m_position = 0;
    quint32 m_end = 0; ///< Of the bytes that the record may have.
    Record m_record;
    std::vector<uchar> m_joined;
    bool m_isDrawingNext = false;
    bool m_isCut = false;
};
}
