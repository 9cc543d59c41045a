// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlNoteReaders.h"

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

// Both readers set the same flags for notes and let readNotes() do the work. They differ in the
// element names and in the map of DocxDocumentData, passed as a pointer to member, that takes the
// texts.
DocxXmlFootnoteReader::DocxXmlFootnoteReader(VyOdfWriters *writers)
    : DocxXmlDocumentReader(writers)
{
    m_isNote = m_hasOnlyParagraphs = true;
}

Status DocxXmlFootnoteReader::read(RevaZivReaderContext *context)
{
    return readNotes(context, "w:footnotes", "w:footnote", &DocxDocumentData::footnotes);
}

DocxXmlEndnoteReader::DocxXmlEndnoteReader(VyOdfWriters *writers)
    : DocxXmlDocumentReader(writers)
{
    m_isNote = m_hasOnlyParagraphs = true;
}

Status DocxXmlEndnoteReader::read(RevaZivReaderContext *context)
{
    return readNotes(context, "w:endnotes", "w:endnote", &DocxDocumentData::endnotes);
}
