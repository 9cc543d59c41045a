// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleStorage.h"

#include "Global.h"
#include "Map.h"
#include "Region.h"
#include "RunMap.h"
#include "StyleManager.h"
#include "StyleSteps.h"

#include <QHash>
#include <QRegion>
#include <QSet>

#include <algorithm>
#include <functional>
#include <optional>
#include <vector>

namespace Orvanta::Abacon
{
namespace
{
/// A combination of sub-styles, by its place in the list of looks.
using Look = int;
// Stands for cells without attributes of their own. lookOf() returns it for an empty style, and
// content() and restore() treat it as the cleared state.
constexpr Look defaultLook = 0;

// Columns and rows count from 1, so right() is lastColumn and bottom() is lastRow, both inclusive.
constexpr QRect sheet(1, 1, lastColumn, lastRow);
}

// Each cell has a look number, found by its column's group and then by its row in that group's
// runs. Equal own styles share one number, so runs and groups can be compared as integers. Changes
// follow one pattern: split groups at the edges, set rows, then call joinEqualGroups() and
// changed().
class StyleStorage::Private
{
public:
    /// Columns with the same looks in all rows, up to the next group.
    struct ColumnGroup {
        // The end is not stored; lastColumnOf() takes it from where the next group begins, so the
        // groups must stay in ascending order.
        int first;
        RunMap<Look> rows;
    };

    explicit Private(const Map *m)
        : map(m) { }

    // Looks
    const StyleManager &manager() const { return *map->styleManager(); }
    // The reference points into `looks`, so it is good only until lookOf() adds another entry.
    const Style &style(Look look) const;
    Style compose(const Style &own) const;
    Style ownPartOf(const Style &wholeLook) const;
    Look lookOf(const Style &own);
    Style laidOver(const Style &own, const SharedSubStyle &subStyle) const;
    Look laidOver(Look look, const Style &style);

    // Columns
    std::size_t groupAt(int column) const;
    // A split shifts the index of the groups behind it by one and invalidates references into
    // `columns`.
    std::size_t groupFrom(int column);
    int lastColumnOf(std::size_t group) const { return group + 1 < columns.size() ? columns[group + 1].first - 1 : lastColumn; }
    void joinEqualGroups();

    // Cells
    void forEachPiece(const QRect &rect, const std::function<void(const QRect &, Look)> &use) const;
    UndoData content(const QRect &rect) const;
    struct Piece {
        QRect cells;
        Look look;
    };
    void write(const std::vector<Piece> &pieces);
    void moveInRows(const QRect &rect, int offset);

    // What whole columns and rows say
    Look columnLook(const ColumnGroup &group) const { return group.rows.value(lastRow); }
    Look rowLook(int row) const;
    bool isStyled(const ColumnGroup &group, int row, Look ofRow) const;
    int lastStyledRow(const ColumnGroup &group) const;

    // Must follow each change to the rows or columns, or usedArea() goes on returning the old
    // rectangle.
    void changed() { usedArea.reset(); }

    // Not owned. Composed styles depend on its style manager, so setMap() drops them when it
    // changes.
    const Map *map;

    // `own` is what identifies a look; `composed` is derived from it and the style manager, and
    // can be made anew at will.
    struct KnownLook {
        Style own; ///< at most a parent, then what lies over it
        Style composed;
        bool isComposed = false;
    };
    // Indexed by look number. Entries are only ever added, so numbers held in undo data keep their
    // meaning. It is mutable because style() fills in composed styles on demand.
    mutable std::vector<KnownLook> looks{KnownLook()};
    // Finds the number for an own style. The default look is not in here, as lookOf() answers for
    // empty styles beforehand.
    QHash<Style, Look> lookNumbers;

    // Never left empty, and the first group begins at column 1; groupAt() depends on both.
    std::vector<ColumnGroup> columns{{1, RunMap<Look>(lastRow, defaultLook)}};
    // Without a value until usedArea() is asked, and again after changed().
    mutable std::optional<QRect> usedArea;
};

const Style &StyleStorage::Private::style(Look look) const
{
    // Composing waits until a look is first asked for, and is done once per look until
    // invalidateCache().
    KnownLook &known = looks[std::size_t(look)];
    if (!known.isComposed) {
        known.composed = compose(known.own);
        known.isComposed = true;
    }
    return known.composed;
}

Style StyleStorage::Private::compose(const Style &own) const
{
    // The parent's attributes come first, so that the look's own ones win in the merge.
    Style result = manager().inheritedStyle(own.parentName());
    result.merge(own);
    // A look with something of its own no longer counts as the default style, even if the
    // inherited style carries that key.
    if (!own.isEmpty())
        result.clearAttribute(Style::DefaultStyleKey);
    // Marked so that laidOver() takes such a style as a replacement and does not read its decimals
    // and indentation as steps.
    result.setWholeLook();
    return result;
}

/// The reverse of compose().
Style StyleStorage::Private::ownPartOf(const Style &wholeLook) const
{
    // The parent's name has to be put back by hand. An empty name and "Default" both mean no
    // parent, so that such cells share one look rather than having two that differ in name only.
    const QString parentName = wholeLook.parentName();
    Style own = wholeLook.changesTo(manager().inheritedStyle(parentName));
    if (!parentName.isEmpty() && parentName != "Default")
        own.setParentName(parentName);
    return own;
}

// Gives equal styles the same number, adding an entry if there is none yet. The vector may move as
// it grows, so references from style() must not be held across this call.
Look StyleStorage::Private::lookOf(const Style &own)
{
    if (own.isEmpty())
        return defaultLook;
    const auto known = lookNumbers.constFind(own);
    if (known != lookNumbers.constEnd())
        return *known;
    const Look look = Look(looks.size());
    looks.push_back({own, Style(), false});
    lookNumbers.insert(own, look);
    return look;
}

// Works on the own part only: attributes that come from the parent are looked up but not copied
// into the result.
Style StyleStorage::Private::laidOver(const Style &own, const SharedSubStyle &subStyle) const
{
    Style result = own;
    switch (subStyle->type()) {
    case Style::DefaultStyleKey:
        // Takes away everything, the parent included, which leads back to the default look.
        result.clear();
        break;
    case Style::NamedStyleKey: {
        const QString name = subStyle.value<QString>();
        // A named style replaces the former parent and also the attributes that lay over it. With
        // "Default" or no name, nothing is left.
        result.clear();
        if (!name.isEmpty() && name != "Default")
            result.insertSubStyle(subStyle);
        break;
    }
    // The step starts from the decimals the cell shows, inherited or not. With 2 inherited, a step
    // of 1 stores 3; a step of -1 after that gives 2 again, so the attribute is dropped and the
    // cell follows its parent once more. A step of 0 gives -1, which is stored if the parent has
    // decimals, so as to override them.
    case Style::Precision: {
        const int inherited = manager().inheritedStyle(own.parentName()).precision();
        const int precision = PrecisionStep::apply(compose(own).precision(), subStyle.value<int>());
        if (precision == inherited)
            result.clearAttribute(Style::Precision);
        else
            result.setPrecision(precision);
        break;
    }
    // Like the decimals, but the lower limit is 0 and there is no upper one: from 10, a step of
    // -20 gives 0. What equals the parent's value is not kept as an own attribute.
    case Style::Indentation: {
        const double inherited = manager().inheritedStyle(own.parentName()).indentation();
        result.setIndentation(IndentationStep::apply(compose(own).indentation(), subStyle.value<double>()));
        if (result.indentation() == inherited)
            result.clearAttribute(Style::Indentation);
        break;
    }
    default:
        result.insertSubStyle(subStyle);
    }
    return result;
}

Look StyleStorage::Private::laidOver(Look look, const Style &style)
{
    // A whole look replaces what the cell had, so the former look plays no part.
    if (style.isWholeLook())
        return lookOf(ownPartOf(style));

    // A copy, as the known look may still be in use by other cells and must not change.
    Style own = looks[std::size_t(look)].own;
    const QList<SharedSubStyle> subStyles = style.subStyles();
    for (const SharedSubStyle &subStyle : subStyles) {
        if (subStyle->type() >= Style::FormatTypeKey && subStyle->type() <= Style::CustomFormat) // first, as in Style::merge()
            own = laidOver(own, subStyle);
    }
    // Each attribute is laid over the result of those before it, so a named style in the list
    // clears what earlier ones have set.
    for (const SharedSubStyle &subStyle : subStyles)
        own = laidOver(own, subStyle);
    return lookOf(own);
}

// Finds the first group that begins behind the column and steps back by one. With groups at 1, 5
// and 9, column 7 finds the one at 9 and returns index 1. The column must be at least 1, or the
// subtraction wraps around.
std::size_t StyleStorage::Private::groupAt(int column) const
{
    const auto next = std::upper_bound(columns.begin(), columns.end(), column, [](int c, const ColumnGroup &group) { return c < group.first; });
    return std::size_t(next - columns.begin()) - 1;
}

/// The group that begins with this column; it is split off if need be.
std::size_t StyleStorage::Private::groupFrom(int column)
{
    // One past the last group, so that groupFrom(right + 1) can serve as the end of a loop even at
    // the sheet's edge.
    if (column > lastColumn)
        return columns.size();
    const std::size_t group = groupAt(column);
    if (columns[group].first == column)
        return group;
    // The new group starts with the same rows, so a split alone changes no cell's look.
    columns.insert(columns.begin() + int(group) + 1, {column, columns[group].rows});
    return group + 1;
}

void StyleStorage::Private::joinEqualGroups()
{
    // Of equal neighbours the leftmost stays, and its span grows by itself. Of groups at 1, 4 and
    // 7 where the first two are equal, 1 and 7 remain, and the first reaches to column 6.
    columns.erase(std::unique(columns.begin(), columns.end(), [](const ColumnGroup &a, const ColumnGroup &b) { return a.rows == b.rows; }), columns.end());
}

// Hands out pieces that cover the rectangle without overlap, group by group from the left and from
// top to bottom in each. `use` may add looks but must not split or join groups, as the loop walks
// through them by index. The rectangle has to lie within the sheet.
void StyleStorage::Private::forEachPiece(const QRect &rect, const std::function<void(const QRect &, Look)> &use) const
{
    for (std::size_t group = groupAt(rect.left()); group < columns.size() && columns[group].first <= rect.right(); ++group) {
        const int left = std::max(rect.left(), columns[group].first);
        const int right = std::min(rect.right(), lastColumnOf(group));
        for (int row = rect.top(); row <= rect.bottom();) {
            const auto run = columns[group].rows.run(row);
            const int bottom = std::min(run.last, rect.bottom());
            use(QRect(QPoint(left, row), QPoint(right, bottom)), run.value);
            row = bottom + 1;
        }
    }
}

StyleStorage::UndoData StyleStorage::Private::content(const QRect &rect) const
{
    // The whole rectangle comes first as default, so only pieces with another look need to be
    // listed after it.
    UndoData result{{rect, defaultLook}};
    forEachPiece(rect, [&](const QRect &piece, Look look) {
        if (look != defaultLook)
            result.append({piece, look});
    });
    return result;
}

/// The later piece lies on top. Where none overlap, a column is made anew only once, however many there are.
void StyleStorage::Private::write(const std::vector<Piece> &pieces)
{
    // All splits come before `runs` is sized, since a later one would shift the indexes. After
    // them, each group lies either wholly within a piece or wholly outside it.
    for (const Piece &piece : pieces) {
        groupFrom(piece.cells.left());
        groupFrom(piece.cells.right() + 1);
    }
    using Run = RunMap<Look>::Run;
    std::vector<std::vector<Run>> runs(columns.size());
    for (const Piece &piece : pieces) {
        for (std::size_t group = groupAt(piece.cells.left()); group < columns.size() && columns[group].first <= piece.cells.right(); ++group)
            runs[group].push_back({piece.cells.top(), std::min(piece.cells.bottom(), lastRow), piece.look});
    }
    const auto isAbove = [](const Run &a, const Run &b) { return a.first < b.first; };
    // Expects sorted runs, where comparing neighbours is enough: 1 to 5 and 6 to 8 are apart, 1 to
    // 5 and 5 to 8 are not.
    const auto isApart = [](const std::vector<Run> &runs) {
        return std::adjacent_find(runs.begin(), runs.end(), [](const Run &a, const Run &b) { return b.first <= a.last; }) == runs.end();
    };
    for (std::size_t group = 0; group < columns.size(); ++group) {
        // Sorted as a copy, because the given order is still needed below if runs overlap.
        std::vector<Run> ordered = runs[group];
        if (!std::is_sorted(ordered.begin(), ordered.end(), isAbove))
            std::sort(ordered.begin(), ordered.end(), isAbove);
        // Only runs that are apart can be set in one go, as sorting loses which of them lies on
        // top.
        if (ordered.size() > 1 && isApart(ordered)) {
            columns[group].rows.set(ordered);
            continue;
        }
        // In the given order, so that a later run overwrites an earlier one.
        for (const Run &run : runs[group])
            columns[group].rows.set(run.first, run.last, run.value);
    }
    joinEqualGroups();
    changed();
}

/// Within the rectangle's rows, all columns from its left edge on take the looks of those `offset` to their right.
void StyleStorage::Private::moveInRows(const QRect &rect, int offset)
{
    // Looks are read from this copy, since the splits and writes below change `columns` before
    // everything has been read.
    const std::vector<ColumnGroup> former = columns;
    const auto formerRows = [&](int column) -> const RunMap<Look> & {
        const auto next = std::upper_bound(former.begin(), former.end(), column, [](int c, const ColumnGroup &group) { return c < group.first; });
        return std::prev(next)->rows;
    };

    groupFrom(rect.left());
    // When inserting, the new columns need an edge behind them too, because they take their looks
    // from another place than the moved ones.
    if (offset < 0)
        groupFrom(rect.right() + 1);
    // Former edges move along. With an offset of 2, a group that began at 10 needs an edge at 8;
    // with -2, at 12. Beyond the last column, groupFrom() splits nothing.
    for (const ColumnGroup &group : former) {
        if (group.first - offset > rect.left())
            groupFrom(group.first - offset);
    }

    constexpr int lastOfOthers = 16384; // where whole rows end in files of other programs; new first columns look like these
    // New columns look like the one to their left. Inserting two at 3 gives 3 and 4 the looks of
    // 2, while 5 takes those of 3.
    const int before = rect.left() > 1 ? rect.left() - 1 : lastOfOthers;
    for (std::size_t group = groupAt(rect.left()); group < columns.size(); ++group) {
        // The splits above make one column speak for its whole group.
        const int column = columns[group].first;
        const bool isNew = offset < 0 && column <= rect.right();
        // At the right edge, where nothing is left to move in, the last column's looks are
        // repeated.
        const RunMap<Look> &source = formerRows(isNew ? before : std::min(column + offset, lastColumn));
        for (int row = rect.top(); row <= rect.bottom();) {
            const auto run = source.run(row);
            const int bottom = std::min(run.last, rect.bottom());
            columns[group].rows.set(row, bottom, run.value);
            row = bottom + 1;
        }
    }
    joinEqualGroups();
    changed();
}

/// The look that a whole row has besides those of the columns, or the default one.
Look StyleStorage::Private::rowLook(int row) const
{
    // The last column stands for the row: what it shows there, if different from its look in the
    // last row, is taken as the row's own.
    const ColumnGroup &last = columns.back();
    const Look look = last.rows.value(row);
    return look == columnLook(last) ? defaultLook : look;
}

bool StyleStorage::Private::isStyled(const ColumnGroup &group, int row, Look ofRow) const
{
    // A cell counts as styled if it differs from its row's look or, where the row has none, from
    // its column's.
    return group.rows.value(row) != (ofRow == defaultLook ? columnLook(group) : ofRow);
}

int StyleStorage::Private::lastStyledRow(const ColumnGroup &group) const
{
    // Both the cell's look and the row's stay the same until either this group's or the last
    // group's run ends, so whole runs are skipped. If this group has runs 1 to 10 and 11 to the
    // last row, and the last group only one, the first step leads to row 10. The result is 0 if no
    // row is styled.
    int row = lastRow;
    while (row > 0 && !isStyled(group, row, rowLook(row)))
        row = std::max(group.rows.run(row).first, columns.back().rows.run(row).first) - 1;
    return row;
}

StyleStorage::StyleStorage(const Map *map)
    : d(new Private(map))
{
}

// Copies the look list along with the columns, so look numbers mean the same in both storages at
// first. The map is shared, not copied.
StyleStorage::StyleStorage(const StyleStorage &other)
    : d(new Private(*other.d))
{
}

StyleStorage::~StyleStorage() = default;

Style StyleStorage::contains(const QPoint &cell) const
{
    return d->style(look(cell.x(), cell.y()));
}

int StyleStorage::look(int column, int row) const
{
    return d->columns[d->groupAt(column)].rows.value(row);
}

Style StyleStorage::contains(const QRect &rect) const
{
    // A set, so that each look is compared once however many pieces have it.
    QSet<Look> looks;
    d->forEachPiece(rect, [&](const QRect &, Look look) { looks.insert(look); });

    // Starts as the first look's style and loses each attribute in which another look differs.
    // What remains is common to the whole rectangle.
    std::optional<Style> common;
    for (Look look : qAsConst(looks)) {
        const Style &style = d->style(look);
        if (!common)
            common = style;
        const QSet<Style::Key> different = common->difference(style);
        for (Style::Key key : different)
            common->clearAttribute(key);
    }
    return common.value_or(Style());
}

// Asks `isSuch` once per look, not per piece. Adjoining pieces in the result are not joined.
QVector<QRect> StyleStorage::cellsLike(const QRect &rect, const std::function<bool(const Style &)> &isSuch) const
{
    QVector<QRect> result;
    QHash<Look, bool> known;
    d->forEachPiece(rect, [&](const QRect &piece, Look look) {
        auto found = known.find(look);
        if (found == known.end())
            found = known.insert(look, isSuch(d->style(look)));
        if (*found)
            result.append(piece);
    });
    return result;
}

QRect StyleStorage::usedArea() const
{
    if (!d->usedArea) {
        // If nothing is styled, both stay 0 and the rectangle from (1, 1) to (0, 0) is empty.
        int right = 0;
        int bottom = 0;
        for (std::size_t group = 0; group < d->columns.size(); ++group) {
            const int row = d->lastStyledRow(d->columns[group]);
            // Groups run from left to right, so the last one with a styled row decides.
            if (row > 0)
                right = d->lastColumnOf(group);
            bottom = std::max(bottom, row);
        }
        d->usedArea = QRect(QPoint(1, 1), QPoint(right, bottom));
    }
    return *d->usedArea;
}

int StyleStorage::firstColumnIndexInRow(int row) const
{
    // Column 0 lies before the sheet, so the search begins at column 1.
    return nextColumnIndexInRow(0, row);
}

int StyleStorage::nextColumnIndexInRow(int column, int row) const
{
    // Columns count from 1, which leaves 0 free to mean that there is no further one.
    if (column >= lastColumn)
        return 0;
    // Depends on the row alone, so it is worked out once for all groups.
    const Look ofRow = d->rowLook(row);
    for (std::size_t group = d->groupAt(column + 1); group < d->columns.size(); ++group) {
        if (d->isStyled(d->columns[group], row, ofRow))
            return std::max(column + 1, d->columns[group].first);
    }
    return 0;
}

int StyleStorage::lastColumnLike(int column) const
{
    // Up to there, the columns have the same looks in all rows.
    return d->lastColumnOf(d->groupAt(column));
}

int StyleStorage::nextColumnStyleIndex(int column) const
{
    if (column >= lastColumn)
        return 0;
    for (std::size_t group = d->groupAt(column + 1); group < d->columns.size(); ++group) {
        if (d->columnLook(d->columns[group]) != defaultLook)
            return std::max(column + 1, d->columns[group].first);
    }
    return 0;
}

int StyleStorage::nextRowStyleIndex(int row) const
{
    // A row's look is read from the last group alone, so the search can jump from one of its runs
    // to the next.
    for (int next = row + 1; next <= lastRow; next = d->columns.back().rows.run(next).last + 1) {
        if (d->rowLook(next) != defaultLook)
            return next;
    }
    return 0;
}

int StyleStorage::nextRowEdge(int row) const
{
    // The nearest row below at which some group's look changes, or lastRow + 1. Rows from `row` up
    // to just before it are alike in every column.
    int edge = lastRow + 1;
    for (const auto &group : d->columns)
        edge = std::min(edge, group.rows.run(row).last + 1);
    return edge;
}

void StyleStorage::insert(const QRect &rect, const SharedSubStyle &subStyle)
{
    Style style;
    style.insertSubStyle(subStyle);
    insert(Region(rect), style);
}

void StyleStorage::insert(const Region &region, const Style &style)
{
    // Nothing to lay over the cells, so no groups are split and the used area stays known.
    if (style.isEmpty())
        return;
    // Cells with the same look before have the same one afterwards, so each is worked out once.
    QHash<Look, Look> known;
    const auto newLook = [&](Look look) {
        auto result = known.constFind(look);
        if (result == known.constEnd())
            result = known.insert(look, d->laidOver(look, style));
        return *result;
    };
    // Collected before anything is written. Thus where rectangles of the region overlap, a step
    // such as one decimal more is still applied only once.
    std::vector<Private::Piece> pieces;
    for (const QRect &rect : region.rects())
        d->forEachPiece(rect, [&](const QRect &piece, Look look) { pieces.push_back({piece, newLook(look)}); });
    d->write(pieces);
}

void StyleStorage::insert(const QRect &rect, const QVector<Style> &styles, const std::function<int(int column, int row)> &which)
{
    // Keyed by former look and style index, so a repeated combination costs one lookup per cell.
    QHash<QPair<Look, int>, Look> known;
    for (int column = rect.left(); column <= rect.right(); ++column) {
        // The column behind is split off first; doing so after taking `rows` could move the vector
        // and leave the reference dangling.
        d->groupFrom(column + 1);
        RunMap<Look> &rows = d->columns[d->groupFrom(column)].rows;
        std::vector<Look> looks;
        looks.reserve(std::size_t(rect.height()));
        for (int row = rect.top(); row <= rect.bottom();) {
            const auto run = rows.run(row);
            for (; row <= std::min(run.last, rect.bottom()); ++row) {
                const int style = which(column, row);
                auto look = known.constFind({run.value, style});
                // A negative index from `which` leaves the cell as it is.
                if (look == known.constEnd())
                    look = known.insert({run.value, style}, style < 0 ? run.value : d->laidOver(run.value, styles.at(style)));
                looks.push_back(*look);
            }
        }
        rows.set(rect.top(), looks);
    }
    // Only after the loop, as each of its turns leaves a column in a group of its own.
    d->joinEqualGroups();
    d->changed();
}

void StyleStorage::load(const QList<QPair<QRegion, Style>> &styles)
{
    // The columns at which anything begins or has just ended
    std::vector<bool> isEdge(lastColumn + 2);
    // Column 1 is an edge even if no style begins there, so that there is at least one group and
    // the first begins at 1. The vector has room for lastColumn + 1, where a region at the right
    // edge ends.
    isEdge[1] = true;
    for (const auto &[region, style] : styles) {
        for (const QRect &part : region) {
            const QRect rect = part & sheet;
            if (!rect.isEmpty())
                isEdge[std::size_t(rect.left())] = isEdge[std::size_t(rect.right() + 1)] = true;
        }
    }
    std::vector<int> edges;
    for (int column = 1; column <= lastColumn; ++column) {
        if (isEdge[std::size_t(column)])
            edges.push_back(column);
    }

    // For each group of columns, the rows at which a style begins to lie there or no longer does
    struct Event {
        int row;
        int style;
        bool begins;
    };
    // One list for each edge; between two edges, no style begins or ends sideways.
    std::vector<std::vector<Event>> events(edges.size());
    for (int i = 0; i < styles.size(); ++i) {
        if (styles[i].second.isEmpty())
            continue;
        for (const QRect &part : styles[i].first) {
            const QRect rect = part & sheet;
            // A part outside the sheet gives a null rectangle with right() at -1, so the loop ends
            // before its first turn.
            for (auto edge = std::lower_bound(edges.begin(), edges.end(), rect.left()); edge != edges.end() && *edge <= rect.right(); ++edge) {
                auto &column = events[std::size_t(edge - edges.begin())];
                column.push_back({rect.top(), i, true});
                // An end is noted at the first row without the style: rows 2 to 5 begin at 2 and
                // end at 6.
                column.push_back({rect.bottom() + 1, i, false});
            }
        }
    }

    QHash<QPair<Look, int>, Look> known;
    // Lays the styles over the default look in list order, so a later one lies on top.
    // Intermediate results are kept too, and stacks that begin alike share them.
    const auto lookOf = [&](const std::vector<int> &layers) {
        Look look = defaultLook;
        for (int layer : layers) {
            auto result = known.constFind({look, layer});
            if (result == known.constEnd())
                result = known.insert({look, layer}, d->laidOver(look, styles[layer].second));
            look = *result;
        }
        return look;
    };

    // The known looks stay, so the numbers in earlier undo data remain valid.
    d->columns.clear();
    for (std::size_t group = 0; group < edges.size(); ++group) {
        std::vector<Event> &column = events[group];
        std::sort(column.begin(), column.end(), [](const Event &a, const Event &b) { return a.row < b.row; });

        RunMap<Look> rows(lastRow, defaultLook);
        // May hold a style twice for a moment, when one part of its region ends in the row where
        // another begins; each end takes out just one.
        std::vector<int> layers; // in ascending order
        for (auto event = column.cbegin(); event != column.cend();) {
            const int row = event->row;
            // All events of a row are taken together, so the look is worked out once, and their
            // order within the row does not matter.
            for (; event != column.cend() && event->row == row; ++event) {
                const auto place = std::lower_bound(layers.begin(), layers.end(), event->style);
                if (event->begins)
                    layers.insert(place, event->style);
                else
                    layers.erase(place);
            }
            // Set down to the last row; the next event overwrites what lies below it.
            rows.set(row, lastRow, lookOf(layers));
        }
        d->columns.push_back({edges[group], std::move(rows)});
        column = {};
    }
    d->joinEqualGroups();
    d->changed();
}

// Has to be called before the change. The result holds look numbers, which mean something only
// together with this storage's list of looks.
StyleStorage::UndoData StyleStorage::undoData(const Region &region) const
{
    UndoData result;
    for (const QRect &rect : region.rects())
        result += d->content(rect);
    return result;
}

void StyleStorage::restore(const UndoData &former)
{
    // The default pieces are backgrounds that others lie on. Written in a turn of their own
    // beforehand, they do not overlap the rest, so write() can set many runs at once.
    std::vector<Private::Piece> cleared, pieces;
    for (const auto &[cells, look] : former)
        (look == defaultLook ? cleared : pieces).push_back({cells, look});
    d->write(cleared);
    d->write(pieces);
}

QVector<QPair<QRect, Style>> StyleStorage::looks(const QRect &rect) const
{
    QVector<QPair<QRect, Style>> looks;
    // Gives the own styles and not the numbers, which would mean nothing in another storage.
    d->forEachPiece(rect, [&](const QRect &piece, Look look) { looks.append({piece, d->looks[std::size_t(look)].own}); });
    return looks;
}

void StyleStorage::replace(const QRect &rect, const QVector<QPair<QRect, Style>> &looks)
{
    QHash<Style, Look> known;
    std::vector<Private::Piece> pieces;
    pieces.reserve(std::size_t(looks.size()));
    for (const auto &[piece, style] : looks) {
        auto look = known.constFind(style);
        if (look == known.constEnd()) {
            // As a whole look, its decimals and indentation are taken as they are and not as
            // steps.
            Style whole = style;
            whole.setWholeLook();
            look = known.insert(style, d->laidOver(defaultLook, whole));
        }
        pieces.push_back({piece, *look});
    }
    // Cells of the rectangle that no piece covers end up with the default look.
    d->write({{rect, defaultLook}});
    d->write(pieces);
}

StyleStorage::UndoData StyleStorage::insertRows(int position, int number)
{
    return insertShiftDown(QRect(1, position, lastColumn, number));
}

StyleStorage::UndoData StyleStorage::removeRows(int position, int number)
{
    return removeShiftUp(QRect(1, position, lastColumn, number));
}

StyleStorage::UndoData StyleStorage::insertColumns(int position, int number)
{
    return insertShiftRight(QRect(position, 1, number, lastRow));
}

StyleStorage::UndoData StyleStorage::removeColumns(int position, int number)
{
    return removeShiftLeft(QRect(position, 1, number, lastRow));
}

StyleStorage::UndoData StyleStorage::insertShiftDown(const QRect &rect)
{
    const QRect area = rect & sheet;
    // Only the part within the sheet counts; with none, nothing changes and there is nothing to
    // undo.
    return area.isEmpty() ? UndoData() : insertRows({{area.top(), area.bottom()}}, {area.left(), area.right()});
}

StyleStorage::UndoData StyleStorage::removeShiftUp(const QRect &rect)
{
    const QRect area = rect & sheet;
    return area.isEmpty() ? UndoData() : removeRows({{area.top(), area.bottom()}}, {area.left(), area.right()});
}

StyleStorage::UndoData StyleStorage::insertRows(const QVector<LineRun> &inserted, const LineRun &columns)
{
    const ClosedGaps gaps(inserted);
    // Saves the rows that are about to be pushed off the end: for three new rows, the last three
    // of the sheet.
    const UndoData undo = d->content(QRect(QPoint(columns.first, lastRow - gaps.count() + 1), QPoint(columns.last, lastRow)));
    // The left edge is split first. The second split lies behind it, so `begin` stays right.
    const std::size_t begin = d->groupFrom(columns.first);
    const std::size_t end = d->groupFrom(columns.last + 1);
    for (std::size_t group = begin; group < end; ++group) {
        RunMap<Look> &rows = d->columns[group].rows;
        rows.insert(gaps, rows.value(1));
    }
    d->joinEqualGroups();
    d->changed();
    return undo;
}

StyleStorage::UndoData StyleStorage::removeRows(const QVector<LineRun> &removed, const LineRun &columns)
{
    UndoData undo;
    for (auto run = removed.crbegin(); run != removed.crend(); ++run)
        undo += d->content(QRect(QPoint(columns.first, run->first), QPoint(columns.last, run->last)));
    const ClosedGaps gaps(removed);
    const std::size_t begin = d->groupFrom(columns.first);
    const std::size_t end = d->groupFrom(columns.last + 1);
    for (std::size_t group = begin; group < end; ++group) {
        RunMap<Look> &rows = d->columns[group].rows;
        // Read before the removal. Filling the freed rows at the bottom with it keeps the look of
        // the last row, which is what columnLook() takes for the whole column.
        const Look atEnd = rows.value(lastRow);
        rows.remove(gaps);
        rows.set(lastRow - gaps.count() + 1, lastRow, atEnd);
    }
    d->joinEqualGroups();
    d->changed();
    return undo;
}

StyleStorage::UndoData StyleStorage::insertShiftRight(const QRect &rect)
{
    const QRect area = rect & sheet;
    if (area.isEmpty())
        return UndoData();
    // These cells fall off the right edge: with a width of 2, the last two columns. They are saved
    // before the move overwrites them.
    const UndoData undo = d->content(QRect(lastColumn - area.width() + 1, area.top(), area.width(), area.height()));
    d->moveInRows(area, -area.width());
    return undo;
}

StyleStorage::UndoData StyleStorage::removeShiftLeft(const QRect &rect)
{
    const QRect area = rect & sheet;
    if (area.isEmpty())
        return UndoData();
    const UndoData undo = d->content(area);
    // A positive offset draws the looks in from the right, over the removed cells.
    d->moveInRows(area, area.width());
    return undo;
}

Style StyleStorage::columnStyle(int column) const
{
    // The last row stands for the whole column, as in columnLook().
    return contains(QPoint(column, lastRow));
}

Style StyleStorage::rowStyle(int row) const
{
    return d->style(d->rowLook(row));
}

void StyleStorage::replaceNamedStyle(const QString &name, const QString &other)
{
    // Gathered first and written at the end, because writing splits and joins the groups that are
    // being walked through.
    UndoData renamed;
    d->forEachPiece(sheet, [&](const QRect &cells, Look look) {
        Style own = d->looks[std::size_t(look)].own;
        if (own.parentName() != name)
            return;
        // "Default" is kept as having no parent, as in ownPartOf(), so that equal cells get equal
        // looks.
        if (other == "Default")
            own.clearAttribute(Style::NamedStyleKey);
        else
            own.setParentName(other);
        renamed.append({cells, d->lookOf(own)});
    });
    restore(renamed);
}

void StyleStorage::setMap(const Map *map)
{
    // The own parts of the looks are kept; only what was composed with the former map's styles is
    // dropped.
    d->map = map;
    invalidateCache();
}

void StyleStorage::invalidateCache()
{
    // Needed whenever named styles change, as composed looks contain attributes inherited from
    // them. Look numbers stay the same, so the columns and the used area are not affected.
    for (Private::KnownLook &look : d->looks)
        look.isComposed = false;
}
}
