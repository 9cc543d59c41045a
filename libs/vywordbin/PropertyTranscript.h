// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Transcript.h"

namespace WordBin
{
/// Keeps the properties of what is told, too, for tests that look at it more closely.
struct PropertyTranscript : Transcript {
    QVector<P<Word97::CHP>> runs;
    QVector<P<ParagraphProperties>> paragraphs;
    QVector<P<Word97::TAP>> rows;
    QVector<P<Word97::SEP>> sections;

    explicit PropertyTranscript(const SharedPtr<Parser> &parser)
    {
        if (parser)
            read(*parser);
    }
    void runOfText(const UString &text, P<Word97::CHP> chp) override
    {
        runs += chp;
        Transcript::runOfText(text, chp);
    }
    void paragraphStart(P<ParagraphProperties> properties, P<Word97::CHP> mark) override
    {
        paragraphs += properties;
        Transcript::paragraphStart(properties, mark);
    }
    void tableRowStart(P<Word97::TAP> row) override { rows += row; }
    void sectionStart(P<Word97::SEP> section) override { sections += section; }
};

/// Reads the file with each of its bytes changed, or cut off there. Where that told more than the file can hold; -1 for nowhere.
template<class ParserOf>
int endlessWhenDamaged(const QByteArray &good, const ParserOf &parserOf)
{
    for (int i = 0; i < good.size(); ++i) {
        if (good.at(i) == 0 && i % 16 != 0)
            continue; // most of the file is empty
        QByteArray changed = i % 512 ? good : good.left(i);
        if (i < changed.size())
            changed[i] = char(~changed[i]);
        const auto parser = parserOf(changed);
        Transcript transcript;
        if (parser)
            transcript.read(*parser);
        if (transcript.lines().size() >= good.size())
            return i;
    }
    return -1;
}
}
