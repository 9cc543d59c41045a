// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <string>
#include "Handlers.h"

namespace WordBin
{
struct Streams;

/**
 * Hands a document to its handlers, which stay with whoever sets them.
 *
 * Styles, properties, fonts and drawings are there from the start; `parse` then calls the
 * handlers in the order of the document. What they throw passes through.
 */
class Parser
{
public:
    virtual ~Parser() = default;

    void setSubDocumentHandler(SubDocumentHandler *handler) { m_subDocumentHandler = handler; }
    void setTextHandler(TextHandler *handler) { m_textHandler = handler; }
    void setTableHandler(TableHandler *handler) { m_tableHandler = handler; }
    void setGraphicsHandler(GraphicsHandler *handler) { m_graphicsHandler = handler; }
    void setInlineReplacementHandler(InlineReplacementHandler *handler) { m_replacementHandler = handler; }

    virtual bool parse() = 0;
    /// Hands over the text of one text box; false for an unknown one and for one that is just being read.
    virtual bool parseTextBox(uint index, bool header) = 0;

    /// The embedded object that a floating picture shows: its box holds nothing but a field that names it. 0 = none.
    virtual quint32 objectInTextBox(uint /*index*/, bool /*header*/) const { return 0; }

    virtual const StyleSheet &styleSheet() const = 0;
    virtual const Word97::DOP &dop() const = 0;
    virtual const Word97::FIB &fib() const = 0;
    virtual const AssociatedStrings &associatedStrings() const = 0;
    virtual QString revisionAuthor(int) const { return QString(); }
    virtual bool hasBookmark(const QString &name) const = 0;
    /// Null in documents without floating drawings.
    virtual const Drawings *drawings() const = 0;
    /// Without a name for an unknown number.
    virtual Word97::FFN font(int ftc) const = 0;

protected:
    SubDocumentHandler *m_subDocumentHandler = nullptr;
    TextHandler *m_textHandler = nullptr;
    TableHandler *m_tableHandler = nullptr;
    GraphicsHandler *m_graphicsHandler = nullptr;
    InlineReplacementHandler *m_replacementHandler = nullptr;
};

struct ParserFactory {
    /// Null when the file is no Word document that can be read: no such document at all, encrypted, or too old.
    static SharedPtr<Parser> createParser(const std::string &fileName);
    /// For whoever has read the streams of the file.
    static SharedPtr<Parser> createParser(const Streams &streams);
};
}
