// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Consolidation.h"

#include <CellStorage.h>
#include <Formula.h>
#include <Function.h>
#include <FunctionRepository.h>
#include <Global.h>
#include <Map.h>
#include <Region.h>
#include <Sheet.h>
#include <ValueConverter.h>
#include <VyAhead.h>

#include <algorithm>
#include <numeric>

using namespace Orvanta::Abacon;

Consolidation::Consolidation(const QVector<SheetRange> &sources, bool hasRowLabels, bool hasColumnLabels)
    : m_sources(sources)
    , m_hasRowLabels(hasRowLabels)
    , m_hasColumnLabels(hasColumnLabels)
    , m_rows(linesOf(Qt::Vertical, hasRowLabels))
    , m_columns(linesOf(Qt::Horizontal, hasColumnLabels))
{
}

/// The rows (Qt::Vertical) or columns of the result in their order: by label, else by place.
std::vector<Consolidation::Line> Consolidation::linesOf(Qt::Orientation direction, bool hasLabels) const
{
    std::vector<Line> lines;
    QHash<QString, int> known;
    QHash<qint64, int> numbers; // of those the plain numbers, which are found without a text
    for (int source = 0; source < m_sources.size(); ++source) {
        const SheetRange &range = m_sources.at(source);
        const ValueConverter *const converter = range.sheet->map()->converter();
        const QRect data = range.rect.adjusted(m_hasRowLabels, m_hasColumnLabels, 0, 0);
        const bool isRows = direction == Qt::Vertical;
        const int first = isRows ? data.top() : data.left();
        const int last = isRows ? data.bottom() : data.right();
        for (int line = first; line <= last; ++line) {
            std::size_t index = std::size_t(line - first);
            Line added;
            if (hasLabels) {
                added.label = (isRows ? Cell(range.sheet, range.rect.left(), line) : Cell(range.sheet, line, range.rect.top())).value();
                const bool isNumber = added.label.isInteger() && added.label.format() == Value::Format::None;
                const auto number = isNumber ? numbers.constFind(added.label.asInteger()) : numbers.constEnd();
                if (number != numbers.constEnd()) {
                    lines[std::size_t(*number)].parts.push_back({source, line});
                    continue;
                }
                added.key = converter->asString(added.label).asString();
                auto place = known.find(added.key);
                if (place == known.end())
                    place = known.insert(added.key, int(lines.size()));
                index = std::size_t(*place);
                if (isNumber)
                    numbers.insert(added.label.asInteger(), *place);
            }
            if (index == lines.size())
                lines.push_back(std::move(added));
            lines[index].parts.push_back({source, line});
        }
    }
    if (hasLabels)
        std::sort(lines.begin(), lines.end(), [](const Line &a, const Line &b) { return a.key < b.key; });
    return lines;
}

QSize Consolidation::size() const
{
    return QSize(int(m_columns.size()) + m_hasRowLabels, int(m_rows.size()) + m_hasColumnLabels);
}

void Consolidation::findSources(const Line &row, const Line &column, std::vector<SheetRange> &found) const
{
    found.clear();
    for (const Line::Part &x : column.parts) {
        Sheet *const sheet = m_sources.at(x.source).sheet;
        auto y = std::lower_bound(row.parts.begin(), row.parts.end(), x.source, [](const Line::Part &part, int source) { return part.source < source; });
        for (; y != row.parts.end() && y->source == x.source; ++y) {
            SheetRange *const above = found.empty() ? nullptr : &found.back();
            if (above && above->sheet == sheet && above->rect.left() == x.line && above->rect.bottom() + 1 == y->line)
                above->rect.setBottom(y->line);
            else
                found.push_back({sheet, QRect(x.line, y->line, 1, 1)});
        }
    }
}

Consolidation::Target::Target(const Cell &first)
    : sheet(first.sheet())
    , places(QRect(first.cellPosition(), wholeSheet().bottomRight()), first.sheet())
{
}

ValueStorage Consolidation::labels(const Target &target) const
{
    ValueStorage labels;
    const auto insert = [&](int column, int row, const Value &label) {
        const Cell cell = target.cell(column, row);
        labels.insert(cell.column(), cell.row(), label);
    };
    for (int column = 0; m_hasColumnLabels && column < int(m_columns.size()); ++column)
        insert(m_hasRowLabels + column, 0, m_columns[std::size_t(column)].label);
    for (int row = 0; m_hasRowLabels && row < int(m_rows.size()); ++row)
        insert(0, m_hasColumnLabels + row, m_rows[std::size_t(row)].label);
    return labels;
}

template<typename Write>
void Consolidation::visit(const Target &target, int first, int end, const Write &write) const
{
    std::vector<SheetRange> sources;
    for (int row = first; row < end; ++row) {
        for (int column = 0; column < int(m_columns.size()); ++column) {
            findSources(m_rows[std::size_t(row)], m_columns[std::size_t(column)], sources);
            if (!sources.empty())
                write(target.cell(m_hasRowLabels + column, m_hasColumnLabels + row), sources);
        }
    }
}

static bool isBlank(const SheetRange &range)
{
    for (int row = range.rect.top(); row <= range.rect.bottom(); ++row) {
        if (!range.sheet->cellStorage()->value(range.rect.left(), row).isEmpty())
            return false;
    }
    return true;
}

/// The text may have megabytes.
static QString formulaText(const QString &function, const Sheet *sheet, const std::vector<SheetRange> &sources)
{
    // Other programs know no function with more arguments.
    constexpr int most = 255;
    constexpr int few = 8;
    const auto isWritten = [](const SheetRange &range) { return range.rect.height() > few; }; // else its cells are
    const int references = std::accumulate(sources.begin(), sources.end(), 0, [&](int sum, const SheetRange &range) {
        return sum + (isWritten(range) ? 1 : range.rect.height());
    });
    const int each = std::max((references + most - 1) / most, 1);
    const QString open = each > 1 ? "(" : "", close = each > 1 ? ")" : "";

    QString text = '=' + function + '(' + open;
    int written = 0;
    const auto append = [&](const QString &reference) {
        if (written % each > 0)
            text += '~';
        else if (written > 0)
            text += close + ';' + open;
        text += reference;
        ++written;
    };
    for (const SheetRange &range : sources) {
        const QString prefix = range.sheet == sheet ? QString() : Region::quotedSheetName(range.sheet->sheetName()) + '!';
        const int column = range.rect.left();
        if (isWritten(range)) {
            append(prefix + Cell::name(column, range.rect.top()) + ':' + Cell::name(column, range.rect.bottom()));
            continue;
        }
        for (int row = range.rect.top(); row <= range.rect.bottom(); ++row)
            append(prefix + Cell::name(column, row));
    }
    text += close;
    text += ')';
    return text;
}

ContentsCommand::Contents Consolidation::formulas(const QString &function, const Cell &firstCell) const
{
    const Target target(firstCell);
    // Most read the same, each at its own distance.
    Formula former;
    std::vector<SheetRange> read;
    ContentsCommand::Contents contents;
    contents.values = labels(target);
    Map *const map = target.sheet->map();
    visit(target, 0, int(m_rows.size()), [&](const Cell &cell, const std::vector<SheetRange> &sources) {
        map->mayGoOn(cell.row() - firstCell.row(), int(m_rows.size()));
        if (leavesOutBlanks() && std::all_of(sources.begin(), sources.end(), isBlank))
            return;
        const QPoint distance = former.isEmpty() ? QPoint() : cell.cellPosition() - former.cell().cellPosition();
        const auto isMoved = [&](const SheetRange &a, const SheetRange &b) { return a.sheet == b.sheet && a.rect.translated(distance) == b.rect; };
        if (former.isEmpty() || !std::equal(read.begin(), read.end(), sources.begin(), sources.end(), isMoved) || !former.isMovable()) {
            former = Formula(cell.sheet(), cell);
            former.setExpression(formulaText(function, cell.sheet(), sources));
            read = sources;
        }
        contents.formulas.insert(cell.column(), cell.row(), former.boundTo(cell));
    });
    return contents;
}

ValueStorage Consolidation::values(const Function *function, const Target &target, int first, int end) const
{
    ValueStorage values;
    QVector<Value> arguments;
    FuncExtra extra;
    extra.sheet = target.sheet;
    visit(target, first, end, [&](const Cell &cell, const std::vector<SheetRange> &sources) {
        arguments.resize(0);
        for (const SheetRange &range : sources) {
            for (int row = range.rect.top(); row <= range.rect.bottom(); ++row)
                arguments.append(range.sheet->cellStorage()->value(range.rect.left(), row));
        }
        if (leavesOutBlanks() && std::all_of(arguments.cbegin(), arguments.cend(), [](const Value &value) { return value.isEmpty(); }))
            return;
        // Texts in cells don't count, but would as arguments.
        while (extra.regions.size() < arguments.size()) {
            extra.regions.append(Region(cell.cellPosition(), cell.sheet()));
            extra.ranges.append(RangeInfo());
        }
        values.insert(cell.column(), cell.row(), function ? function->exec(arguments, cell.sheet()->map()->calc(), &extra) : Value::errorNAME());
    });
    return values;
}

/// All cores work on it.
ContentsCommand::Contents Consolidation::values(const QString &name, const Cell &firstCell) const
{
    const Target target(firstCell);
    const QSharedPointer<Function> function = FunctionRepository::self()->function(name);
    constexpr int each = 10000;
    const int rows = int(m_rows.size());
    std::vector<VyAhead<ValueStorage>> parts;
    for (int first = 0; first < rows; first += each)
        parts.emplace_back([=] { return values(function.data(), target, first, std::min(first + each, rows)); });
    ContentsCommand::Contents contents;
    contents.values = labels(target);
    for (VyAhead<ValueStorage> &part : parts) {
        contents.values.insert(part.take());
        target.sheet->map()->mayGoOn(contents.values.rows() - firstCell.row(), rows);
    }
    return contents;
}
