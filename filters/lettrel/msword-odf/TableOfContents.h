// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MarkupBuffer.h"

#include <QMap>
#include <QStringList>

/// A table of contents: what it is made from, and the entries that it had when the file was saved.
class TableOfContents
{
public:
    /// `entryStyles` are the document's styles for entries, the one of the first level first.
    TableOfContents(int number, const QString &instructions, const QStringList &entryStyles);

    VyXmlWriter &entries() { return *m_entries.writer(); }
    /// The table ends with the paragraph that is open now.
    void endWithParagraph() { m_endsWithParagraph = true; }
    bool endsWithParagraph() const { return m_endsWithParagraph; }

    void write(VyXmlWriter &writer) const;

private:
    void readSourceStyles(const QString &instructions);
    void writeEntryTemplate(VyXmlWriter &writer, int level) const;

    int m_number;
    int m_levels = 0;
    bool m_hasLinks = false, m_hasPageNumbers = true;
    QString m_separator; ///< Before page numbers; a tab when empty.
    QMap<int, QStringList> m_sourceStyles; ///< By level; without any the headings count.
    QStringList m_entryStyles;
    MarkupBuffer m_entries;
    bool m_endsWithParagraph = false;
};
