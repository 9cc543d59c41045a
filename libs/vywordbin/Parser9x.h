// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QSet>
#include "Parser.h"
#include "Reading.h"

namespace WordBin
{
/// Reads the files of Word 97 and later, and older ones in that form.
class Parser9x : public Parser
{
public:
    explicit Parser9x(std::unique_ptr<Document> document);

    bool parse() override;
    bool parseTextBox(uint index, bool header) override;
    quint32 objectInTextBox(uint index, bool header) const override;

    const StyleSheet &styleSheet() const override { return m_styleSheet; }
    const Word97::DOP &dop() const override { return m_dop; }
    const Word97::FIB &fib() const override { return m_fib; }
    const AssociatedStrings &associatedStrings() const override { return m_strings; }
    QString revisionAuthor(int number) const override { return m_revisionAuthors.value(number); }
    bool hasBookmark(const QString &name) const override { return m_document->findBookmark(name); }
    const Drawings *drawings() const override { return m_drawings.body || m_drawings.header ? &m_drawings : nullptr; }
    Word97::FFN font(int ftc) const override { return m_document->font(ftc); }

private:
    void useHandlers();
    void readSection(int i);
    void readHeaders(int section, const P<Word97::SEP> &properties);
    Range headerText(int section, int place) const;
    Range withoutGuard(Range text) const;

    std::unique_ptr<Document> m_document;
    StyleSheet m_styleSheet;
    Word97::DOP m_dop;
    Word97::FIB m_fib;
    AssociatedStrings m_strings;
    QStringList m_revisionAuthors;
    FspaTable m_bodyShapes, m_headerShapes;
    Drawings m_drawings;
    Plc m_headers;
    qint64 m_headerRoom = 0; ///< Characters that sections may still take over from the headers of others.

    Reading m_reading;
    P<Word97::SEP> m_section; ///< The one being read.
    SubDocumentHandler m_noSubDocument;
    TextHandler m_noText;
    TableHandler m_noTable;
    GraphicsHandler m_noGraphics;
    InlineReplacementHandler m_usualReplacements;

    struct TextBoxes {
        Part part;
        Plc texts;
        QSet<uint> open, done;
    };
    TextBoxes m_textBoxes[2]; ///< Those of the body and those of the headers.
};
}
