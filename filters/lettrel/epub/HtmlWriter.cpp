// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HtmlWriter.h"

#include "HtmlFile.h"
#include "OdfParser.h"
#include "OdtHtmlConverter.h"
#include "PictureCollector.h"

#include <VyFilterChain.h>

// Converts an OpenDocument text into a single web page with its accompanying files. The converter
// and the picture collector gather everything in an HtmlFile, and writeHtml runs only after
// opening and conversion have succeeded.
HtmlWriter::HtmlWriter(QObject *parent, const QVariantList &)
    : VyFilter(parent)
{
}

VyFilter::ConversionStatus HtmlWriter::convert(const QByteArray &from, const QByteArray &to)
{
    if (from != "application/vnd.oasis.opendocument.text" || to != "text/html")
        return StatusNotHandled;

    OdfParser document;
    // Gets both paths, because the output may be written in one place and stand in another later;
    // names are checked against the latter.
    HtmlFile pages(m_chain->outputFile(), m_chain->destination());
    PictureCollector pictures(document, pages, PictureCollector::DrawingsAsSvg);
    OdtHtmlConverter::ConversionOptions options;
    options.cssToFile = false;
    options.splitChapters = false;
    options.keepNeighbours = true;
    ConversionStatus status = document.open(m_chain->inputFile());
    if (status == StatusOk)
        status = OdtHtmlConverter::convertContent(document, options, pages, pictures);
    if (status != StatusOk) {
        // The message comes from the parser, also when the conversion step is what failed.
        setErrorMessage(document.errorMessage());
        return status;
    }
    if (!pictures.loss().isEmpty())
        Q_EMIT sigLoss(pictures.loss());
    return pages.writeHtml();
}
