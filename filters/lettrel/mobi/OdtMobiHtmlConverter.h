// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MobiLinks.h"

#include <OdtTextWalker.h>
#include <PictureCollector.h>
#include <QBuffer>
#include <TextColumns.h>
#include <VyFilter.h>

// Walks the body of an OpenDocument text and writes HTML while it walks. convertContent() is the
// only way in: the constructor and the base class are private, so nobody outside can hold a
// converter or call a handler out of turn. The base calls the overridden handlers, which write
// through the one m_writer, while the members below it hold what has to outlast a single call,
// such as the columns of a paragraph or the colour of a cell.
class OdfParser;
struct StyleInfo;

/// Turns the text of a document into the one page that a MOBI book is, formatted as the first browsers knew it.
class OdtMobiHtmlConverter : private OdtTextWalker
{
public:
    static VyFilter::ConversionStatus convertContent(OdfParser &document, PictureCollector &pictures, QByteArray &html);

private:
    class Formatting;

    OdtMobiHtmlConverter(const BookStyles &styles, PictureCollector &pictures);

    QByteArray convertBody(const VyXmlElement &body);
    void writeEmpty(const char *name);
    void writeBlock(const char *name, const VyXmlElement &element);
    bool hasPartWith(const VyXmlElement &block, const QString &property) const;
    void writeParts(const VyXmlElement &block, const StyleInfo &ofParts);
    void addSpace(const StyleInfo *style, const Joints &joints);
    int indentOf(const VyXmlElement &paragraph) const;
    void addBackground(const StyleInfo *style);
    void writePicture(const StoredPicture &picture, const QSize &size);
    void writeCell(const VyXmlElement &cell, double share);
    void writeRow(const VyXmlElement &row, const QVector<double> &shares);
    int position();
    void addAnchor(const QString &anchor);

    // The base and the handlers share this writer, so what they write comes out in the order of
    // their calls.
    VyXmlWriter &writer() override { return m_writer; }
    void handleParagraph(const VyXmlElement &element) override;
    void handleHeading(const VyXmlElement &element) override;
    void handleSpan(const VyXmlElement &element) override;
    void handleLink(const VyXmlElement &element) override;
    void handleBookmark(const VyXmlElement &element) override;
    void cite(Note &note) override;
    void startNote(const Note &note) override;
    void handleTable(const VyXmlElement &element) override;
    void handleSection(const VyXmlElement &element) override;
    void handleTab(const VyXmlElement &element) override;
    void handleLineBreak(const VyXmlElement &element) override;
    void startList(const ListStart &list) override;
    void startItem(bool isCounted) override;
    bool areCounted(const ListLevel &level, uint first) const override;
    bool handleDrawing(const QVector<VyXmlElement> &shapes) override;
    bool startPlace(const VyXmlElement &frame) override;
    void handlePicture(const VyXmlElement &frame, const QVector<VyXmlElement> &images) override;

    // Only a reference: the collector belongs to the caller and has to outlive the converter.
    PictureCollector &m_pictures;
    // Must stand before m_writer: members are built in this order and destroyed in reverse, so the
    // buffer outlasts the writer.
    QBuffer m_html;
    VyXmlWriter m_writer;
    MobiLinks m_links;
    HeadingNames m_headingNames;
    QVector<TextColumn> m_columns; // of this paragraph
    int m_column = 0;
    QString m_cellColor; // of letters in this cell
    int m_spaceBelow = 0; // the last paragraph, in points
    bool m_inLink = false;
};
