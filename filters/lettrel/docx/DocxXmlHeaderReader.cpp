// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlHeaderReader.h"

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

// Both readers hand their part to readTextPart() with the name of its root element and keep the
// resulting markup in m_bodyText, so read() has to come before bodyText().
DocxXmlHeaderReader::DocxXmlHeaderReader(VyOdfWriters *writers)
    : DocxXmlDocumentReader(writers)
{
    m_moveToStylesXml = true; // where the master pages are
}

Status DocxXmlHeaderReader::read(RevaZivReaderContext *context)
{
    return readTextPart(context, "w:hdr", m_bodyText);
}

DocxXmlFooterReader::DocxXmlFooterReader(VyOdfWriters *writers)
    : DocxXmlDocumentReader(writers)
{
    m_moveToStylesXml = true;
}

Status DocxXmlFooterReader::read(RevaZivReaderContext *context)
{
    return readTextPart(context, "w:ftr", m_bodyText);
}
