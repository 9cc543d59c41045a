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
 * A region owns its elements and copies them with itself. Subclasses may have elements of their own: they replace the
 * factories createPoint() and createRange().
 */
class ABACONODF_EXPORT Region
{
public:
    class Element;
    class Point;
    class Range;
    using ConstIterator = QVector<Element *>::const_iterator;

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

    Element *add(const QPoint &position, Sheet *sheet = nullptr);
    Element *add(const QRect &rect, Sheet *sheet = nullptr);
    Element *add(const Region &region, Sheet *sheet = nullptr);
    /// Adds all references of another, those to cells that are there already, too.
    void append(const Region &other);
    void append(const Abacon::Cell &cell);
    void sub(const QPoint &position, Sheet *sheet);
    void sub(const QRect &rect, Sheet *sheet);
    void sub(const Region &region);
    virtual Element *eor(const QPoint &position, Sheet *sheet = nullptr);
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
    virtual Point *createPoint(const Point &point) const;
    virtual Point *createPoint(const QString &text) const;
    virtual Point *createPoint(const QPoint &position) const;
    virtual Range *createRange(const Range &range) const;
    virtual Range *createRange(const QString &text) const;
    virtual Range *createRange(const Point &topLeft, const Point &bottomRight) const;
    virtual Range *createRange(const QRect &rect) const;

    Element *insert(int index, const QPoint &position, Sheet *sheet, bool multi = true);
    Element *insert(int index, const QRect &rect, Sheet *sheet, bool multi);

    QVector<Element *> &cells();
    const QVector<Element *> &cells() const;

private:
    bool appendReference(const QString &text, Sheet *fallbackSheet);
    bool appendSheetSpan(const Point &from, const Point &to, Sheet *first, Sheet *last);

    const Map *m_map = nullptr;
    QVector<Element *> m_cells;
};

class ABACONODF_EXPORT Region::Element
{
public:
    enum Type {
        None = 0,
        Cell = 1,
        Range = 2,
    };

    virtual ~Element();
    virtual Type type() const { return None; }
    virtual bool isValid() const { return false; }
    virtual bool isColumn() const { return false; }
    virtual bool isRow() const { return false; }
    virtual bool isAll() const { return false; }
    virtual bool contains(const QRect &) const { return false; }
    virtual bool contains(const QPoint &) const { return false; }
    virtual QString name(Sheet * = nullptr) const { return QString(); }
    virtual QRect rect() const { return QRect(); }

    /// The dollar marks of a reference.
    virtual bool isColumnFixed() const { return false; }
    virtual bool isRowFixed() const { return false; }
    virtual bool isTopFixed() const { return false; }
    virtual bool isLeftFixed() const { return false; }
    virtual bool isBottomFixed() const { return false; }
    virtual bool isRightFixed() const { return false; }

    Sheet *sheet() const { return m_sheet; }
    void setSheet(Sheet *sheet) { m_sheet = sheet; }

private:
    Sheet *m_sheet = nullptr;
};

class ABACONODF_EXPORT Region::Point : public Region::Element
{
public:
    Point() = default;
    Point(int column, int row);
    explicit Point(const QPoint &position);
    explicit Point(const QString &text);

    Type type() const override { return Element::Cell; }
    bool isValid() const override;
    bool contains(const QRect &rect) const override;
    bool contains(const QPoint &position) const override;
    QString name(Sheet *originSheet = nullptr) const override;
    QRect rect() const override;
    bool isColumnFixed() const override { return m_columnFixed; }
    bool isRowFixed() const override { return m_rowFixed; }
    bool isTopFixed() const override { return m_rowFixed; }
    bool isLeftFixed() const override { return m_columnFixed; }
    bool isBottomFixed() const override { return m_rowFixed; }
    bool isRightFixed() const override { return m_columnFixed; }

    void setColumnFixed(bool fixed) { m_columnFixed = fixed; }
    void setRowFixed(bool fixed) { m_rowFixed = fixed; }

    QPoint pos() const { return m_position; }
    Abacon::Cell cell() const;
    bool operator==(const Point &other) const;

private:
    QPoint m_position;
    bool m_columnFixed = false;
    bool m_rowFixed = false;
};

class ABACONODF_EXPORT Region::Range : public Region::Element
{
public:
    explicit Range(const QRect &rect);
    explicit Range(const QString &text);
    Range(const Point &topLeft, const Point &bottomRight);

    Type type() const override { return Element::Range; }
    bool isValid() const override;
    bool isColumn() const override;
    bool isRow() const override;
    bool isAll() const override;
    bool contains(const QRect &rect) const override;
    bool contains(const QPoint &position) const override;
    QString name(Sheet *originSheet = nullptr) const override;
    QRect rect() const override { return m_rect; }
    bool isColumnFixed() const override { return m_leftFixed && m_rightFixed; }
    bool isRowFixed() const override { return m_topFixed && m_bottomFixed; }
    bool isTopFixed() const override { return m_topFixed; }
    bool isLeftFixed() const override { return m_leftFixed; }
    bool isBottomFixed() const override { return m_bottomFixed; }
    bool isRightFixed() const override { return m_rightFixed; }

private:
    QRect m_rect;
    bool m_topFixed = false;
    bool m_leftFixed = false;
    bool m_bottomFixed = false;
    bool m_rightFixed = false;
};
}
