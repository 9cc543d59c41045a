// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

namespace Brantel
{
struct DrawingObject;
struct Record;
class Workbook;

/**
 * The drawing of a sheet of the version of 1995, which kept each shape in the record of its object.
 *
 * It becomes the records that later versions write, so that one reader does for both.
 */
class OldDrawing
{
public:
    explicit OldDrawing(Workbook &workbook);

    /// The shape of an OBJ record, and its text; false for what is none.
    bool addShape(const Record &record, DrawingObject &object);
    void addPicture(const Record &record); ///< Of the last shape.

    QByteArray container() const; ///< Empty without a shape.
    /// That of all pictures of a workbook.
    static QByteArray pictureContainer(const QByteArray &pictures);

private:
    Workbook &m_workbook;
    QByteArray m_shapes;
    int m_pictureNumberAt = -1; ///< In the last shape, if it shows a picture.
};
}
