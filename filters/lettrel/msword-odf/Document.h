// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "EmbeddedObjects.h"
#include "StyleSheetConverter.h"
#include "TrackedChanges.h"

#include <functional>
#include <memory>
#include <Parser.h>
#include <WordFile.h>

// Declares the object that stands between the parser and the handlers. What the handlers share,
// such as converted styles, tracked changes and master pages, is owned here and reached through
// the accessors. A caller constructs it, calls parse(), and can then ask whether there was a body.
class LettrelGraphicsHandler;
class LettrelTableHandler;
class LettrelTextHandler;
class MasterPages;
class NestedText;
class VyGenStyles;
class VyStore;
class VyXmlWriter;

/// All that the import reads of a Word file.
struct WordStreams : WordBin::Streams {
    QByteArray summary, moreSummary;
    // The key is the number that a picture in the text carries as its object.
    QHash<quint32, EmbeddedObject> objects = {};
};

/// Where the converted document goes.
struct OdfOutput {
    VyStore &store; ///< For pictures.
    VyGenStyles &styles;
    VyXmlWriter &body; ///< Inside `office:text`.
    VyXmlWriter &manifest;
};

/// Converts a document: sets up what receives its parts, and holds what they share.
class Document : public WordBin::SubDocumentHandler
{
public:
    Document(const WordBin::SharedPtr<WordBin::Parser> &parser, const WordStreams &streams, const OdfOutput &output,
             const std::function<void(int)> &showProgress = {});
    ~Document() override;

    /// False when the parser gave up.
    bool parse();
    bool bodyFound() const { return m_bodyFound; }
    void writeMetaData(VyXmlWriter &writer) const;

    WordBin::Parser &parser() const { return *m_parser; }
    VyGenStyles &styles() const { return m_output.styles; }
    const ConvertedStyles &convertedStyles() const { return m_convertedStyles; }
    MasterPages &masterPages() const { return *m_masterPages; }
    TrackedChanges &changes() { return m_changes; }
    LettrelTextHandler &text() const { return *m_text; }
    LettrelTableHandler &tables() const { return *m_tables; }
    LettrelGraphicsHandler &graphics() const { return *m_graphics; }

    void setProgress(int percent) override;
    void bodyStart() override;
    void bodyEnd() override;
    void headerStart(WordBin::HeaderData::Type type) override;
    void headerEnd() override;

private:
    void configureNotes();

    WordBin::SharedPtr<WordBin::Parser> m_parser;
    WordStreams m_streams;
    // The struct is copied, but its members are references: store, styles and writers have to
    // outlive the document.
    OdfOutput m_output;
    std::function<void(int)> m_showProgress;
    ConvertedStyles m_convertedStyles;
    TrackedChanges m_changes;
    WordBin::InlineReplacementHandler m_replacements;
    // Members are built in this order, and the handlers get the document while it is still
    // unfinished, so their constructors can't use what is declared further down. Destruction runs
    // backwards, which takes m_header away before the text handler it was built on.
    std::unique_ptr<MasterPages> m_masterPages;
    std::unique_ptr<LettrelGraphicsHandler> m_graphics;
    std::unique_ptr<LettrelTextHandler> m_text;
    std::unique_ptr<LettrelTableHandler> m_tables;
    std::unique_ptr<NestedText> m_header;
    bool m_bodyFound = false;
};
