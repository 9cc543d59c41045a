// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <optional>
#include <QHash>
#include <QMap>
#include <QSet>
#include <Parser.h>

class VyGenStyles;
class VyXmlWriter;

/**
 * Writes each list paragraph as a list of its own.
 *
 * Word numbers paragraphs wherever they stand, ODF numbers the items of a list: so each list of a numbered
 * paragraph continues the one before, and its style repeats the levels above that the number may show.
 */
class ListWriter
{
public:
    ListWriter(const WordBin::Parser &parser, VyGenStyles &styles);

    /// Opens the elements around a paragraph that has a number or bullet, and gives the list's style. One that was taken out isn't counted.
    QString open(VyXmlWriter &writer, const WordBin::ParagraphProperties &properties, bool inStylesDotXml, bool isDeleted = false);
    void close(VyXmlWriter &writer, const WordBin::ParagraphProperties &properties);

private:
    struct Number {
        int last = 0;
        int restartsAfter = -1; ///< As its level says.
    };
    struct List {
        QString id; ///< Of the element written last; empty before the first number.
        QMap<int, Number> numbers; ///< By level; those that will begin anew are gone.
        int lastLevel = -1;
        QSet<QPair<int, int>> startedAnew; ///< Which `ilfo` did so at which level.
        QMap<int, QString> levels; ///< Markup, as last written.
        QMap<int, QString> suffixes; ///< What followed the number of each level.
    };

    std::optional<int> count(List &list, const WordBin::ParagraphProperties &properties);
    void addLevelsAbove(List &list, WordBin::Word97::PAP paragraph, const WordBin::ListInfo &info);
    QString levelMarkup(List &list, const WordBin::ParagraphProperties &properties);
    void writeBullet(VyXmlWriter &writer, const WordBin::ListInfo &info);
    static QString storedText(const List &list, const WordBin::ListInfo &info, int level);
    void writeNumber(VyXmlWriter &writer, List &list, const WordBin::ListInfo &info, int level);

    const WordBin::Parser &m_parser;
    VyGenStyles &m_styles;
    QHash<qint32, List> m_lists;
    int m_lastId = 0;
};
