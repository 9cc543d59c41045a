// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OROPrimitives.h"

#include "OROPage.h"

// Gives each kind of primitive its fixed type number and its own copying. `clone` goes through the
// copy constructors, which end in that of the base class, and a primitive takes itself off its
// page when deleted. Images also work out which part of them is seen and where.
OROPrimitive::OROPrimitive(int type)
    : m_type(type)
{
}

// Leaves `m_page` null, as no page has the copy in its list.
OROPrimitive::OROPrimitive(const OROPrimitive &other)
    : m_type(other.m_type)
    , m_position(other.m_position)
    , m_size(other.m_size)
{
}

OROPrimitive::~OROPrimitive()
{
    if (m_page)
        m_page->m_primitives.removeOne(this);
}

OROTextBox::OROTextBox()
    : OROPrimitive(TextBox)
{
}

OROTextBox *OROTextBox::clone() const
{
    return new OROTextBox(*this);
}

OROLine::OROLine()
    : OROPrimitive(Line)
{
}

OROLine *OROLine::clone() const
{
    return new OROLine(*this);
}

OROImage::OROImage()
    : OROPrimitive(Image)
{
}

OROImage *OROImage::clone() const
{
    return new OROImage(*this);
}

QImage OROImage::shown() const
{
    // Rounded as in `place()`, so that an image that is not scaled is drawn pixel for pixel: one
    // of 300 x 100 in a room of 200 x 150 is cut to 200 x 100.
    const QSize room = size().toSize();
    const bool fits = m_image.width() <= room.width() && m_image.height() <= room.height();
    return m_scaled || fits ? m_image : m_image.copy(QRect(QPoint(), m_image.size().boundedTo(room)));
}

QRectF OROImage::place() const
{
    // The same image, if scaled, takes about 200 x 66.7 with `Qt::KeepAspectRatio` and all of 200
    // x 150 with `Qt::IgnoreAspectRatio`.
    const QSizeF shownSize = m_scaled ? QSizeF(m_image.size()).scaled(size(), Qt::AspectRatioMode(m_aspectRatioMode))
                                      : QSizeF(m_image.size().boundedTo(size().toSize()));
    return {position(), shownSize};
}

ORORect::ORORect()
    : OROPrimitive(Rect)
{
}

ORORect *ORORect::clone() const
{
    return new ORORect(*this);
}

void ORORect::setRect(const QRectF &rect)
{
    setPosition(rect.topLeft());
    setSize(rect.size());
}

OROEllipse::OROEllipse()
    : OROPrimitive(Ellipse)
{
}

OROEllipse *OROEllipse::clone() const
{
    return new OROEllipse(*this);
}

void OROEllipse::setRect(const QRectF &rect)
{
    setPosition(rect.topLeft());
    setSize(rect.size());
}

OROPicture::OROPicture()
    : OROPrimitive(Picture)
{
}

OROPicture *OROPicture::clone() const
{
    return new OROPicture(*this);
}

OROCheck::OROCheck()
    : OROPrimitive(Check)
{
}

OROCheck *OROCheck::clone() const
{
    return new OROCheck(*this);
}

void OROCheck::setCheckType(const QString &type)
{
    m_checkType = type == "Tick" || type == "Dot" ? type : QStringLiteral("Cross");
}
