// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Record.h"

#include <QPoint>
#include <QStringList>
#include <QVector>

namespace Brantel
{
struct Value;

/// What formulas refer to by numbers: other sheets and names.
class References
{
public:
    struct Book {
        enum Kind {
            Own,
            AddIn,
            Other,
        };
        Kind kind = Other;
        QStringList names; ///< Of another workbook: the cells that they stand for. Of a program: the request for its data.
        QString address = QString();
        QStringList sheets = {};
        QStringList conversation = {}; ///< With a program that is asked for data: its name and the topic.
    };
    struct SheetRange {
        int book = -1;
        int first = -1, last = -1; ///< Negative for deleted sheets.
    };
    struct DefinedName {
        QString name;
        int sheet = 0; ///< 0 for the whole workbook, else the sheet's number from 1.
        bool isBuiltIn = false, isFunction = false;
        QByteArray tokens, arrays;
        QString text; ///< What stands for it in formulas; null when it can't be told.
    };

    QStringList sheets; ///< As the file counts them; null for those that are no sheets of cells.
    QVector<Book> books;
    QVector<SheetRange> sheetRanges;
    QVector<DefinedName> names;

    const Book *bookOf(const SheetRange &range) const; ///< Null when there is none.
};

/// "Data" or "'My Sheet'", as references in ODF have it.
QString quoted(QString text);
QString quotedSheetName(const QString &name);
QString columnName(int column); ///< From 0: "A".

/// One of the values of an array, or of cells of another workbook.
Value readConstant(RecordReader &in, Version version);

/// The cell of formulas that belong to none, such as those of charts. What these mark as relative counts from A1.
constexpr QPoint nowhere(-1, -1);
/// The cell for which formulas of names are written: their relative references reach far enough in all directions.
constexpr QPoint nameCell(128, 8192);

/**
 * Turns a formula's stored tokens, operands before operators, into the text of an ODF formula without "=".
 *
 * A formula that can't be told whole is none: the cell then keeps the value it has.
 */
class FormulaDecoder
{
public:
    FormulaDecoder(const References &references, Version version, const QTextCodec *codec);

    /// `arrays` are the bytes behind the tokens. Relative references count from `cell`, its column being x.
    QString decode(const QByteArray &tokens, const QByteArray &arrays, const QPoint &cell) const;

    /// What a name stands for, as it reads for `nameCell`.
    QString decodeName(const QByteArray &tokens, const QByteArray &arrays) const;

    /// The only reference that the formula consists of, as "Sheet1.$A$1:.$B$2"; null for any other, and for other workbooks.
    QString wholeReference(const QByteArray &tokens) const;

    /// The only reference that a name of another workbook consists of, as "['file:///a.xls'#$Sheet1.$A$1]"; null for any other.
    QString referenceIn(const References::Book &book, const QByteArray &tokens) const;

    /// Whether the formula only points to one shared by several cells; `master` is where that one starts.
    static bool isPointer(const QByteArray &tokens, Version version, QPoint *master);

private:
    class Run;

    const References &m_references;
    Version m_version;
    const QTextCodec *m_codec;
};
}
