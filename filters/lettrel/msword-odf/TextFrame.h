// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <MarkupBuffer.h>
#include <Word97.h>

class VyGenStyle;
class VyGenStyles;

/// Paragraphs that Word places somewhere on the page, out of the flow of the text. Neighbours share a frame.
class TextFrame
{
public:
    static bool isFramed(const WordBin::Word97::PAP &paragraph);

    TextFrame(const WordBin::Word97::PAP &paragraph, VyGenStyles &styles, bool inStylesDotXml);

    bool holds(const WordBin::Word97::PAP &paragraph) const;
    VyXmlWriter &writer() { return *m_markup.writer(); }
    QString finish();

private:
    VyGenStyle style() const;

    WordBin::Word97::PAP m_place;
    MarkupBuffer m_markup;
};
