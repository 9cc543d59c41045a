// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxXmlDocumentReader.h"

/// Reads what stands in the header of a section's pages.
class DocxXmlHeaderReader : public DocxXmlDocumentReader
{
public:
    explicit DocxXmlHeaderReader(VyOdfWriters *writers);
    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

    QString bodyText() const { return m_bodyText; } ///< Markup for the master page; empty when the part can't be read.

private:
    QString m_bodyText;
};

/// The same for the footer.
class DocxXmlFooterReader : public DocxXmlDocumentReader
{
public:
    explicit DocxXmlFooterReader(VyOdfWriters *writers);
    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

    QString bodyText() const { return m_bodyText; }

private:
    QString m_bodyText;
};
