// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QBrush>
#include <QFont>
#include <QImage>
#include <QPainterPath>
#include <QPen>
#include <QTransform>
#include <QVector>

class QPainter;

/**
 * What metafiles draw on: a pen, a brush, a font, a window that is laid over an area of the output.
 *
 * Shapes come in the file's own coordinates and are mapped before they are painted, so that text stays
 * readable where an axis runs the other way. While a path is open, shapes go there.
 */
class DeviceContext
{
public:
    enum MapMode {
        Text = 1,
        LowMetric,
        HighMetric,
        LowEnglish,
        HighEnglish,
        Twips,
        Isotropic,
        Anisotropic,
    };
    enum TextAlign {
        Right = 2,
        Center = 6,
        Bottom = 8,
        Baseline = 24,
        UpdatePosition = 1,
    };
    struct Font {
        QFont font;
        qreal height = 12; ///< Of the line when positive, of the letters when negative.
        qreal width = 0; ///< Of an average letter; 0 as the font has it.
        qreal angle = 0; ///< Degrees, counter-clockwise.
        int charset = 0;
    };
    struct State {
        int mapMode = Text;
        QPointF windowOrigin, viewportOrigin;
        QSizeF windowSize = {1, 1}, viewportSize = {1, 1};
        QTransform world;
        QPen pen = QPen(Qt::black, 0);
        QBrush brush = Qt::white;
        Font font;
        QColor textColor = Qt::black, background = Qt::white;
        bool opaqueBackground = true;
        int textAlign = 0;
        Qt::FillRule fillRule = Qt::OddEvenFill;
        QPointF position;
        QPainterPath clip; ///< In the output's coordinates.
        bool clipped = false;
    };

    /// `output` takes device coordinates to those of the painter.
    DeviceContext(QPainter *painter, const QTransform &output);
    ~DeviceContext();

    State state;
    QSizeF pixelsPerMillimetre = {4, 4}; ///< For the map modes that measure.
    bool drawn = false; ///< Something was painted.

    void save();
    void restore(int steps = 1);

    QTransform transform() const; ///< From the file's coordinates to the painter's.

    QBrush paintable(const QBrush &brush) const;
    void draw(const QPainterPath &shape, bool fill, bool stroke = true);
    void polyline(const QVector<QPointF> &points);
    void polygons(const QVector<QVector<QPointF>> &polygons);
    void bezier(const QVector<QPointF> &points, bool fromPosition);
    void lineTo(const QPointF &point);
    void pixel(const QPointF &point, const QColor &color);
    void fillRect(const QRectF &rect, const QBrush &brush);
    /// Start and end are points on the rays from the middle, which is how metafiles tell them.
    enum ArcKind {
        OpenArc,
        Chord,
        Pie,
    };
    void arc(const QRectF &box, const QPointF &start, const QPointF &end, ArcKind kind, bool clockwise = false);
    /// `width` is how far the text has to reach; 0 leaves it as it is.
    void text(const QPointF &position, const QString &text, qreal width = 0);
    void image(const QRectF &target, const QImage &image, const QRectF &source = QRectF());

    void beginPath();
    void endPath();
    void closeFigure();
    void drawPath(bool fill, bool stroke);
    /// As metafiles number them.
    enum ClipMode {
        Intersect = 1,
        Unite,
        Xor,
        Exclude,
        Replace,
    };
    void clipToPath(int mode);
    void clipTo(const QPainterPath &area, int mode);
    void resetClip();

private:
    QTransform pageTransform() const;
    void applyClip();

    QPainter *m_painter;
    QTransform m_output;
    QPainterPath m_outerClip; // what the painter was bound to before; empty: nothing
    QVector<State> m_saved;
    QPainterPath m_path;
    bool m_pathOpen = false;
};
