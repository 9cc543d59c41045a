// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcharts_export.h"

#include <functional>
#include <QAbstractItemModel>
#include <QDomDocument>
#include <QHash>
#include <QPointer>
#include <QVector>

namespace Orvanta::Abacon
{
class BindingModel;
class Cell;
class Map;
class Region;
class Sheet;
}

/**
 * The cells of a workbook that a chart shows, by the address that its document names.
 *
 * Each range has a binding of its own, which moves along when rows and columns come or go.
 */
class ABACONCHARTS_EXPORT SheetRanges : public QObject
{
    Q_OBJECT
public:
    ~SheetRanges() override; ///< Gives all of them back.

    /// The model of all sheets, as shapes find it among the document's resources; null if there is no workbook.
    void setSheets(QAbstractItemModel *sheets);
    QAbstractItemModel *sheets() const { return m_sheets; }
    Orvanta::Abacon::Map *map() const; ///< Null without a workbook.
    /// Calls it once all cells of the document are there that is being loaded.
    void whenLoaded(const std::function<void()> &function);
    Orvanta::Abacon::Region region(const QString &address) const;
    /// Gives back those that are no longer named, and looks for the cells of those that are new.
    void setAddresses(const QStringList &addresses);

    /// Without them, ranges of several cells consist of those that are seen; single ones are names.
    void setShowsHiddenCells(bool on) { m_showsHiddenCells = on; }

    bool contains(const QString &address) const;
    bool areOn(const Orvanta::Abacon::Sheet *sheet) const; ///< Some of them
    bool isGone(const QString &address) const; ///< Its cells have been removed.
    bool isHidden(const QString &address) const; ///< None of its cells is to be shown.
    /// Up to the last cell of the sheet that is used.
    QVector<QVariant> cells(const QString &address, Qt::ItemDataRole role) const;
    /// The same for series that run in columns or rows: several cells beside each other, a year and its quarter, are one category.
    QVector<QVariant> categories(const QString &address, Qt::Orientation series, Qt::ItemDataRole role) const;
    /// The same as a chart calculates with them; NaN for all else.
    QVector<double> numbers(const QString &address) const;
    /// The number in the format of the range's first cell with a number; null if that has none.
    QString text(const QString &address, double number) const;
    /// What formats them so elsewhere: data styles, the last one for the number itself; null if it is plain.
    QDomDocument dataStyles(const QString &address) const;
    /// The addresses that have moved, and where to: nowhere if their cells are gone.
    QHash<QString, QString> moved() const;
    /// The addresses on one sheet, and those of the same cells on another.
    QHash<QString, QString> onOtherSheet(const Orvanta::Abacon::Sheet *from, Orvanta::Abacon::Sheet *to) const;

Q_SIGNALS:
    void changed();

private:
    struct Range {
        QVector<QPointer<QAbstractItemModel>> parts;
        QString place; // when the document was read
        QString lastPlace; // when it was last looked at
    };
    Orvanta::Abacon::BindingModel *sheet(int column) const;
    Orvanta::Abacon::Cell formattedCell(const QString &address) const;
    Range bind(const QString &address);
    QString place(const Range &range) const;
    void watchSheets();
    void findMoved();
    template<typename Visit>
    void visitShown(const Orvanta::Abacon::Sheet *sheet, const QRect &range, const QRect &cells, Visit visit) const;

    QPointer<QAbstractItemModel> m_sheets;
    QMetaObject::Connection m_loaded;
    QHash<QString, Range> m_ranges;
    bool m_showsHiddenCells = true;
};
