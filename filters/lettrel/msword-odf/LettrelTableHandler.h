// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <Parser.h>

class Document;
class NestedText;
class VyGenStyle;
class VyXmlWriter;
namespace Lettrel
{
class Table;
}

/// Writes tables. The text of the cells comes through the text handler.
class LettrelTableHandler : public WordBin::TableHandler
{
public:
    explicit LettrelTableHandler(Document &document);
    ~LettrelTableHandler() override;

    void write(Lettrel::Table &table, VyXmlWriter &writer);
    /// A floating table, which has been written, in its place.
    QString framed(const Lettrel::Table &table, const QString &markup);
    /// For places that can't hold a table: the paragraphs of the cells come one after another.
    void writeTextOnly(const WordBin::TableRowFunctor &row);

    int cellWidth() const; ///< What the open cell has room for, in twips.

    void tableRowStart(WordBin::P<WordBin::Word97::TAP> properties) override;
    void tableRowEnd() override;
    void tableCellStart() override;

private:
    /// A note in a cell may hold a table of its own.
    struct OpenTable {
        Lettrel::Table *table = nullptr;
        VyXmlWriter *writer = nullptr;
        WordBin::P<WordBin::Word97::TAP> row;
        int rowNumber = -1;
        int cellNumber = -1;
        bool isInHeading = false; ///< Among the first rows, which each page repeats.
        std::unique_ptr<NestedText> cellText;
    };

    QString insertTableStyle(const Lettrel::Table &table);
    void writeColumns(const QString &tableStyle);
    QString insertRowStyle();
    QString insertCellStyle(const WordBin::Word97::TC &cell);
    void writeEmptyCells(const char *element, int count);
    void closeCell();

    Document &m_document;
    OpenTable m_open;
};
