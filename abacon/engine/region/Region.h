// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Limits.h"
#include "abaconodf_export.h"

#include <QPoint>
#include <QRect>
#include <QSet>
#include <QString>
#include <QVector>

#include <memory>

namespace Orvanta::Abacon
{
class Cell;
class Map;
class Sheet;

/**
 * Cells of the workbook: single cells and rectangles, each on a sheet or on none, in the order in which they were added.
 *
 * Copies share their elements until one side changes: a list of 200,000 single rows goes from hand to hand.
 */
class ABACONODF_EXPORT Region
{
public:
    class Element;
    class Point;
    class Range;
    using ConstIterator = const Element *;

    Region();
    /// Parses texts such as "A1:B2;'My Sheet'!$C$3". Without a map, sheets and named areas are unknown.
    explicit Region(const QString &text, const Map *map = nullptr, Sheet *fallbackSheet = nullptr);
    explicit Region(const QPoint &position, Sheet *sheet = nullptr);
    explicit Region(const QRect &rect, Sheet *sheet = nullptr);
    Region(int x, int y, Sheet *sheet = nullptr);
    Region(int x, int y, int width, int height, Sheet *sheet = nullptr);
    Region(const Region &other);
    Region(Region &&other) noexcept;
    virtual ~Region();
    Region &operator=(const Region &other);
    Region &operator=(Region &&other) noexcept;

    /// The cells of many regions at once, duplicates left out and neighbours joined. Adding thousands of cells
    /// one by one compares each with all; this sorts them.
    static Region united(const QVector<Region> &regions);
    static Region united(QVector<QRect> rects, Sheet *sheet);

    static bool isValid(const QPoint &position);
    static bool isValid(const QRect &rect);
    static QRect normalized(const QRect &rect);

    const Map *map() const;
    void setMap(const Map *map);

    bool isEmpty() const;
    bool isValid() const;
    bool isSingular() const;
    bool isContiguous() const;
    bool isColumnSelected(unsigned column = 0) const;
    bool isRowSelected(unsigned row = 0) const;
    bool isColumnOrRowSelected() const;
    bool isAllSelected() const;
    bool contains(const QPoint &position, Sheet *sheet = nullptr) const;

    QRect firstRange() const;
    QRect lastRange() const;
    Sheet *firstSheet() const;
    Sheet *lastSheet() const;
    QRect boundingRect() const;
    QVector<QRect> rects() const;
    QSet<int> columnsSelected() const;
    QSet<int> rowsSelected() const;
    QSet<int> columnsAffected() const;
    QSet<int> rowsAffected() const;

    ConstIterator constBegin() const;
    ConstIterator constEnd() const;
    ConstIterator begin() const { return constBegin(); }
    ConstIterator end() const { return constEnd(); }

    /// Elements compare by sheet and rectangle, in order.
    bool operator==(const Region &other) const;
    bool operator!=(const Region &other) const { return !(*this == other); }

    void add(const QPoint &position, Sheet *sheet = nullptr);
    void add(const QRect &rect, Sheet *sheet = nullptr);
    void add(const Region &region, Sheet *sheet = nullptr);
    /// Adds all references of another, those to cells that are there already, too.
    void append(const Region &other);
    void append(const Abacon::Cell &cell);
    /// Those that are on no sheet.
    void placeOn(Sheet *sheet);
    void sub(const QPoint &position, Sheet *sheet);
    void sub(const QRect &rect, Sheet *sheet);
    void sub(const Region &region);
    virtual void eor(const QPoint &position, Sheet *sheet = nullptr);
    virtual void clear();

    Region intersected(const Region &other) const;
    Region intersectedWithRow(int row) const;

    /// The reference text; sheets other than `originSheet` are named.
    QString name(Sheet *originSheet = nullptr) const;
    QString saveOdf() const;

    /// Takes the sheet prefix off `text` and gives its sheet; null, and `text` unchanged, if there is none.
    Sheet *filterSheetName(QString &text) const;
    /// `name` as it stands before "!" or, in ODF, before ".": in quotes unless it is a plain word.
    static QString quotedSheetName(const QString &name);

    /// Whether this is the name of a copy of cells of another document: "'file:///budget.ods'#Sheet1".
    static bool isInOtherDocument(const QString &sheetName);
    /// Reference text from an ODF address, and back.
    static QString loadOdf(const QString &address);
    static QString saveOdf(const QString &text);
    /// The address as it stands in formulas: there a sheet without a dollar sign would be another one in a copied sheet.
    static QString saveOdfReference(const QString &text);

protected:
    /// False if nothing came in.
    bool insert(int index, const QPoint &position, Sheet *sheet, bool multi = true);
    bool insert(int index, const QRect &rect, Sheet *sheet, bool multi);

    QVector<Element> &cells() { return m_cells; }
    const QVector<Element> &cells() const { return m_cells; }

private:
    bool appendReference(const QString &text, Sheet *fallbackSheet);
    bool appendSheetSpan(const Point &from, const Point &to, Sheet *first, Sheet *last);

    const Map *m_map = nullptr;
    QVector<Element> m_cells;
};

/// A cell or a range, with the dollar marks of a reference.
class ABACONODF_EXPORT Region::Element
{
public:
    enum Type {
        Cell = 1,
        Range = 2,
    };

    Element() = default;

    Type type() const { return m_type; }
    bool isValid() const;
    bool isColumn() const { return m_rect.top() == 1 && m_rect.bottom() == lastRow; }
    bool isRow() const { return m_rect.left() == 1 && m_rect.right() == lastColumn; }
    bool isAll() const { return isColumn() && isRow(); }
    bool contains(const QRect &rect) const { return m_rect.contains(Region::normalized(rect)); }
    bool contains(const QPoint &position) const { return m_rect.contains(position); }
    /// The reference text; another sheet than `originSheet` is named.
    QString name(Sheet *originSheet = nullptr) const;
    const QRect &rect() const { return m_rect; }

    bool isColumnFixed() const { return m_leftFixed && m_rightFixed; }
    bool isRowFixed() const { return m_topFixed && m_bottomFixed; }
    bool isTopFixed() const { return m_topFixed; }
    bool isLeftFixed() const { return m_leftFixed; }
    bool isBottomFixed() const { return m_bottomFixed; }
    bool isRightFixed() const { return m_rightFixed; }

    Sheet *sheet() const { return m_sheet; }
    void setSheet(Sheet *sheet) { m_sheet = sheet; }

protected:
    Element(Type type, const QRect &rect)
        : m_rect(rect), m_type(type) { }

    QRect m_rect;
    Sheet *m_sheet = nullptr;
    Type m_type = Range;
    bool m_topFixed = false;
    bool m_leftFixed = false;
    bool m_bottomFixed = false;
    bool m_rightFixed = false;
};

class ABACONODF_EXPORT Region::Point : public Region::Element
{
public:
    Point();
    Point(int column, int row);
    explicit Point(const QPoint &position);
    explicit Point(const QString &text);

    void setColumnFixed(bool fixed) { m_leftFixed = m_rightFixed = fixed; }
    void setRowFixed(bool fixed) { m_topFixed = m_bottomFixed = fixed; }

    QPoint pos() const { return m_rect.topLeft(); }
    Abacon::Cell cell() const;
    bool operator==(const Point &other) const;
};

class ABACONODF_EXPORT Region::Range : public Region::Element
{
public:
    explicit Range(const QRect &rect);
    explicit Range(const QString &text);
    Range(const Point &topLeft, const Point &bottomRight);
};
}

Q_DECLARE_TYPEINFO(Orvanta::Abacon::Region::Element, Q_MOVABLE_TYPE);
