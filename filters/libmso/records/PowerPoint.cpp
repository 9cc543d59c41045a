// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PowerPoint.h"

#include "RecordReader.h"

using namespace MSO;

namespace
{
template<class First, class Second>
void readOptionalChoice(LittleEndianInputStream &in, Shared<StreamOffset> &member)
{
    const RecordHeader next = peekHeader(in);
    if (!mismatch<First>(next))
        readAs<First>(in, member);
    else if (!mismatch<Second>(next))
        readAs<Second>(in, member);
}

QByteArray readZeroBytes(LittleEndianInputStream &in)
{
    QByteArray zeros;
    while (in.bytesLeft() > 0) {
        const LittleEndianInputStream::Mark mark = in.mark();
        if (in.readUInt8() != 0) {
            in.rewind(mark);
            break;
        }
        zeros.append('\0');
    }
    return zeros;
}

/// Runs go on until they cover more than the text: its last paragraph mark is not stored.
template<class Run> void readRuns(LittleEndianInputStream &in, QVector<Run> &runs, qint64 textLength)
{
    qint64 covered = 0;
    do {
        readNext(in, runs);
        covered += runs.last().count;
    } while (covered <= textLength);
}

/// The styles of a text can only be read by whoever knows how long the text is.
void readStyleRuns(LittleEndianInputStream &in, TextContainer &text)
{
    if (!text.style)
        return;
    qint64 length = 0;
    if (const auto *chars = as<TextCharsAtom>(text.text))
        length = chars->textChars.size();
    else if (const auto *bytes = as<TextBytesAtom>(text.text))
        length = bytes->textChars.size();
    readRuns(in, text.style->rgTextPFRun, length);
    readRuns(in, text.style->rgTextCFRun, length);
}
}

// clang-format off
#include "ReadRecords.h"
#define OPTIONAL_CHOICE(name, ...) readOptionalChoice<__VA_ARGS__>(in, _s.name);
#define ZERO_BYTES(name) _s.name = readZeroBytes(in);
#define READ_LATER(Type, name)
#define STYLE_RUNS readStyleRuns(in, _s);
#include "PowerPointAtoms.def"
#include "PowerPointText.def"
#include "PowerPointTags.def"
#include "PowerPointSlides.def"
#include "PowerPointDocument.def"
#include "OfficeArtClients.def"
#undef OPTIONAL_CHOICE
#undef ZERO_BYTES
#undef READ_LATER
#undef STYLE_RUNS
#include "EndRecords.h"
// clang-format on
