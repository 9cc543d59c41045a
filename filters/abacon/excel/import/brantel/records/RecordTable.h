// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FieldReader.h"
#include "ValueNames.h"

#include <vector>

/**
 * The records of workbooks.
 *
 * Each table (*.def) names records with their type, the least size that makes them valid, and their fields in the
 * order of the file; bits follow each other, low ones first, also across bytes:
 *
 *     RECORD(Frame, 0x1032, 4) U16(frameType) FLAG(autoSize) FLAG(autoPosition) RESERVED(14) END
 *
 * It is read several times: DeclareRecords.h makes structures of it (FrameRecord), VisitRecords.h the one function for
 * each that shows its fields to a visitor. Reading, writing and listing are such visitors. OTHERWISE holds fields again
 * that the other version has at another place. What NAMED numbers mean stands in ValueNames.h.
 */
namespace Brantel
{
/// A text knows how it is stored: with two bytes a character, though one might do, and with what belongs to it.
struct StoredText : QString {
    StoredText() = default;
    StoredText(const QString &text)
        : QString(text)
    {
    }
    bool isWide = true;
    QByteArray runs, phonetics;
};

inline bool isUrlMoniker(const QByteArray &guid)
{
    return guid == QByteArray::fromHex("e0c9ea79f9bace118c8200aa004ba90b");
}

inline bool isFileMoniker(const QByteArray &guid)
{
    return guid == QByteArray::fromHex("0303000000000000c000000000000046");
}

// clang-format off
#include "DeclareRecords.h"
#include "AllRecords.h"
#include "EndRecords.h"

#include "VisitRecords.h"
#include "AllRecords.h"
#include "EndRecords.h"
// clang-format on

/// What is lacking is 0 or empty.
template<class Kind> Kind read(const Record &record)
{
    Kind kind;
    kind.version = record.version;
    FieldReader fields(record);
    kind.visit(fields);
    kind.isValid = record.size >= Kind::leastSize(record.version) && !fields.isCut();
    return kind;
}

/// Hands over an empty record of each kind.
template<class Use> void forEachKind(Use &&use)
{
    // clang-format off
#include "EachRecord.h"
#include "AllRecords.h"
#include "EndRecords.h"
    // clang-format on
}
}
