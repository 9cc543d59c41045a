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
}
