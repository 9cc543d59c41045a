// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Region.h>

#include <QString>
#include <QVector>

namespace Orvanta::Abacon
{
class Sheet;

/// A formula as it is typed: where its references and brackets stand in the text. Any other text has none.
class ABACONCOMMON_EXPORT FormulaText
{
public:
    struct Reference {
        int start;
        int length;
        Region region;
        int place; ///< among the distinct references, in the order in which they come
        int end() const { return start + length; }
    };

    FormulaText() = default;
    /// Cells without a sheet's name lie on `sheet`.
    FormulaText(const QString &text, Sheet *sheet);

    const QVector<Reference> &references() const { return m_references; } ///< of thousands the first ones
    int distinctCount() const { return m_distinctCount; }
    /// The references that picked cells replace while the text cursor stands here: those around it, joined by ";". First
    /// and number; with none, picked cells go in at the cursor.
    QPair<int, int> groupAt(int cursor) const;
    bool takesReference(int cursor) const;
    /// The place of the bracket at the cursor and of its partner; −1 for what there isn't.
    QPair<int, int> bracketsAt(int cursor) const;
    /// Brackets that nobody has closed.
    int openBrackets() const;
    /// Whether the text is nothing but cells, maybe several joined by ";". "Sales2023" isn't: no sheet is that wide.
    static bool isReference(const QString &text);
    /// Whether formulas can use it as the name of cells.
    static bool isName(const QString &text);
    /// The name, of a function perhaps, with which the formula ends so far.
    static QString nameAtEnd(const QString &formula);
    /// The reference at or before the cursor with other dollar signs: each call fixes another part. Null if there is none.
    static QString permuted(const QString &reference);

private:
    struct Operator {
        int start;
        int end;
        QChar sign; ///< its last character
    };
    bool isGroup(int first, int second) const;

    QString m_text;
    QVector<Reference> m_references;
    QVector<Operator> m_operators;
    int m_distinctCount = 0;
};
}
