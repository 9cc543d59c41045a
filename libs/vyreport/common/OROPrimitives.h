// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "OROPrimitive.h"
#include "ZpLineStyleData.h"
#include "ZpTextStyleData.h"

#include <QBrush>
#include <QImage>
#include <QPicture>
#include <QRectF>

// Holds what each kind of primitive needs to be drawn, on top of the position and size in the base
// class. Each class has a type number of its own, which its constructor hands to `OROPrimitive`.
// `PrimitivePainter` switches on that number and casts to the class, so the two must agree and no
// number may occur twice. The setters change the primitive alone and notify neither its page nor
// the document.
class VYREPORT_EXPORT OROTextBox : public OROPrimitive
{
public:
    static constexpr int TextBox = 1;
    OROTextBox();
    OROTextBox *clone() const override;

    QString text() const { return m_text; }
    void setText(const QString &text) { m_text = text; }
    // Gives a copy; to change a part of the style, change the copy and set it again, or use
    // `setFont` for the font.
    ZpTextStyleData textStyle() const { return m_textStyle; }
    void setTextStyle(const ZpTextStyleData &style) { m_textStyle = style; }
    void setFont(const QFont &font) { m_textStyle.font = font; }
    ZpLineStyleData lineStyle() const { return m_lineStyle; }
    void setLineStyle(const ZpLineStyleData &style) { m_lineStyle = style; }
    /// `Qt::AlignmentFlag` and `Qt::TextFlag`, as `QPainter::drawText` takes them.
    int flags() const { return m_flags; }
    // With `Qt::TextDontClip` among them, `PrimitivePainter` leaves out the inset at the top.
    void setFlags(int flags) { m_flags = flags; }
    bool wordWrap() const { return m_wordWrap; }
    // Kept apart from the flags: `PrimitivePainter` goes by `flags()` alone, so a text wraps there
    // only if these contain `Qt::TextWordWrap`.
    void setWordWrap(bool wrap) { m_wordWrap = wrap; }
    bool canGrow() const { return m_canGrow; }
    void setCanGrow(bool grow) { m_canGrow = grow; }
    /// The text is an expression that waits for the number of pages.
    bool requiresPostProcessing() const { return m_requiresPostProcessing; }
    void setRequiresPostProcessing(bool required = true) { m_requiresPostProcessing = required; }

private:
    QString m_text;
    ZpTextStyleData m_textStyle;
    ZpLineStyleData m_lineStyle;
    int m_flags = 0;
    bool m_wordWrap = false;
    bool m_canGrow = false;
    bool m_requiresPostProcessing = false;
};

/// Has no size but two ends.
class VYREPORT_EXPORT OROLine : public OROPrimitive
{
public:
    static constexpr int Line = 2;
    OROLine();
    OROLine *clone() const override;

    QPointF startPoint() const { return position(); }
    // The start is the position of the base class, so `setPosition` moves this end only and leaves
    // the other where it was.
    void setStartPoint(const QPointF &point) { setPosition(point); }
    QPointF endPoint() const { return m_endPoint; }
    void setEndPoint(const QPointF &point) { m_endPoint = point; }
    ZpLineStyleData lineStyle() const { return m_lineStyle; }
    void setLineStyle(const ZpLineStyleData &style) { m_lineStyle = style; }

private:
    // A point in the same coordinates as the position, not an offset from it.
    QPointF m_endPoint;
    ZpLineStyleData m_lineStyle;
};

class VYREPORT_EXPORT OROImage : public OROPrimitive
{
public:
    static constexpr int Image = 3;
    OROImage();
    OROImage *clone() const override;

    QImage image() const { return m_image; }
    void setImage(const QImage &image) { m_image = image; }
    bool scaled() const { return m_scaled; }
    // If not scaled, the image keeps its pixel size and is cut on the right and at the bottom
    // where it does not fit.
    void setScaled(bool scaled) { m_scaled = scaled; }
    int transformationMode() const { return m_transformationMode; }
    void setTransformationMode(int mode) { m_transformationMode = mode; }
    int aspectRatioMode() const { return m_aspectRatioMode; }
    // Must be a `Qt::AspectRatioMode`, as `place()` casts it to that; it counts only for scaled
    // images.
    void setAspectRatioMode(int mode) { m_aspectRatioMode = mode; }

    /// What is seen: the whole image if it is scaled, else the piece of it that fits. Every renderer puts it into `place()`.
    QImage shown() const;
    QRectF place() const;

private:
    QImage m_image;
    bool m_scaled = false;
    int m_transformationMode = Qt::FastTransformation;
    int m_aspectRatioMode = Qt::IgnoreAspectRatio;
};

class VYREPORT_EXPORT ORORect : public OROPrimitive
{
public:
    static constexpr int Rect = 4;
    ORORect();
    ORORect *clone() const override;

    // Made from position and size at each call, so moving the primitive moves the rectangle too.
    QRectF rect() const { return {position(), size()}; }
    void setRect(const QRectF &rect);
    QPen pen() const { return m_pen; }
    void setPen(const QPen &pen) { m_pen = pen; }
    QBrush brush() const { return m_brush; }
    void setBrush(const QBrush &brush) { m_brush = brush; }

private:
    QPen m_pen;
    QBrush m_brush;
};

class VYREPORT_EXPORT OROEllipse : public OROPrimitive
{
public:
    static constexpr int Ellipse = 5;
    OROEllipse();
    OROEllipse *clone() const override;

    QRectF rect() const { return {position(), size()}; }
    void setRect(const QRectF &rect);
    QPen pen() const { return m_pen; }
    void setPen(const QPen &pen) { m_pen = pen; }
    QBrush brush() const { return m_brush; }
    void setBrush(const QBrush &brush) { m_brush = brush; }

private:
    QPen m_pen;
    QBrush m_brush;
};

class VYREPORT_EXPORT OROPicture : public OROPrimitive
{
public:
    static constexpr int Picture = 6;
    OROPicture();
    OROPicture *clone() const override;

    /// To paint into or to read.
    QPicture *picture() { return &m_picture; }
    const QPicture &picture() const { return m_picture; }
    void setPicture(const QPicture &picture) { m_picture = picture; }

private:
    // Drawn with its origin at `position()`; `PrimitivePainter` does not scale it to `size()`.
    QPicture m_picture;
};

class VYREPORT_EXPORT OROCheck : public OROPrimitive
{
public:
    static constexpr int Check = 7;
    OROCheck();
    OROCheck *clone() const override;

    /// "Cross", "Tick" or "Dot"; any other is taken for the first.
    QString checkType() const { return m_checkType; }
    void setCheckType(const QString &type);
    bool value() const { return m_value; }
    // If false, only the frame is drawn, without the mark.
    void setValue(bool value) { m_value = value; }
    ZpLineStyleData lineStyle() const { return m_lineStyle; }
    // For the frame. If this line is not visible, the frame is still drawn, in light gray.
    void setLineStyle(const ZpLineStyleData &style) { m_lineStyle = style; }
    QColor foregroundColor() const { return m_foregroundColor; }
    void setForegroundColor(const QColor &color) { m_foregroundColor = color; }

private:
    QString m_checkType = QStringLiteral("Cross");
    bool m_value = false;
    ZpLineStyleData m_lineStyle;
    QColor m_foregroundColor;
};
