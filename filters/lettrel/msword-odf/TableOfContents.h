// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <FieldInstruction.h>
#include <MarkupBuffer.h>
#include <QMap>
#include <QStringList>

/// A table of contents: what it is made from, and the entries that it had when the file was saved.
class TableOfContents
{
public:
    /// `styles` are the document's styles for contents, in any order.
    TableOfContents(int number, const FieldInstruction &instruction, const QStringList &styles);

    VyXmlWriter &entries() { return *m_entries.writer(); }
    /// What leads to the page numbers; a full stop when nobody says.
    void setTabLeader(const QString &leader) { m_tabLeader = leader; }
    /// The table ends with the paragraph that is open now.
    void endWithParagraph() { m_endsWithParagraph = true; }
    bool endsWithParagraph() const { return m_endsWithParagraph; }

    void write(VyXmlWriter &writer) const;

private:
    void readSourceStyles(const QString &value);
    void readStyles(const QStringList &styles);
    void writeEntryTemplate(VyXmlWriter &writer, int level) const;

    int m_number;
    int m_levels = 0;
    bool m_hasLinks = false, m_hasPageNumbers = true;
    QString m_separator; ///< Before page numbers; a tab when empty.
    QMap<int, QStringList> m_sourceStyles; ///< By level; without any the headings count.
    QString m_tabLeader = QStringLiteral(".");
    QString m_titleStyle;
    QMap<int, QString> m_entryStyles; ///< By level.
    MarkupBuffer m_entries;
    bool m_endsWithParagraph = false;
};
