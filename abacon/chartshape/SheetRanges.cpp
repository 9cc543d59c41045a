// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetRanges.h"

#include "Chart.h"

#include <BindingManager.h>
#include <BindingModel.h>
#include <CalculationSettings.h>
#include <Cell.h>
#include <CellStorage.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleNumberFormat.h>
#include <Value.h>
#include <ValueStorage.h>

#include <QBuffer>
#include <VyGenStyles.h>
#include <VyOdfWriteStore.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

#include <algorithm>

using namespace Orvanta::Abacon;

// Binds the cell ranges named by ODF addresses to models of a spreadsheet's binding manager, and
// hands out their values, texts and number formats. setSheets supplies the sheets and with them
// the map, without which setAddresses does nothing, so it has to come first. setAddresses then
// fills m_ranges, keyed by address, from which the reading methods take their parts. Changes in
// bound cells emit changed() directly, while moved or deleted cells are noticed by findMoved
// comparing each range's place with the one last seen.
SheetRanges::~SheetRanges()
{
    // An empty list unbinds the ranges, so the binding manager keeps no models for an object that
    // is gone.
    setAddresses({});
}

void SheetRanges::setSheets(QAbstractItemModel *sheets)
{
    if (sheets == m_sheets)
        return;
    if (m_sheets)
        disconnect(m_sheets, nullptr, this, nullptr);
    m_sheets = sheets;
    if (!sheets)
        return;
    // Qt calls slots in the order of connection, so a new sheet is already being watched when
    // findMoved runs.
    connect(sheets, &QAbstractItemModel::columnsInserted, this, &SheetRanges::watchSheets);
    connect(sheets, &QAbstractItemModel::columnsInserted, this, &SheetRanges::findMoved);
    connect(sheets, &QAbstractItemModel::columnsRemoved, this, &SheetRanges::findMoved);
    watchSheets();
}

// The sheets model has a column for each sheet, whose cell in row 0 holds a guarded pointer to
// that sheet's model. Gives null without sheets or if the pointer holds no BindingModel.
BindingModel *SheetRanges::sheet(int column) const
{
    return m_sheets ? qobject_cast<BindingModel *>(qvariant_cast<QPointer<QAbstractItemModel>>(m_sheets->index(0, column).data())) : nullptr;
}

// The map is reached through the first sheet, so it is null as long as there is none.
Map *SheetRanges::map() const
{
    const BindingModel *const model = sheet(0);
    const Sheet *const sheet = model ? model->region().firstSheet() : nullptr;
    return sheet ? sheet->map() : nullptr;
}

/// Nobody tells a range that its cells are gone. But where lines of a sheet come or go, all changes up to its end.
void SheetRanges::watchSheets()
{
    for (int column = 0; column < m_sheets->columnCount(); ++column) {
        const BindingModel *const sheet = this->sheet(column);
        if (!sheet)
            continue;
        // This runs again for each inserted sheet, and a lambda can't be connected uniquely.
        // Without disconnecting first, sheets already watched would call findMoved several times
        // per change.
        disconnect(sheet, &QAbstractItemModel::dataChanged, this, nullptr);
        connect(sheet, &QAbstractItemModel::dataChanged, this, [this, sheet](const QModelIndex &, const QModelIndex &last) {
            // In a sheet of 100 rows, a change whose last row index is 99 reaches the end, as 99 +
            // 1 == 100. An ordinary edit down there also passes, which costs only a comparison,
            // since findMoved stays silent if no place differs.
            if (last.row() + 1 == sheet->rowCount() || last.column() + 1 == sheet->columnCount())
                findMoved();
        });
    }
}

void SheetRanges::findMoved()
{
    bool hasMoved = false;
    for (Range &range : m_ranges) {
        const QString place = this->place(range);
        // No early exit here: each range has to get its new lastPlace, or the next call would
        // report the same move again.
        hasMoved |= place != range.lastPlace;
        range.lastPlace = place;
    }
    // Emitted once, after the loop, since a slot may call setAddresses and so alter m_ranges.
    if (hasMoved)
        emit changed();
}

// Calls the function at once if the map is loaded, otherwise at the next data change of the first
// sheet. Without a first sheet the function is dropped.
void SheetRanges::whenLoaded(const std::function<void()> &function)
{
    // The document then says that all cells of each sheet have changed.
    const Map *const map = this->map();
    if (map && !map->isLoading())
        return function();
    if (const BindingModel *const sheet = this->sheet(0)) {
        m_loaded = connect(sheet, &QAbstractItemModel::dataChanged, this, [this, function] {
            disconnect(m_loaded);
            function();
        });
    }
}

Region SheetRanges::region(const QString &address) const
{
    return Region(Region::loadOdf(address), map());
}

// Ranges whose address stays in the list keep their models and, above all, the place they had when
// bound, which moved() compares with. Only the others are unbound, and only new addresses are
// bound.
void SheetRanges::setAddresses(const QStringList &addresses)
{
    Map *const map = this->map();
    if (!map)
        return;
    for (auto range = m_ranges.begin(); range != m_ranges.end();) {
        if (addresses.contains(range.key())) {
            ++range;
            continue;
        }
        for (const auto &part : qAsConst(range->parts)) {
            if (part)
                map->bindingManager()->removeModel(part);
        }
        range = m_ranges.erase(range);
    }
    for (const QString &address : addresses) {
        // Duplicates are bound once. An address that yields no parts isn't stored, so contains()
        // is false for it and the next call tries again.
        if (!address.isEmpty() && !m_ranges.contains(address)) {
            const Range range = bind(address);
            if (!range.parts.isEmpty())
                m_ranges.insert(address, range);
        }
    }
}

// A region may consist of several areas, and each gets a model of its own. The result has no parts
// if the address is invalid.
SheetRanges::Range SheetRanges::bind(const QString &address)
{
    Range range;
    const Region region = this->region(address);
    if (!region.isValid())
        return range;
    for (const Region::Element &element : region) {
        auto *model = const_cast<QAbstractItemModel *>(map()->bindingManager()->createModel(element.name()));
        if (!model)
            continue;
        connect(model, &QAbstractItemModel::dataChanged, this, &SheetRanges::changed);
        connect(model, &QAbstractItemModel::modelReset, this, &SheetRanges::changed);
        range.parts.append(model);
    }
    // The starting place is written by place() and not copied from the address, so that a mere
    // difference in spelling doesn't count as a move.
    range.place = range.lastPlace = place(range);
    return range;
}

/// Null if all its cells are gone.
QString SheetRanges::place(const Range &range) const
{
    // Parts that are gone are left out, so a range of two areas that loses one has the place of
    // the other.
    const Map *const map = this->map();
    Region region;
    for (const auto &part : range.parts) {
        const Region now = map && part ? map->bindingManager()->region(part) : Region();
        if (!now.isEmpty())
            region.add(now);
    }
    return region.isEmpty() ? QString() : region.saveOdf();
}

bool SheetRanges::contains(const QString &address) const
{
    return m_ranges.contains(address);
}

// An address that isn't bound is not gone, but unknown, and gives false.
bool SheetRanges::isGone(const QString &address) const
{
    return m_ranges.contains(address) && place(m_ranges[address]).isEmpty();
}

/// Of a range, those among the given cells that the chart shows; `visit` gets column and row.
template<typename Visit>
void SheetRanges::visitShown(const Sheet *sheet, const QRect &range, const QRect &cells, Visit visit) const
{
    // A range of a single cell is shown even if hidden. This looks at the whole range, not at the
    // given cells: if only the first of ten cells is in use, the other nine still make hiding
    // count.
    const bool showsAll = m_showsHiddenCells || range.size() == QSize(1, 1);
    for (int row = cells.top(); row <= cells.bottom(); ++row) {
        int last;
        if (!showsAll && sheet->rowFormats()->isHiddenOrFiltered(row, &last)) {
            // Skips the whole run of hidden rows: with rows 3 to 7 hidden, row becomes 7 and the
            // loop goes on with 8.
            row = last;
            continue;
        }
        for (int column = cells.left(); column <= cells.right(); ++column) {
            if (showsAll || !sheet->columnFormat(column)->isHiddenOrFiltered())
                visit(column, row);
        }
    }
}

bool SheetRanges::isHidden(const QString &address) const
{
    bool hasCells = false, isShown = false;
    for (const auto &part : m_ranges.value(address).parts) {
        const auto *const model = qobject_cast<BindingModel *>(part);
        const Sheet *const sheet = model ? model->region().firstSheet() : nullptr;
        // If hidden cells are shown, no part counts, so the result is false, as it is for an
        // unknown address.
        if (!sheet || m_showsHiddenCells)
            continue;
        const QRect range = model->region().firstRange();
        hasCells = true;
        visitShown(sheet, range, range & sheet->usedArea(true), [&](int, int) { isShown = true; });
    }
    return hasCells && !isShown;
}

QVector<QVariant> SheetRanges::cells(const QString &address, Qt::ItemDataRole role) const
{
    QVector<QVariant> cells;
    for (const auto &part : m_ranges.value(address).parts) {
        const auto *model = qobject_cast<BindingModel *>(part);
        const Sheet *const sheet = model ? model->region().firstSheet() : nullptr;
        if (!sheet)
            continue;
        const QRect range = model->region().firstRange();
        visitShown(sheet, range, range & sheet->usedArea(true), [&](int column, int row) {
            // The visitor gets places in the sheet, but the model counts from the corner of its
            // range. In C5:D9, cell D6 is at index (1, 1).
            cells.append(model->data(model->index(row - range.top(), column - range.left()), role));
        });
    }
    return cells;
}

QVector<QVariant> SheetRanges::categories(const QString &address, Qt::Orientation series, Qt::ItemDataRole role) const
{
    const auto *const model = qobject_cast<BindingModel *>(m_ranges.value(address).parts.value(0));
    const Sheet *const sheet = model ? model->region().firstSheet() : nullptr;
    const QRect range = sheet ? model->region().firstRange() : QRect();
    // A single row or column has one label per category and needs no joining. An unbound address
    // also ends here, as the empty rectangle has width 0.
    if (range.width() <= 1 || range.height() <= 1)
        return cells(address, role);
    // In a block, the labels of a category are joined from its cells. With series in columns, a
    // row of "North" and "Q1" becomes "North Q1". These are display texts, whatever the role.
    QMap<int, QStringList> levels; // by row or column
    visitShown(sheet, range, range & sheet->usedArea(true), [&](int column, int row) {
        const QString text = model->data(model->index(row - range.top(), column - range.left()), Qt::DisplayRole).toString();
        // An empty cell adds no text, but the lookup still creates its category. So a row without
        // labels gives an empty one, and those after it keep their positions.
        levels[series == Qt::Vertical ? row : column] += text.isEmpty() ? QStringList() : QStringList(text);
    });
    QVector<QVariant> categories;
    for (const QStringList &category : qAsConst(levels))
        categories.append(category.join(' '));
    return categories;
}

// Visits the same cells in the same order as cells(), so equal positions in both results mean the
// same cell.
QVector<double> SheetRanges::numbers(const QString &address) const
{
    QVector<double> numbers;
    for (const auto &part : m_ranges.value(address).parts) {
        const auto *const model = qobject_cast<BindingModel *>(part);
        const Sheet *const sheet = model ? model->region().firstSheet() : nullptr;
        if (!sheet)
            continue;
        const QRect range = model->region().firstRange();
        const QRect used = range & sheet->usedArea(true);
        numbers.reserve(numbers.size() + used.height() * used.width());
        visitShown(sheet, range, used, [&](int column, int row) {
            const Value value = sheet->valueStorage()->lookup(column, row);
            const bool isPlain = value.isNumber() && value.format() == Value::Format::Number;
            // Called only for values that aren't plain numbers. Those are read straight from the
            // storage, without the detour through the model.
            const auto cell = [&] { return model->data(model->index(row - range.top(), column - range.left()), Qt::EditRole); };
            numbers.append(isPlain ? double(value.asFloat()) : ChartSeries::number(cell()));
        });
    }
    return numbers;
}

static Cell firstNumber(const Sheet *sheet, const QRect &range)
{
    const CellStorage *const cells = sheet->cellStorage();
    // Rows below the last stored value can't hold a number, so a range over a whole column ends
    // early.
    const int last = std::min(range.bottom(), sheet->valueStorage()->rows());
    for (int row = range.top(); row <= last; ++row) {
        // nextInRow looks to the right of the given column, so the search starts one before the
        // range to include its first cell.
        for (Cell cell = cells->nextInRow(range.left() - 1, row); !cell.isNull() && cell.column() <= range.right(); cell = cells->nextInRow(cell.column(), row)) {
            if (cell.value().isNumber())
                return cell;
        }
    }
    return Cell();
}

/// The one after whose number others look; null if they are plain.
Cell SheetRanges::formattedCell(const QString &address) const
{
    const auto *const model = qobject_cast<BindingModel *>(m_ranges.value(address).parts.value(0));
    const Sheet *const sheet = model ? model->region().firstSheet() : nullptr;
    const Cell cell = sheet ? firstNumber(sheet, model->region().firstRange()) : Cell();
    if (cell.isNull())
        return cell;
    const Value::Format format = cell.value().format();
    const bool isPlain = format == Value::Format::None || format == Value::Format::Number;
    // A percentage is returned whether the value or the style says so. Only a plain number in a
    // generic style gives null.
    return isPlain && cell.effectiveStyle().formatType() == Format::Generic ? Cell() : cell;
}

QString SheetRanges::text(const QString &address, double number) const
{
    const Cell cell = formattedCell(address);
    if (cell.isNull())
        return QString();
    Value value(number);
    // The cell's format may come from its value alone, with a generic style, so the number has to
    // take on the value's format too.
    value.setFormat(cell.value().format());
    return cell.formatted(value, cell.effectiveStyle()).asString();
}

// Gets the number format as ODF elements by writing it into a small document in memory and parsing
// that again. The document is empty if the numbers are plain.
QDomDocument SheetRanges::dataStyles(const QString &address) const
{
    const Cell cell = formattedCell(address);
    if (cell.isNull())
        return QDomDocument();
    Style style = cell.effectiveStyle();
    // Works on a copy of the style, together with the value, since formattedCell() also returns
    // cells whose style is generic.
    adoptFormat(style, cell.value(), *map()->calculationSettings()->locale());
    VyGenStyles styles;
    saveNumberFormat(style, styles);
    QBuffer buffer;
    const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-content"));
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, writer.get());
    // Closes the root element that createOasisXmlWriter began; the content can't be parsed before
    // that.
    writer->endElement();
    writer->endDocument();
    VyXmlDocument document;
    document.setContent(buffer.data(), true);
    return VyXml::toDom(document.documentElement().firstChildElement());
}

// Maps addresses as given to setAddresses to their present places, null if the cells are gone. It
// compares with the place at binding, not with lastPlace, so a move stays listed after findMoved
// has reported it.
QHash<QString, QString> SheetRanges::moved() const
{
    QHash<QString, QString> moved;
    for (auto range = m_ranges.begin(); range != m_ranges.end(); ++range) {
        const QString now = place(*range);
        if (now != range->place)
            moved.insert(range.key(), now);
    }
    return moved;
}

bool SheetRanges::areOn(const Sheet *sheet) const
{
    return std::any_of(m_ranges.begin(), m_ranges.end(), [sheet](const Range &range) {
        return std::any_of(range.parts.begin(), range.parts.end(), [sheet](const QPointer<QAbstractItemModel> &part) {
            const auto *const model = qobject_cast<const BindingModel *>(part);
            return model && model->region().firstSheet() == sheet;
        });
    });
}

// Starts from the addresses themselves, not from where their cells are now. Areas on other sheets
// stay as they are, and addresses without any area on the first sheet are left out of the result.
QHash<QString, QString> SheetRanges::onOtherSheet(const Sheet *from, Sheet *to) const
{
    QHash<QString, QString> addresses;
    for (auto range = m_ranges.begin(); range != m_ranges.end(); ++range) {
        const Region region = this->region(range.key());
        Region other;
        for (const Region::Element &element : region)
            other.add(element.rect(), element.sheet() == from ? to : element.sheet());
        if (!(other == region))
            addresses.insert(range.key(), other.saveOdf());
    }
    return addresses;
}
