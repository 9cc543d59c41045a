// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormulaDecoder.h"
#include "OldDrawing.h"
#include "SubstreamHandler.h"
#include "Workbook.h"

#include <QHash>
#include <QPoint>

namespace Brantel
{
class GlobalsHandler;
struct CellRange;

QVector<QRect> cellsOf(const std::vector<CellRange> &ranges); ///< Those that lie on a sheet.
/// Where a shape leads that is a link, by what the drawing keeps of it. Places in the file stand behind a "#".
QString locationOfShapeLink(const QByteArray &stored);

/// Reads one sheet. What records say about others is put together when the sheet ends.
class WorksheetHandler : public SubstreamHandler
{
public:
    WorksheetHandler(Workbook &workbook, const GlobalsHandler &globals, Sheet &sheet);
    ~WorksheetHandler() override;

    void handleRecord(const Record &record) override;

    /// The sheet that the chart of the object read last fills; null when that is none.
    Sheet *startChart();

private:
    // Cells
    void handleOldReferences(const Record &record);
    Cell &addCell(quint32 row, quint32 column, quint32 xf);
    void handleFormula(const Record &record);
    void handleSharedFormula(const Record &record);
    void handleArrayFormula(const Record &record);
    void handleDataTable(const Record &record);
    void handleRKs(const Record &record);
    void handleBlanks(const Record &record);

    // What surrounds them
    void handleRow(const Record &record);
    void handleColumns(const Record &record);
    double columnWidth(quint32 characters256) const;
    double defaultColumnWidth(int characters) const;
    void handleMergedCells(const Record &record);
    void handleWindow(const Record &record);
    void handleFeature(const Record &record);

    // Rules and links
    void handleConditionalFormat(const Record &record);
    void handleCondition(const Record &record);
    void handleFilter(const Record &record);
    void handleHyperlink(const Record &record);
    void handleValidation(const Record &record);

    // Objects
    void handleObject(const Record &record);
    void handleList(const Record &record, DrawingObject &object) const;
    void handleObjectText(const Record &record);
    void handleNote(const Record &record);
    void handleBackground(const Record &record);

    QString decode(const QByteArray &tokens, const QByteArray &arrays, const QPoint &cell) const;
    void resolvePointers();
    void resolveNotes();

    /// A formula that several cells share, in one way or another.
    struct CommonFormula {
        enum Kind {
            Shared,
            Array,
            Table,
        } kind
            = Shared;
        QRect cells;
        QByteArray tokens{}, arrays{};
        bool hasRowInput = false, hasTwoInputs = false; ///< Of a table.
        QPoint firstInput{}, secondInput{};
    };
    QString tableFormula(const CommonFormula &table, const QPoint &cell) const;

    struct Pointer {
        size_t cell;
        QPoint master;
    };
    struct StoredNote {
        int row, column, object;
        bool isShown;
    };

    Workbook &m_workbook;
    const GlobalsHandler &m_globals;
    References m_references;
    Sheet &m_sheet;
    const double m_digitWidth;
    bool m_isInView = false; ///< One that was saved beside the sheet's own.
    bool m_isFrozen = false; ///< The panes of the window.
    bool m_awaitsText = false; ///< The last formula's result follows.
    QPoint m_formulaCell; ///< Of the last formula.
    QHash<quint32, CommonFormula> m_commonFormulas; ///< By the cell that the others point to.
    std::vector<Pointer> m_pointers;
    std::vector<StoredNote> m_notes;
    OldDrawing m_oldDrawing;
};
}
