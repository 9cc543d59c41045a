// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxXmlCommentAuthorsReader.h"

VyFilter::ConversionStatus PptxXmlCommentAuthorsReader::read(REVAZIV::RevaZivReaderContext *context)
{
    QMap<int, QString> &authors = static_cast<PptxXmlCommentAuthorsReaderContext *>(context)->authors;
    const auto read_cmAuthor = [&] {
        const QXmlStreamAttributes attributes = this->attributes();
        if (!isElement("p:cmAuthor") || !attributes.hasAttribute("id") || !attributes.hasAttribute("name"))
            return VyFilter::StatusWrongElement;
        authors.insert(attributes.value("id").toInt(), attributes.value("name").toString());
        return VyFilter::StatusOk;
    };
    readNextStartElement();
    return readElement("p:cmAuthorLst", read_cmAuthor);
}
