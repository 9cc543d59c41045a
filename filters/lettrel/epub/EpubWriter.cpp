// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EpubWriter.h"

#include "EpubFile.h"
#include "OdfParser.h"
#include "OdtHtmlConverter.h"
#include "PictureCollector.h"

#include <VyFilterChain.h>

// Converts an OpenDocument text into an EPUB book. The document is opened, the converter fills the
// book with pages and pictures in memory, and the output is written only when both have succeeded.
EpubWriter::EpubWriter(QObject *parent, const QVariantList &)
    : VyFilter(parent)
{
}

VyFilter::ConversionStatus EpubWriter::convert(const QByteArray &from, const QByteArray &to)
{
    if (from != "application/vnd.oasis.opendocument.text" || to != "application/epub+zip")
        return StatusNotHandled;

    // The document and the book are declared before the picture collector that is built on them,
    // so they are destroyed after it.
    OdfParser document;
    EpubFile book;
    PictureCollector pictures(document, book, PictureCollector::DrawingsAsSvg);
    ConversionStatus status = document.open(m_chain->inputFile());
    if (status == StatusOk)
        status = OdtHtmlConverter::convertContent(document, {}, book, pictures);
    if (status != StatusOk) {
        setErrorMessage(document.errorMessage());
        return status;
    }
    // Losses are reported but do not stop the conversion.
    if (!pictures.loss().isEmpty())
        Q_EMIT sigLoss(pictures.loss());
    return book.writeEpub(m_chain->outputFile(), to, document);
}
