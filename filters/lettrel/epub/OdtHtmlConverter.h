// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FileCollector.h"
#include "OdtTextWalker.h"
#include "TextColumns.h"

#include <memory>
#include <QBuffer>
#include <QHash>
#include <QSet>
#include <VyFilter.h>

// Writes the text of a document as XHTML pages, by overriding the handlers that OdtTextWalker
// calls while it walks the XML. The walker decides what is written and in which order; this class
// supplies the markup, the links between pages and the names of link targets. Everything goes
// through writer(), so a page must be open before the walker is set going. Headings, anchors and
// columns are gathered in members that belong to the current page or paragraph, while link targets
// and counters span the whole run.
class OdfParser;
class PictureCollector;

/// Turns the text of a document into XHTML pages.
class OdtHtmlConverter : private OdtTextWalker
{
public:
    struct ConversionOptions {
        bool cssToFile = true; ///< Into "styles.css"; otherwise into each page.
        bool splitChapters = true; ///< A page for each chapter; otherwise one for all.
        bool keepNeighbours = false; ///< Links to files beside the document, which a book on its way loses.
    };

    static VyFilter::ConversionStatus convertContent(OdfParser &document, const ConversionOptions &options,
                                                     FileCollector &collector, PictureCollector &pictures);

private:
    struct Target {
        QString fileName;
        QString id;
    };

    // Keeps references to the document, the collector and the pictures, so these must outlive the
    // converter. The options are copied.
    OdtHtmlConverter(const OdfParser &document, const BookStyles &styles, const ConversionOptions &options,
                     FileCollector &collector, PictureCollector &pictures);

    void convertBody(const VyXmlElement &body);
    void collectElements(const VyXmlElement &parent, QVector<VyXmlElement> &elements) const;
    bool startsChapter(const VyXmlElement &element) const;
    void collectLinkTargets(const QVector<VyXmlElement> &elements);
    void collectLinkTargets(const VyXmlElement &element, const QString &fileName);
    Target newTarget(const QString &name, const QString &fileName);
    QString targetName(const QString &href) const;
    // Put together from the collector's own id and suffix, so the name can be had while another
    // page is open.
    QString endnotesFile() const { return m_collector.endnotesId() + m_collector.nameSuffix(); }
    QString linkTo(const QString &fileName, const QString &id) const;
    QString resolved(const QString &href) const;

    QString chapterId() const;
    void startPage(const QString &id);
    void writeHead();
    void finishPage(const QString &label);
    void writeFootnotes();
    void writeEndnotes();

    // Follows m_writer without a check. The pointer is empty until a writer has been made.
    VyXmlWriter &writer() override { return *m_writer; }
    void handleParagraph(const VyXmlElement &element) override;
    void handleHeading(const VyXmlElement &element) override;
    void handleSpan(const VyXmlElement &element) override;
    void handleLink(const VyXmlElement &element) override;
    void handleBookmark(const VyXmlElement &element) override;
    // May change the note: handleNote stores it only afterwards, and the stored note comes back in
    // startNote.
    void cite(Note &note) override;
    void startNote(const Note &note) override;
    void handleTable(const VyXmlElement &element) override;
    void handleSection(const VyXmlElement &element) override;
    QStringList backgroundOf(const VyXmlElement &image);
    void handleTab(const VyXmlElement &element) override;
    void handleLineBreak(const VyXmlElement &element) override;
    // True means that the shapes are now in a picture; writeBoxes then leaves out their text.
    bool handleDrawing(const QVector<VyXmlElement> &shapes) override;
    void startBox(const VyXmlElement &box) override;
    // True promises that exactly one element was opened, which writeFloating ends after the
    // picture.
    bool startPlace(const VyXmlElement &frame) override;
    void handlePicture(const VyXmlElement &frame, const QVector<VyXmlElement> &images) override;
    // Must leave exactly one element open. closeLevels ends two for a written level, the item and
    // this one.
    void startList(const ListStart &list) override;
    bool areCounted(const ListLevel &level, uint first) const override;

    void writeLabel(const QString &label) override;
    void writeItemLabel(const QString &label) override;
    void writeHeading(const VyXmlElement &element, int level);
    void writeText(const VyXmlElement &block);
    void writeColumns(const VyXmlElement &block);
    void startPart(const VyXmlElement &part);
    void writePart(const VyXmlElement &part);
    void startColumn();
    void endColumn();
    void writeLeader(const TextColumn &column);
    void goToNextColumn(bool isInNewLine);
    void addId(const VyXmlElement &place);
    void writeAnchor(const QString &name);
    void writeColumnWidths(const VyXmlElement &table);
    void writeLanguage(const QString &language);
    void addClass(const QString &styleName);
    void addTextClass(const VyXmlElement &element);
    void addParagraphClass(const VyXmlElement &element);
    void writeRow(const VyXmlElement &row, const char *cellName);
    void writeCell(const VyXmlElement &cell, const char *name);
    void writeRows(const QVector<VyXmlElement> &rows, const char *cellName);

    const OdfParser &m_document;
    const ConversionOptions m_options;
    FileCollector &m_collector;
    PictureCollector &m_pictures;
    const QByteArray m_css;

    QHash<QString, Target> m_linkTargets; // bookmarks and headings by name
    QStringList m_links;
    QSet<QString> m_linkedNames;
    HeadingNames m_headingNames;
    int m_oddNames = 0; // that can't be ids
    int m_chapter = 1;
    bool m_firstChapterIsEmpty = false;

    QString m_pageId;
    // Members are destroyed from the last to the first: the body before the html element, both
    // before the writer, and the writer before this buffer. Keep them in this order.
    QBuffer m_page;
    std::unique_ptr<VyXmlWriter> m_writer;
    std::unique_ptr<HtmlElement> m_html, m_body;
    qint64 m_emptySize = 0; // of the page, up to its text
    QSet<QString> m_anchors; // in this page
    bool m_inLink = false;
    QVector<TextColumn> m_columns; // of this paragraph
    int m_column = 0;
    bool m_inColumn = false;
    QVector<VyXmlElement> m_openParts; // spans and links
    QString m_labelLink; // of the next label
    std::vector<BookHeading> m_headings; // of this page
    int m_headingCount = 0;
};
