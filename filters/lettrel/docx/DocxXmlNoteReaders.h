// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxXmlDocumentReader.h"

/// Reads the texts of all footnotes; the references to them come later, in the main part.
class DocxXmlFootnoteReader : public DocxXmlDocumentReader
{
public:
    explicit DocxXmlFootnoteReader(VyOdfWriters *writers);
    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;
};

/// The same for endnotes.
class DocxXmlEndnoteReader : public DocxXmlDocumentReader
{
public:
    explicit DocxXmlEndnoteReader(VyOdfWriters *writers);
    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;
};
