// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DeviceContext.h"

#include <variant>

class MetafileReader;

/// Pens, brushes, fonts and pictures, which WMF and EMF describe alike.
namespace GdiObjects
{
struct Other {
}; // takes its number, but can't be used

using Object = std::variant<std::monostate, QPen, QBrush, DeviceContext::Font, Other>;

/// The numbered objects of a file. A new one takes the first free number where the file gives none.
class Table
{
public:
    void add(const Object &object);
    void set(quint32 index, const Object &object);
    void select(quint32 index, DeviceContext &context) const;
    void remove(quint32 index);

private:
    std::vector<Object> m_objects;
};

QPen pen(int style, qreal width, const QColor &color);
QBrush brush(int style, const QColor &color, int hatch);
/// The last part of a font's record is alike in both; `wide` tells how its name is written.
DeviceContext::Font font(const QSizeF &size, qreal angle, int weight, MetafileReader &rest, bool wide);
QString decode(const QByteArray &text, int charset);

/// A picture without its file header: information and bits in one piece, or apart.
QImage image(const QByteArray &information, const QByteArray &bits = QByteArray());
/// One whose pixels of 32 bits say how transparent they are, which only some records mean.
QImage translucentImage(const QByteArray &information, const QByteArray &bits);
/// What a raster operation lets be seen of a picture. Icons come as two: one cuts the shape, one fills it.
QImage combined(const QImage &image, quint32 operation);
/// What a raster operation without a picture fills an area with.
QBrush fillOf(quint32 operation, const QBrush &current);
QImage withoutColor(const QImage &image, const QColor &color);
}
