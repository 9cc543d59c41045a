// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Region.h"

#include "Cell.h"
#include "PointStorage.h"

#include <QHash>
#include <QLoggingCategory>
#include <QRegion>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
Q_LOGGING_CATEGORY(regions, "orvanta.abacon.regions", QtWarningMsg)

bool isNullShaped(const QRect &rect)
{
    return rect.right() == rect.left() - 1 && rect.bottom() == rect.top() - 1;
}

bool isOneCell(const QRect &rect)
{
    return rect.left() == rect.right() && rect.top() == rect.bottom();
}

/// Joins rectangles that stand side by side or cover each other, seen along one direction.
void joinNeighbours(QVector<QRect> &rects, Qt::Orientation direction)
{
    const auto breadth = [=](const QRect &r) { return direction == Qt::Vertical ? qMakePair(r.left(), r.right()) : qMakePair(r.top(), r.bottom()); };
    const auto first = [=](const QRect &r) { return direction == Qt::Vertical ? r.top() : r.left(); };
    const auto last = [=](const QRect &r) { return direction == Qt::Vertical ? r.bottom() : r.right(); };

    const auto isBefore = [&](const QRect &a, const QRect &b) { return breadth(a) != breadth(b) ? breadth(a) < breadth(b) : first(a) < first(b); };
    if (!std::is_sorted(rects.begin(), rects.end(), isBefore))
        std::stable_sort(rects.begin(), rects.end(), isBefore); // quicker than others where they lie in a few ordered columns
    int kept = 0;
    for (int i = 1; i < rects.count(); ++i) {
        const QRect &rect = rects.at(i);
        QRect &previous = rects[kept];
        if (breadth(previous) == breadth(rect) && first(rect) <= last(previous) + 1)
            previous = previous.united(rect);
        else
            rects[++kept] = rect;
    }
    rects.resize(std::min(kept + 1, rects.count()));
}
}

Region::Region() = default;

Region::Region(const QPoint &position, Sheet *sheet)
{
    if (position.isNull())
        qCDebug(regions) << "Region::Region(const QPoint&): QPoint is empty!";
    else
        add(position, sheet);
}

Region::Region(const QRect &rect, Sheet *sheet)
{
    if (isNullShaped(rect))
        qCDebug(regions) << "Region::Region(const QRect&): QRect is empty!";
    else
        add(rect, sheet);
}

Region::Region(int x, int y, Sheet *sheet)
{
    if (isValid(QPoint(x, y)))
        add(QPoint(x, y), sheet);
    else
        qCDebug(regions) << "Region::Region(" << x << ", " << y << "): Coordinates are invalid!";
}

Region::Region(int x, int y, int width, int height, Sheet *sheet)
{
    const QRect rect(x, y, width, height);
    if (isValid(rect))
        add(rect, sheet);
    else
        qCDebug(regions) << "Region::Region(" << x << ", " << y << ", " << width << ", " << height << "): Dimensions are invalid!";
}

Region::Region(const Region &other) = default;

Region::Region(Region &&other) noexcept
    : m_map(other.m_map)
{
    m_cells.swap(other.m_cells);
}

Region::~Region() = default;

Region &Region::operator=(const Region &other) = default;

Region &Region::operator=(Region &&other) noexcept
{
    std::swap(m_map, other.m_map);
    m_cells.swap(other.m_cells);
    return *this;
}

void Region::append(const Region &other)
{
    m_cells += other.m_cells;
}

void Region::append(const Abacon::Cell &cell)
{
    insert(m_cells.count(), cell.cellPosition(), cell.sheet());
}

Region Region::united(const QVector<Region> &regions)
{
    QVector<Sheet *> sheets;
    QHash<Sheet *, QVector<QRect>> rects;
    for (const Region &region : regions) {
        for (const Element &element : region) {
            QVector<QRect> &onSheet = rects[element.sheet()];
            if (onSheet.isEmpty())
                sheets.append(element.sheet());
            onSheet.append(normalized(element.rect()));
        }
    }

    Region result;
    if (!regions.isEmpty())
        result.setMap(regions.first().map());
    for (Sheet *sheet : qAsConst(sheets))
        result.append(united(rects.take(sheet), sheet));
    return result;
}

Region Region::united(QVector<QRect> rects, Sheet *sheet)
{
    joinNeighbours(rects, Qt::Vertical);
    joinNeighbours(rects, Qt::Horizontal);
    Region result;
    result.m_cells.reserve(rects.count());
    for (const QRect &rect : qAsConst(rects))
        result.insert(result.m_cells.count(), rect, sheet, true);
    return result;
}

bool Region::isValid(const QPoint &position)
{
    return position.x() >= 1 && position.x() <= lastColumn && position.y() >= 1 && position.y() <= lastRow;
}

bool Region::isValid(const QRect &rect)
{
    return isValid(rect.topLeft()) && isValid(rect.bottomRight()) && rect.width() != 0 && rect.height() != 0;
}

QRect Region::normalized(const QRect &rect)
{
    const auto [left, right] = std::minmax({rect.left(), rect.right()});
    const auto [top, bottom] = std::minmax({rect.top(), rect.bottom()});
    QRect result(QPoint(left, top), QPoint(right, bottom));
    if (rect.right() > lastColumn)
        result.setRight(lastColumn);
    if (rect.bottom() > lastRow)
        result.setBottom(lastRow);
    return result;
}

const Map *Region::map() const
{
    return m_map;
}

void Region::setMap(const Map *map)
{
    m_map = map;
}

Region::ConstIterator Region::constBegin() const
{
    return m_cells.constBegin();
}

Region::ConstIterator Region::constEnd() const
{
    return m_cells.constEnd();
}

// Questions

bool Region::isEmpty() const
{
    return m_cells.isEmpty();
}

bool Region::isValid() const
{
    return !isEmpty() && std::all_of(begin(), end(), [](const Element &element) { return element.isValid(); });
}

bool Region::isSingular() const
{
    return m_cells.count() == 1 && m_cells.first().type() == Element::Cell;
}

bool Region::isContiguous() const
{
    return m_cells.count() == 1 && isValid();
}

bool Region::isColumnSelected(unsigned column) const
{
    return std::any_of(begin(), end(), [=](const Element &element) {
        const QRect rect = element.rect();
        return rect.top() == 1 && rect.bottom() == lastRow && (column == 0 || (rect.left() <= int(column) && rect.right() >= int(column)));
    });
}

bool Region::isRowSelected(unsigned row) const
{
    return std::any_of(begin(), end(), [=](const Element &element) {
        const QRect rect = element.rect();
        return rect.left() == 1 && rect.right() == lastColumn && (row == 0 || (rect.top() <= int(row) && rect.bottom() >= int(row)));
    });
}

bool Region::isColumnOrRowSelected() const
{
    return isColumnSelected() || isRowSelected();
}

bool Region::isAllSelected() const
{
    return m_cells.count() == 1 && m_cells.first().isAll();
}

bool Region::contains(const QPoint &position, Sheet *sheet) const
{
    return std::any_of(begin(), end(), [&](const Element &element) {
        return (!sheet || element.sheet() == sheet) && element.contains(position);
    });
}

QRect Region::firstRange() const
{
    return isValid() ? m_cells.first().rect() : QRect();
}

QRect Region::lastRange() const
{
    return isValid() ? m_cells.last().rect() : QRect();
}

Sheet *Region::firstSheet() const
{
    return isValid() ? m_cells.first().sheet() : nullptr;
}

Sheet *Region::lastSheet() const
{
    return isValid() ? m_cells.last().sheet() : nullptr;
}

QRect Region::boundingRect() const
{
    QPoint topLeft(lastColumn, lastRow);
    QPoint bottomRight(1, 1);
    for (const Element &element : *this) {
        const QRect rect = element.rect();
        topLeft = QPoint(std::min(topLeft.x(), rect.left()), std::min(topLeft.y(), rect.top()));
        bottomRight = QPoint(std::max(bottomRight.x(), rect.right()), std::max(bottomRight.y(), rect.bottom()));
    }
    return QRect(topLeft, bottomRight);
}

QVector<QRect> Region::rects() const
{
    QVector<QRect> result;
    result.reserve(m_cells.count());
    for (const Element &element : *this)
        result.append(element.rect());
    return result;
}

static void addNumbers(QSet<int> &numbers, int first, int last)
{
    for (int number = first; number <= last; ++number)
        numbers.insert(number);
}

QSet<int> Region::columnsSelected() const
{
    QSet<int> result;
    for (const Element &element : *this) {
        if (element.isColumn())
            addNumbers(result, element.rect().left(), element.rect().right());
    }
    return result;
}

QSet<int> Region::rowsSelected() const
{
    QSet<int> result;
    for (const Element &element : *this) {
        if (element.isRow())
            addNumbers(result, element.rect().top(), element.rect().bottom());
    }
    return result;
}

QSet<int> Region::columnsAffected() const
{
    QSet<int> result;
    for (const Element &element : *this)
        addNumbers(result, element.rect().left(), element.rect().right());
    return result;
}

QSet<int> Region::rowsAffected() const
{
    QSet<int> result;
    for (const Element &element : *this)
        addNumbers(result, element.rect().top(), element.rect().bottom());
    return result;
}

bool Region::operator==(const Region &other) const
{
    return std::equal(begin(), end(), other.begin(), other.end(), [](const Element &a, const Element &b) {
        return a.sheet() == b.sheet() && a.rect() == b.rect();
    });
}

// Changes

void Region::add(const QPoint &position, Sheet *sheet)
{
    insert(m_cells.count(), position, sheet, false);
}

void Region::add(const QRect &rect, Sheet *sheet)
{
    if (isNullShaped(rect))
        return;
    const QRect normal = normalized(rect);
    if (isOneCell(normal))
        add(normal.topLeft(), sheet);
    else
        insert(m_cells.count(), normal, sheet, false);
}

void Region::add(const Region &region, Sheet *sheet)
{
    for (const Element &element : region)
        add(element.rect(), element.sheet() ? element.sheet() : sheet);
}

void Region::placeOn(Sheet *sheet)
{
    for (Element &element : m_cells) {
        if (!element.sheet())
            element.setSheet(sheet);
    }
}

void Region::sub(const QPoint &position, Sheet *sheet)
{
    sub(QRect(position, position), sheet);
}

void Region::sub(const QRect &rect, Sheet *sheet)
{
    const QRect normal = normalized(rect);
    const auto found = std::find_if(m_cells.begin(), m_cells.end(), [&](const Element &element) {
        return element.sheet() == sheet && element.rect() == normal;
    });
    if (found != m_cells.end())
        m_cells.erase(found);
}

void Region::sub(const Region &region)
{
    for (const Element &element : region)
        sub(element.rect(), nullptr);
}

void Region::eor(const QPoint &position, Sheet *sheet)
{
    const auto found = std::find_if(m_cells.begin(), m_cells.end(), [&](const Element &element) { return element.contains(position); });
    if (found == m_cells.end())
        return add(position, sheet);

    const int index = found - m_cells.begin();
    const QRect rect = found->rect();
    m_cells.erase(found);

    // What is left around the cell. Each part goes in front of the one before.
    const int x = position.x();
    const int y = position.y();
    if (y > rect.top())
        insert(index, QRect(rect.topLeft(), QPoint(rect.right(), y - 1)), sheet, true);
    if (x > rect.left())
        insert(index, QRect(QPoint(rect.left(), y), QPoint(x - 1, y)), sheet, true);
    if (x < rect.right())
        insert(index, QRect(QPoint(x + 1, y), QPoint(rect.right(), y)), sheet, true);
    if (y < rect.bottom())
        insert(index, QRect(QPoint(rect.left(), y + 1), rect.bottomRight()), sheet, true);
}

void Region::clear()
{
    m_cells.clear();
}

bool Region::insert(int index, const QPoint &position, Sheet *sheet, bool multi)
{
    if (position.x() < 1 || position.y() < 1)
        return false;
    if (!multi && contains(position, sheet))
        return false;
    Point point(position);
    point.setSheet(sheet);
    m_cells.insert(qBound(0, index, m_cells.count()), point);
    return true;
}

bool Region::insert(int index, const QRect &rect, Sheet *sheet, bool multi)
{
    const QRect normal = normalized(rect);
    if (isOneCell(normal))
        return insert(index, normal.topLeft(), sheet);

    if (!multi) {
        bool isCovered = false;
        const auto isAbsorbed = [&](const Element &element) {
            if (sheet && element.sheet() != sheet)
                return false;
            const bool covers = element.contains(normal);
            isCovered |= covers;
            return !covers && normal.contains(element.rect());
        };
        m_cells.erase(std::remove_if(m_cells.begin(), m_cells.end(), isAbsorbed), m_cells.end());
        if (isCovered)
            return false;
    }
    Range range(normal);
    range.setSheet(sheet);
    m_cells.insert(qBound(0, index, m_cells.count()), range);
    return true;
}

Region Region::intersected(const Region &other) const
{
    const auto cellsOn = [](const Region &region, const Sheet *sheet) {
        QRegion cells;
        for (const Element &element : region) {
            if (element.sheet() == sheet)
                cells += element.rect();
        }
        return cells;
    };
    Region result;
    QSet<Sheet *> done;
    for (const Element &element : *this) {
        Sheet *const sheet = element.sheet();
        if (done.contains(sheet))
            continue;
        done.insert(sheet);
        for (const QRect &rect : cellsOn(*this, sheet) & cellsOn(other, sheet))
            result.add(rect, sheet);
    }
    return result;
}

Region Region::intersectedWithRow(int row) const
{
    Region result;
    for (const Element &element : *this) {
        const QRect rect = element.rect();
        if (rect.top() <= row && row <= rect.bottom())
            result.add(QRect(QPoint(rect.left(), row), QPoint(rect.right(), row)), element.sheet());
    }
    return result;
}

// Elements

bool Region::Element::isValid() const
{
    return !isNullShaped(m_rect) && Region::isValid(m_rect);
}

Region::Point::Point()
    : Point(QPoint())
{
}

Region::Point::Point(int column, int row)
    : Point(QPoint(column, row))
{
}

Region::Point::Point(const QPoint &position)
    : Element(Cell, QRect(QPoint(std::min(position.x(), lastColumn), std::min(position.y(), lastRow)), QSize(1, 1)))
{
}

Cell Region::Point::cell() const
{
    return Abacon::Cell(sheet(), pos());
}

bool Region::Point::operator==(const Point &other) const
{
    return pos() == other.pos() && sheet() == other.sheet();
}

Region::Range::Range(const QRect &rect)
    : Element(Element::Range, QRect(rect.topLeft(), QPoint(std::min(rect.right(), lastColumn), std::min(rect.bottom(), lastRow))))
{
}

Region::Range::Range(const Point &topLeft, const Point &bottomRight)
{
    if (!topLeft.isValid() || !bottomRight.isValid())
        return;
    // "B2:A1" is the same range as "A1:B2"; the dollar marks stay with their column and row.
    const bool mirrored = topLeft.pos().x() > bottomRight.pos().x();
    const bool upsideDown = topLeft.pos().y() > bottomRight.pos().y();
    m_rect = Region::normalized(QRect(topLeft.pos(), bottomRight.pos()));
    m_leftFixed = (mirrored ? bottomRight : topLeft).isColumnFixed();
    m_rightFixed = (mirrored ? topLeft : bottomRight).isColumnFixed();
    m_topFixed = (upsideDown ? bottomRight : topLeft).isRowFixed();
    m_bottomFixed = (upsideDown ? topLeft : bottomRight).isRowFixed();
}

QVector<QRect> rectanglesOf(const Region &region)
{
    return region.rects();
}
}
