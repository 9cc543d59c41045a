// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QObject>
#include <QPointF>

class OROPage;

/// "draw" in the scripts of a report: puts shapes on the present page, measured in points from the present section.
class ZpScriptDraw : public QObject
{
    Q_OBJECT
public:
    void setPage(OROPage *page) { m_page = page; }
    void setOffset(const QPointF &offset) { m_offset = offset; }

public Q_SLOTS:
    void rectangle(qreal x, qreal y, qreal width, qreal height, const QString &lineColor, const QString &fillColor, qreal lineWidth,
                   int fillAlpha);
    void ellipse(qreal x, qreal y, qreal width, qreal height, const QString &lineColor, const QString &fillColor, qreal lineWidth,
                 int fillAlpha);
    void line(qreal x1, qreal y1, qreal x2, qreal y2, const QString &color);
    /// Only here x and y are pixels. The font's size is in points, the opacity that of the background in percent.
    void text(qreal x, qreal y, const QString &text, const QString &fnt = QStringLiteral("Helvetica"), int pt = 12,
              const QString &fc = QStringLiteral("#000000"), const QString &bc = QStringLiteral("#ffffff"),
              const QString &lc = QStringLiteral("#ffffff"), qreal lw = 0, int o = 0);

private:
    template<class Shape>
    void addShape(const QRectF &points, const QString &lineColor, const QString &fillColor, qreal lineWidth, int fillAlpha);

    OROPage *m_page = nullptr;
    QPointF m_offset;
};
