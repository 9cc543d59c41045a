// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxXmlDocumentReader.h"

/// Reads the named styles of a document and what holds for text without any.
class DocxXmlStylesReader : public DocxXmlDocumentReader
{
public:
    explicit DocxXmlStylesReader(VyOdfWriters *writers);
    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

    /// What text looks like where nothing is said about it; `read` adds them only when the part has some.
    void addMissingDefaults(DocxXmlDocumentReaderContext &context);

private:
    void insertDefaults(VyGenStyle paragraphStyle, VyGenStyle textStyle);
    Status read_docDefaults();
    Status read_style();
    Status readStyleChild();
    Status read_tblStylePr();
    Status readTableStyleChild(REVAZIV::TableStyleProperties &part);
    REVAZIV::TableStyleProperties *tableStylePart(REVAZIV::DrawingTableStyle::Type type); ///< Made when missing.
    QString insertStyle(VyGenStyle &style, const QString &name, int flags);
    void addParagraphStyle(const QString &name);
    void inheritParagraphStyles();
    void inheritTableStyles();

    QSharedPointer<REVAZIV::DrawingTableStyle> m_tableStyle; ///< Null while other styles are read.
    QString m_name, m_basedOn, m_next;
    QMap<QString, QString> m_parents, m_tableParents;
};
