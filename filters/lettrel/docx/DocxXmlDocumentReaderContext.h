// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <DrawingMLReader.h>
#include <DrawingTableStyle.h>
#include <optional>

class DocxReader;

/// A place beside the text, in points.
struct DocxFrame {
    QString key; ///< The same for all that stand in one frame; empty: there is none.
    VyGenStyle style{VyGenStyle::GraphicAutoStyle, "graphic"};
    qreal x = 0, y = 0, width = 0, height = 0; ///< 0: what the content needs.
    bool hasFixedHeight = false;
    bool isInLine = false; ///< It stands in the text like a letter.
};

/// Markup by position in points; empty for one that is cleared.
using DocxTabStops = QMap<qreal, QString>;

/// Whether a paragraph leaves the distances from its neighbours to the program; nothing: its style decides.
struct DocxAutomaticSpaces {
    std::optional<bool> above, below;
};

/// A level of a list, with what ODF has no words for.
struct DocxListLevel : REVAZIV::Utils::ParagraphBulletProperties {
    QString text; ///< Of the label: "%1.%2".
    bool isInFigures = true;
    bool isLegal = false; ///< Also the numbers of the levels above it are figures there.
    int restartsAfter = -1; ///< Levels up to this one, counted from 1, begin its numbers anew; 0: none does, -1: all above it do.
};

/// What a paragraph style says beyond the properties that its ODF style can hold.
struct DocxParagraphStyle {
    bool hasNumbering = false; ///< If only to say that there is none.
    QString numId; ///< Empty: no list.
    int listLevel = 0;
    QString marginLeft, textIndent; ///< They go before those of the list when the style has set both.
    int outlineLevel = -1;
    bool isRightToLeft = false;
    DocxTabStops tabStops;
    DocxAutomaticSpaces automaticSpaces;
    DocxFrame frame;
};

/// What the parts of a document tell those that are read after them. Copies are cheap.
struct DocxDocumentData {
    QMap<QByteArray, QString> defaultStyles; ///< By family.
    QString defaultFontSize;
    QString linkStyle; ///< The one that links look like.
    QMap<QByteArray, QString> noteMarkStyles; ///< By class of note.
    QMap<QString, DocxParagraphStyle> paragraphStyles;
    const DocxParagraphStyle &paragraphStyle(const QString &name) const ///< One that says nothing when there is none.
    {
        static const DocxParagraphStyle none;
        const auto style = paragraphStyles.constFind(name);
        return style == paragraphStyles.constEnd() ? none : *style;
    }
    QMap<QString, QSharedPointer<REVAZIV::DrawingTableStyle>> tableStyles;

    QMap<QString, QList<DocxListLevel>> listLevels; ///< By numbering id.
    QMap<QString, QString> abstractNumIds; ///< Numbering ids with the same one continue each other's list.

    QMap<QString, QString> footnotes, endnotes, comments; ///< Finished markup by id.
};

class DocxXmlDocumentReaderContext : public REVAZIV::DrawingReaderContext
{
public:
    DocxXmlDocumentReaderContext(DocxReader *filter, const QString &path, const QString &file, REVAZIV::RevaZivRelationships *relationships,
                                 const REVAZIV::DrawingMLTheme *theme);

    DocxReader *filter;
    DocxDocumentData data;
};
