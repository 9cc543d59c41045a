// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <vector>
#include "Bytes.h"

namespace WordBin
{
/// The drawings of an older file, body or headers, as shapes of Word 97.
class OlderDrawings
{
public:
    /// `places` is their table in the stream, `isHeader` tells whether it is that of the headers.
    OlderDrawings(const Bytes &stream, const Bytes &places, bool isHeader);

    bool isEmpty() const { return m_drawings.empty(); }
    /// The table of their places in the text.
    QByteArray places() const;
    QByteArray shapes() const;

private:
    struct Drawing {
        quint32 cp;
        quint16 order; ///< Higher ones lie on lower ones.
        QByteArray place, shape;
    };
    /// An object to be drawn: its head and what follows it.
    struct Primitive {
        Bytes stored;
        int x, y;
    };
    static void collect(const Bytes &stored, int x, int y, std::vector<Primitive> &primitives);
    QByteArray shapeOf(const Primitive &primitive, quint32 id, const QByteArray &anchor);

    quint32 m_firstId;
    quint32 m_textBoxes = 0;
    std::vector<Drawing> m_drawings;
};

/// What stands in front of the shapes of all parts.
QByteArray drawingGroup();

/// What Word 97 keeps of a metafile in the line: a shape that shows a picture, and the picture.
QByteArray pictureRecords(const QByteArray &metafile);
}
