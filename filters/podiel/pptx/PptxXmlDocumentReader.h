// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PptxPresentation.h"

#include <DrawingMLReader.h>
#include <memory>
#include <VyPageLayout.h>

class PptxXmlSlideReaderContext;

class PptxXmlDocumentReaderContext : public REVAZIV::DrawingReaderContext
{
public:
    using DrawingReaderContext::DrawingReaderContext;

    bool firstReadingPass = true;
    int itemsLeft = 0; ///< Masters and slides that are still to be read.
};

/**
 * Reads the presentation part, and from there on all masters, layouts and slides.
 *
 * It runs twice over the part: what slides have to know stands behind them.
 */
class PptxXmlDocumentReader : public REVAZIV::DrawingMLReader
{
public:
    explicit PptxXmlDocumentReader(VyOdfWriters *writers);
    ~PptxXmlDocumentReader() override;

    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;
    /// What was wrong when another part than the presentation's own could not be read.
    QString partError() const { return m_partError; }

private:
    struct MasterPage {
        QString path, drawStyleName, frames;
    };

    Status read_presentation();
    Status read_defaultTextStyle();
    Status read_sldMasterIdLst();
    Status read_notesMasterIdLst();
    Status read_sldIdLst();
    Status read_sldMasterId();
    Status read_notesMasterId();
    Status read_sldId();
    Status read_sldSz();

    // Inside the default text style these keep names.
    Status read_schemeClr() override;
    Status read_buClr() override;
    Status read_latin() override;

    void readCommentAuthors();
    Status readList(const char *list, const char *item, Status (PptxXmlDocumentReader::*readItem)());
    QString partOfItem() const; ///< The part that the list entry at hand refers to.
    QString partForType(const QString &part, const char *type) const;
    void readTheme(const QString &master, REVAZIV::DrawingMLTheme &theme);
    bool readPart(PptxXmlSlideReaderContext &context); ///< False after a message.
    PptxSlideProperties *slideLayoutProperties(const QString &slide);
    void saveDefaultStyles();
    void saveMasterPages();

    PptxXmlDocumentReaderContext *m_document = nullptr;
    QString m_partError;
    PptxPresentation m_presentation;
    PptxDefaultLevel m_defaultLevel; ///< The one being read.
    bool m_insideBuClr = false;
    QMap<QString, PptxSlideProperties> m_masters, m_layouts; ///< By part; entries stay where they are.
    QMap<QString, PptxSlideProperties> m_notesMasters;
    QVector<MasterPage> m_masterPages;
    std::unique_ptr<VyPageLayout> m_slidePageLayout;
    int m_slideCount = 0;
};
