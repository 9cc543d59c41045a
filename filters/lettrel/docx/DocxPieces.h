// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>
#include <QVector>

/// What stands between the breaks of pages or columns in a paragraph. ODF has them only between paragraphs.
struct DocxPiece {
    QString markup;
    QString breakBefore; ///< page or column; empty: none.

    bool isBlank() const; ///< It shows nothing.

    /// What stands for a break until the paragraph is written.
    static QByteArray mark(const QString &word) { return '<' + word.toLatin1() + "/>"; }
    /// Elements around a mark end before it and begin again behind it.
    static QVector<DocxPiece> split(const QString &markup);
};
