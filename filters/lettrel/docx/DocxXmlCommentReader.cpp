// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlCommentReader.h"

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

// Collects the comments of a document as ODF markup, stored by id in the context's data, where the
// text's reader can find them. Each goes through the inherited text reading, restricted to
// paragraphs by the flags set here.
DocxXmlCommentReader::DocxXmlCommentReader(VyOdfWriters *writers)
    : DocxXmlDocumentReader(writers)
{
    m_isNote = m_hasOnlyParagraphs = true;
    m_isComment = true;
}

Status DocxXmlCommentReader::read(RevaZivReaderContext *context)
{
    return readRoot(context, "w:comments", [this] { return isElement("w:comment") ? read_comment() : VyFilter::StatusOk; });
}

Status DocxXmlCommentReader::read_comment()
{
    const QString id = attribute("w:id"), author = attribute("w:author");
    QString date = attribute("w:date"), markup;
    // The zone mark is cut off and the time itself stays as it is: 10:15:00Z becomes 10:15:00.
    if (date.endsWith('Z'))
        date.chop(1);
    if (!author.isEmpty())
        markup += "<dc:creator>" + author.toHtmlEscaped() + "</dc:creator>";
    if (!date.isEmpty())
        markup += "<dc:date>" + date.toHtmlEscaped() + "</dc:date>";
    const Status status = readText(markup);
    // Without an id nothing could refer to the comment.
    if (!id.isEmpty())
        context().data.comments[id] = markup;
    return status;
}
