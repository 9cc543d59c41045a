// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <RevaZivReader.h>
#include <VyFontFace.h>

// Carries the style collection to DocxXmlFontTableReader::read(), which adds the fonts to it. Only
// a reference is held, so the collection has to outlive the context.
class DocxXmlFontTableReaderContext : public REVAZIV::RevaZivReaderContext
{
public:
    explicit DocxXmlFontTableReaderContext(VyGenStyles &styles)
        : styles(styles)
    {
    }
    VyGenStyles &styles;
};

/// Declares the fonts that a document lists.
class DocxXmlFontTableReader : public REVAZIV::RevaZivReader
{
public:
    using RevaZivReader::RevaZivReader;
    VyFilter::ConversionStatus read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

private:
    VyFilter::ConversionStatus read_font(VyFontFace &face);
};
