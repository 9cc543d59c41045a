// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Plc.h"

namespace WordBin
{
/// The pages of the text stream that hold the properties of characters or of paragraphs, by offset of the text.
class FormattedPages
{
public:
    enum Kind {
        OfCharacters,
        OfParagraphs,
    };
    FormattedPages(const Bytes &bins, const Bytes &textStream, Kind kind);

    struct Run {
        quint32 end; ///< The first offset behind the run.
        Bytes properties; ///< Of a paragraph they begin with the number of its style.
    };
    Run at(quint32 offset) const;

private:
    Plc m_bins;
    Bytes m_stream;
    Kind m_kind;
};
}
