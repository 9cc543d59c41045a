// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetModel.h"

#include "Binding.h"
#include "Cell.h"
#include "CellDataRole.h"
#include "CellStorage.h"
#include "Condition.h"
#include "Formula.h"
#include "Limits.h"
#include "Map.h"
#include "Region.h"
#include "Sheet.h"
#include "Style.h"
#include "Validity.h"
#include "Value.h"
#include "Database.h"

#include <QBrush>
#include <QFont>
#include <QItemSelectionRange>
#include <QTextDocument>

using namespace Orvanta::Abacon;

// Answers Qt's item-model calls from a sheet's CellStorage and writes changes back to it. index()
// puts the sheet into the index, and isOwn() looks for it there before a single cell is read or
// written. Model positions count from 0 and storage positions from 1, so each access adds 1 on the
// way in. Storage roles go straight to the addressed position, while the usual view roles go
// through masterCell(). A write that is accepted ends in dataChanged(), a refused one returns
// false without it.
SheetModel::SheetModel(Sheet *sheet)
    : QAbstractTableModel(sheet)
    , m_sheet(sheet)
{
}

/// Indexes of the workbook may stand above those of its sheets.
bool SheetModel::isForeign(const QModelIndex &parent) const
{
    // An invalid parent means the top level, which is how plain table views ask. A valid one is
    // accepted only if it carries the map that the sheet belongs to.
    return parent.isValid() && parent.internalPointer() != m_sheet->map();
}

bool SheetModel::isOwn(const QModelIndex &index) const
{
    // The model is compared as well as the pointer, since another model could store the same sheet
    // in its indexes.
    return index.isValid() && index.model() == this && index.internalPointer() == m_sheet && !isForeign(index.parent());
}

QModelIndex SheetModel::index(int row, int column, const QModelIndex &parent) const
{
    // Row and column are not checked against the counts, so callers must keep them in range.
    return isForeign(parent) ? QModelIndex() : createIndex(row, column, m_sheet);
}

int SheetModel::rowCount(const QModelIndex &parent) const
{
    // The count covers the whole grid, not just the filled part. The last index has row lastRow -
    // 1, which becomes storage row lastRow.
    return isForeign(parent) ? 0 : lastRow;
}

int SheetModel::columnCount(const QModelIndex &parent) const
{
    return isForeign(parent) ? 0 : lastColumn;
}

QVariant SheetModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (role != Qt::DisplayRole)
        return QVariant();
    // Section 0 is column A or row 1.
    return orientation == Qt::Horizontal ? Cell::columnName(section + 1) : QString::number(section + 1);
}

Qt::ItemFlags SheetModel::flags(const QModelIndex &index) const
{
    return isOwn(index) ? Qt::ItemIsSelectable | Qt::ItemIsEditable | Qt::ItemIsEnabled : Qt::NoItemFlags;
}

static QVariant displayData(const Cell &cell)
{
    if (cell.isEmpty())
        return QVariant();
    bool showsFormula = cell.sheet()->getShowFormula();
    const QString text = cell.displayText(Style(), nullptr, &showsFormula);
    const Value value = cell.value();
    // A zero is left out only while results are shown: with zeros hidden, =1-1 gives nothing, but
    // once the sheet shows formulas its text is returned.
    const bool isHidden = cell.sheet()->getHideZero() && !showsFormula && value.isNumber() && value.isZero();
    return isHidden ? QVariant() : text;
}

QVariant SheetModel::data(const QModelIndex &index, int role) const
{
    if (!isOwn(index))
        return QVariant();

    const int column = index.column() + 1;
    const int row = index.row() + 1;
    const CellStorage *const storage = m_sheet->cellStorage();
    // These roles read exactly the position asked for, without masterCell(), and so are answered
    // before it is looked up.
    switch (role) {
    case UserInputRole:
        return storage->userInput(column, row);
    case FormulaRole:
        return QVariant::fromValue(storage->formula(column, row));
    case ValueRole:
        return QVariant::fromValue(storage->value(column, row));
    case LinkRole:
        return storage->link(column, row);
    default:
        break;
    }

    // Display, editing and looks all come from this one cell, which is also the one that setData()
    // writes for EditRole.
    const Cell cell = storage->masterCell(column, row);
    switch (role) {
    case Qt::DisplayRole:
        return displayData(cell);
    case Qt::EditRole:
        return cell.userInput();
    case Qt::ToolTipRole:
        return cell.comment();
    case Qt::FontRole:
        return cell.effectiveStyle().font();
    case Qt::BackgroundRole:
        return cell.effectiveStyle().backgroundBrush();
    case Qt::ForegroundRole:
        return cell.effectiveStyle().fontColor();
    default:
        // Some roles that setData() accepts, such as RichTextRole and StyleRole, end here: they
        // cannot be read through data().
        return QVariant();
    }
}

bool SheetModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (!isOwn(index))
        return false;

    const int column = index.column() + 1;
    const int row = index.row() + 1;
    CellStorage *const storage = m_sheet->cellStorage();
    switch (role) {
    case Qt::EditRole:
        // Text for EditRole is parsed like typed input. The roles below each hand over one part of
        // the cell, at the exact position.
        storage->masterCell(column, row).parseUserInput(value.toString());
        break;
    case UserInputRole:
        storage->setUserInput(column, row, value.toString());
        break;
    case FormulaRole:
        // A variant that holds no Formula and can't be converted gives a default-constructed one
        // instead of a failure. The same goes for the other value<T>() calls.
        storage->setFormula(column, row, value.value<Formula>());
        break;
    case ValueRole:
        storage->setValue(column, row, value.value<Value>());
        break;
    case LinkRole:
        storage->setLink(column, row, value.toString());
        break;
    case RichTextRole:
        storage->setRichText(column, row, value.value<QSharedPointer<QTextDocument>>());
        break;
    default:
        return false;
    }
    emit dataChanged(index, index);
    return true;
}

// The range is not tested with isOwn(), so the caller must pass one that belongs to this model.
bool SheetModel::setData(const QItemSelectionRange &range, const QVariant &value, int role)
{
    // Both corners are inclusive. Rows 1 to 2 and columns 0 to 2 become the points (1, 2) and (3,
    // 3), a rectangle 3 wide and 2 high.
    const QRect cells(QPoint(range.left() + 1, range.top() + 1), QPoint(range.right() + 1, range.bottom() + 1));
    const Region region(cells, m_sheet);
    CellStorage *const storage = m_sheet->cellStorage();
    switch (role) {
    case CommentRole:
        storage->setComment(region, value.toString());
        break;
    case ConditionsRole:
        storage->setConditions(region, value.value<Conditions>());
        break;
    case StyleRole:
        break;
    case ValidityRole:
        storage->setValidity(region, value.value<Validity>());
        break;
    case MergedRole: {
        const bool merged = value.toBool();
        // The last two arguments count the cells beyond the first: A1:C2 passes 2 and 1. For false
        // both are 0, so the merge covers nothing but the top left cell.
        storage->mergeCells(cells.left(), cells.top(), merged ? cells.width() - 1 : 0, merged ? cells.height() - 1 : 0);
        break;
    }
    case LockedRole:
        // Locking takes the whole rectangle, unlocking only its top left cell.
        if (value.toBool())
            storage->lockCells(cells);
        else
            storage->unlockCells(cells.left(), cells.top());
        break;
    case NamedAreaRole:
        // An empty name is refused before the storage hears of it, and no change is announced.
        if (value.toString().isEmpty())
            return false;
        storage->emitInsertNamedArea(region, value.toString());
        break;
    case BindingRole:
        storage->setBinding(region, value.value<Binding>());
        break;
    case DatabaseRole:
        storage->setDatabase(region, value.value<Database>());
        break;
    default:
        return false;
    }
    emit dataChanged(range.topLeft(), range.bottomRight());
    return true;
}

bool SheetModel::setData(const QModelIndex &topLeft, const QModelIndex &bottomRight, const QVariant &value, int role)
{
    return setData(QItemSelectionRange(topLeft, bottomRight), value, role);
}
