// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <optional>
#include <QHash>
#include <QMap>
#include <QSet>
#include <VyGenStyle.h>

class DocxReader;
class VyGenStyles;
class VyXmlWriter;
struct DocxDocumentData;

/// A paragraph with a number or bullet.
struct DocxListItem {
    QString numId;
    int level; ///< From 0.
    VyGenStyle markStyle; ///< The look of the paragraph's mark, which its label shares.
    bool isInStylesXml; ///< It stands in a header or the like.
};

/// How far the lists of a text have come, by their definitions.
struct DocxListEnds {
    struct Number {
        int last = 0;
        bool isInterrupted = false; ///< An item of a level above came, which didn't begin the numbers anew.
    };
    QMap<QString, QString> lastIds; ///< Of the last part of each list.
    QMap<QString, QMap<int, Number>> numbers; ///< By level, from 0.
};

/// The lists of a text. Each paragraph is a list of its own that continues the one before with its numbering.
class DocxLists
{
public:
    /// The list's style, with the label of this paragraph looking like its mark.
    QString style(const DocxListItem &item, const DocxDocumentData &data, VyGenStyles &styles);

    /// Opens the list around a paragraph and gives the number of elements to close.
    int start(const DocxListItem &item, const QString &style, const DocxDocumentData &data, DocxReader &filter, VyXmlWriter &writer);

    /// The last part of each list. Text in a frame stands within the paragraph that follows, which can't continue its lists.
    DocxListEnds ends() const { return m_ends; }
    void goBackTo(const DocxListEnds &ends) { m_ends = ends; }

private:
    QString writtenNumbers(const DocxListItem &item, const DocxDocumentData &data) const;
    std::optional<int> count(const DocxListItem &item, bool isRestart, const DocxDocumentData &data);

    DocxListEnds m_ends;
    QSet<QPair<QString, int>> m_startedLevels; ///< Numbering ids that have set their number, with the level.
    QHash<QString, QString> m_styleNames; ///< By numbering id, level and look of the label.
};
