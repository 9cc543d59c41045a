// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxXmlCommentAuthorsReader.h"

// Fills the caller's context with the names of the comment authors by id, for comments that carry
// just an id. An entry without id or name is left out, and a repeated id keeps its last name.
VyFilter::ConversionStatus PptxXmlCommentAuthorsReader::read(REVAZIV::RevaZivReaderContext *context)
{
    QMap<int, QString> &authors = static_cast<PptxXmlCommentAuthorsReaderContext *>(context)->authors;
    const auto read_cmAuthor = [&] {
        const QXmlStreamAttributes attributes = this->attributes();
        if (expectEl("p:cmAuthor") && requireAttribute(attributes, "id") && requireAttribute(attributes, "name"))
            authors.insert(attributes.value("id").toInt(), attributes.value("name").toString());
    };
    readNextStartElement();
    return readElement("p:cmAuthorLst", read_cmAuthor);
}
