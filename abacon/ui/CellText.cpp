// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellText.h"

#include <VyPostscriptPaintDevice.h>

#include <QPainter>
#include <QTextBoundaryFinder>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// Fonts and layouts ask for its resolution only.
VyPostscriptPaintDevice *pointDevice()
{
    static VyPostscriptPaintDevice device;
    return &device;
}

template<typename Change>
void forEachLine(const QVector<QSharedPointer<QTextLayout>> &paragraphs, Change change)
{
    for (const QSharedPointer<QTextLayout> &paragraph : paragraphs) {
        for (int i = 0; i < paragraph->lineCount(); ++i)
            change(paragraph->lineAt(i));
    }
}
}

CellFont::CellFont(const QFont &font)
    : font(font, pointDevice())
    , metrics(font, pointDevice())
{
    constexpr double magnification = 64;
    QFont large(font);
    large.setPointSizeF(font.pointSizeF() * magnification); // QFontInfo tells the size of whoever asked for such letters first
    const QFontMetricsF exact(large, pointDevice());
    ascent = exact.ascent() / magnification;
    descent = exact.descent() / magnification;
    leading = std::max(0.0, exact.leading() / magnification);
}

void CellText::append(const QString &paragraph, const CellFont &font, Qt::Alignment alignment, double width)
{
    QTextOption option(m_isWrapped ? alignment : Qt::AlignLeft | Qt::AlignAbsolute);
    option.setWrapMode(m_isWrapped ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
    option.setUseDesignMetrics(true);

    const auto layout = QSharedPointer<QTextLayout>::create(paragraph, font.font, pointDevice());
    layout->setCacheEnabled(true);
    layout->setTextOption(option);
    layout->beginLayout();
    for (QTextLine line = layout->createLine(); line.isValid(); line = layout->createLine()) {
        line.setLineWidth(m_isWrapped ? width : 1e6);
        // Letters that the font lacks come from others, which may be taller.
        const double ascent = font.ascent + line.ascent() - font.metrics.ascent();
        const double descent = font.descent + line.descent() - font.metrics.descent();
        line.setPosition(QPointF(0, m_size.height() + font.leading + ascent - line.ascent()));
        m_size.rwidth() = std::max(m_size.width(), line.naturalTextWidth());
        m_size.rheight() += ascent + descent + font.leading;
        ++m_lineCount;
    }
    layout->endLayout();
    m_paragraphs.append(layout);
}

CellText CellText::lines(const QString &text, const CellFont &font, Qt::Alignment alignment, double width)
{
    CellText result;
    result.m_isWrapped = width > 0;
    result.m_descent = font.descent;
    const QStringList paragraphs = text.split('\n');
    for (const QString &paragraph : paragraphs)
        result.append(paragraph, font, alignment, width);
    return result;
}

CellText CellText::columns(const QString &text, const CellFont &font)
{
    CellText result;
    result.m_descent = font.descent;
    double left = 0;
    double height = 0;
    const QStringList columns = text.split('\n');
    for (const QString &column : columns) {
        CellText letters;
        QTextBoundaryFinder boundaries(QTextBoundaryFinder::Grapheme, column);
        for (int start = 0, end = boundaries.toNextBoundary(); end > start; start = end, end = boundaries.toNextBoundary())
            letters.append(column.mid(start, end - start), font, Qt::AlignLeft, 0);
        letters.align(Qt::AlignHCenter, letters.m_size.width());
        forEachLine(letters.m_paragraphs, [left](QTextLine line) { line.setPosition(line.position() + QPointF(left, 0)); });
        left += letters.m_size.width();
        height = std::max(height, letters.m_size.height());
        result.m_paragraphs += letters.m_paragraphs;
        result.m_lineCount = std::max(result.m_lineCount, letters.m_lineCount);
    }
    result.m_size = QSizeF(left, height);
    return result;
}

void CellText::align(Qt::Alignment alignment, double width)
{
    if (m_isWrapped)
        return;
    const double share = alignment & Qt::AlignRight ? 1 : (alignment & Qt::AlignHCenter ? 0.5 : 0);
    forEachLine(m_paragraphs, [=](QTextLine line) { line.setPosition(QPointF((width - line.naturalTextWidth()) * share, line.y())); });
}

void CellText::spread(double height)
{
    if (m_lineCount < 2 || height <= m_size.height())
        return;
    const double gap = (height - m_size.height()) / (m_lineCount - 1);
    int above = 0;
    forEachLine(m_paragraphs, [&](QTextLine line) { line.setPosition(line.position() + QPointF(0, gap * above++)); });
    m_size.setHeight(height);
}

void CellText::draw(QPainter &painter, const QPointF &topLeft) const
{
    for (const QSharedPointer<QTextLayout> &paragraph : m_paragraphs)
        paragraph->draw(&painter, topLeft);
}
}
