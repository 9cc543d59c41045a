// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLTheme.h"
#include "VmlReader.h"

namespace REVAZIV
{
QString DrawingMLReader::customShapeName() const
{
    return QString();
}

DrawingMLReader::Status VmlReader::read_textbox()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_wrap()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_pict()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_rect()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_oval()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_roundrect()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_line()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_shape()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_group()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_shapetype()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_fill()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_stroke()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_shadow()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_imagedata()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_path()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_formulas()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_VML_background()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

void VmlReader::parseVmlStyle(const QString &)
{
}

DrawingMLReader::Status VmlReader::readVmlShape(const QByteArray &, FrameStartElement)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::readVmlChild()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

void VmlReader::createFrameStart(FrameStartElement)
{
}

void VmlReader::writeSizeAndPosition(FrameStartElement)
{
}

void VmlReader::writeAnchor()
{
}

void VmlReader::addFrameProperties()
{
}

void VmlReader::writeVmlGeometry()
{
}

void VmlReader::handleStrokeAndFill(const QXmlStreamAttributes &)
{
}

void VmlReader::handlePathValues(const QXmlStreamAttributes &)
{
}

QString VmlReader::convertVmlColor(const QString &) const
{
    return QString();
}

void VmlReader::addVmlGradient(const QXmlStreamAttributes &)
{
}

}
