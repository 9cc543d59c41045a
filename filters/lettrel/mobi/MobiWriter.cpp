// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MobiWriter.h"

#include "MobiFile.h"
#include "OdtMobiHtmlConverter.h"

#include <OdfParser.h>
#include <PictureCollector.h>
#include <VyFilterChain.h>

// Opens the text document, has it converted to HTML while its pictures are collected for the book,
// and then writes the book. Each step runs only if the one before succeeded, so a failed
// conversion writes no book.
MobiWriter::MobiWriter(QObject *parent, const QVariantList &)
    : VyFilter(parent)
{
}

VyFilter::ConversionStatus MobiWriter::convert(const QByteArray &from, const QByteArray &to)
{
    if (from != "application/vnd.oasis.opendocument.text" || to != "application/x-mobipocket-ebook")
        return StatusNotHandled;

    OdfParser document;
    MobiFile book;
    PictureCollector pictures(document, book, PictureCollector::DrawingsAsPng);
    QByteArray html;
    ConversionStatus status = document.open(m_chain->inputFile());
    if (status == StatusOk)
        status = OdtMobiHtmlConverter::convertContent(document, pictures, html);
    if (status != StatusOk) {
        setErrorMessage(document.errorMessage());
        return status;
    }
    // Lost pictures are only reported; the book is written all the same.
    if (!pictures.loss().isEmpty())
        Q_EMIT sigLoss(pictures.loss());
    book.setText(html);
    return book.writeMobiFile(m_chain->outputFile(), document.metadata());
}
