// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QFont>
#include <QFontMetricsF>
#include <QSharedPointer>
#include <QSizeF>
#include <QTextLayout>
#include <QVector>

class QPainter;
class QPointF;

namespace Orvanta::Abacon
{
/// A font with its measures in points, whatever device the text is painted on.
struct CellFont {
    explicit CellFont(const QFont &font);

    QFont font;
    QFontMetricsF metrics;
    // Of a line, not rounded to whole points as those above are
    double ascent;
    double descent;
    double leading; ///< above the letters, which so stand where other programs have them
};

/**
 * The text of a cell as a block of lines, in points.
 *
 * It is shaped once, when it is made; aligning moves only the lines. Copies share them.
 */
class CellText
{
public:
    CellText() = default;
    /// Each line as long as it is, or wrapped at `width` if that is positive.
    static CellText lines(const QString &text, const CellFont &font, Qt::Alignment alignment, double width = 0);
    /// A letter below the other; each line of the text is a column.
    static CellText columns(const QString &text, const CellFont &font);

    bool isEmpty() const { return m_paragraphs.isEmpty(); }
    QSizeF size() const { return m_size; }
    int lineCount() const { return m_lineCount; }
    double descent() const { return m_descent; }

    /// Moves each line within this width. Wrapped text is aligned already.
    void align(Qt::Alignment alignment, double width);
    /// Spreads the lines over this height.
    void spread(double height);

    void draw(QPainter &painter, const QPointF &topLeft) const;

private:
    void append(const QString &paragraph, const CellFont &font, Qt::Alignment alignment, double width);

    QVector<QSharedPointer<QTextLayout>> m_paragraphs;
    QSizeF m_size{0, 0};
    int m_lineCount = 0;
    double m_descent = 0;
    bool m_isWrapped = false;
};
}
