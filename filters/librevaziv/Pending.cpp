// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLTheme.h"
#include "VmlReader.h"

namespace REVAZIV
{
DrawingMLReader::Status DrawingMLReader::read_nvPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_txBody()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_graphicFrame()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_otherGraphic()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_Choice()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_Fallback()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_schemeClr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_overrideClrMapping()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

void DrawingMLReader::resetShapeState()
{
}

void DrawingMLReader::writeFrameStyle()
{
}

bool DrawingMLReader::pictureNeedsFrame() const
{
    return false;
}

qreal DrawingMLReader::percentageSpacing(qreal) const
{
    return 0;
}

DrawingMLReader::Status DrawingMLReader::read_graphic()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_graphicData()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_lockedCanvas()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_AlternateContent()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_chart()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_relIds()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_sp()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_txSp()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_cxnSp()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_pic()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_grpSp()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_nvSpPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_nvPicPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_nvCxnSpPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_cNvPr(cNvPrCaller)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_cNvPicPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_cNvSpPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_spPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_grpSpPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_xfrm()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_off()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_ext()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_chOff()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_chExt()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_style()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_hlinkClick()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

void DrawingMLReader::generateFrameSp()
{
}

void DrawingMLReader::writeFrameGeometry()
{
}

QString DrawingMLReader::mirrorValue() const
{
    return QString();
}

DrawingMLReader::Status DrawingMLReader::read_prstGeom()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_avLst()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_gd()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_custGeom()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

bool DrawingMLReader::isLine() const
{
    return false;
}

bool DrawingMLReader::isUnsupportedPresetGeometry() const
{
    return false;
}

bool DrawingMLReader::hasConvertiblePresetGeometry() const
{
    return false;
}

void DrawingMLReader::writeEnhancedGeometryElement()
{
}

DrawingMLReader::Status DrawingMLReader::read_blipFill(blipFillCaller)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_blip()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_stretch()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_fillRect()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_tile()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_srcRect()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_biLevel()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_grayscl()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_lum()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_duotone()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_extLst()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

bool DrawingMLReader::isColorElement() const
{
    return false;
}

DrawingMLReader::Status DrawingMLReader::read_color()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_srgbClr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_sysClr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_prstClr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_scrgbClr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_hslClr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_masterClrMapping()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::readFill(VyGenStyle &)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_solidFill()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_noFill()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_gradFill()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_runGradFill()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_gsLst()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_gs()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_lin()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_ln(const char *)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_headEnd()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_tailEnd()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_effectLst()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_outerShdw()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_lnRef()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_fillRef()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_fontRef()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_highlight()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_txBody(txBodyCaller)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_bodyPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_spAutoFit()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_normAutofit()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_lstStyle()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_lvlpPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_p()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_pPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_r()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_br()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_t()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_fld()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_rPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_endParaRPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_defRPr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_latin()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_spcBef()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_spcAft()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_lnSpc()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_spcPts()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_spcPct()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buNone()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buChar()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buAutoNum()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buFont()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buSzPct()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buSzPts()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buClr()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buClrTx()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_buBlip()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

void DrawingMLReader::resetTextBody()
{
}

void DrawingMLReader::closeLists()
{
}

bool DrawingMLReader::isShapeElement(const char *) const
{
    return false;
}

QByteArray DrawingMLReader::shapeElement(const char *) const
{
    return QByteArray();
}

QString DrawingMLReader::attributeValueString(const QXmlStreamAttributes &, const char *)
{
    return QString();
}

bool DrawingMLReader::toInt(const QString &, int &, const char *)
{
    return false;
}

bool DrawingMLReader::toLong(const QString &, qint64 &, const char *)
{
    return false;
}

bool DrawingMLReader::toReal(const QString &, qreal &, const char *)
{
    return false;
}

QString DrawingMLReader::emuToCmString(qint64)
{
    return QString();
}

void DrawingMLReader::addEmuStyleProperty(const char *, const QString &)
{
}

const DrawingMLTheme &DrawingMLReader::theme() const
{
    static const DrawingMLTheme empty;
    return empty;
}

QString DrawingMLReader::relationshipTarget(const QString &) const
{
    return QString();
}

DrawingMLReader::Status DrawingMLReader::storePicture(const QString &, QString &)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

QString DrawingMLReader::customShapeName() const
{
    return QString();
}

void DrawingMLReader::applyGroups()
{
}

void DrawingMLReader::applyBodyPropertiesDefaults()
{
}

DrawingMLReader::Status DrawingMLReader::readShape(const char *, bool)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

void DrawingMLReader::writePicture()
{
}

void DrawingMLReader::readRunAttributes(const QXmlStreamAttributes &)
{
}

DrawingMLReader::Status DrawingMLReader::readRunProperties(const QByteArray &)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::readParagraphProperties(const QXmlStreamAttributes &)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::readParagraphChild()
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::readSpacing(const QByteArray &, const char *)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::readModifiedColor(const QByteArray &, const QColor &)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::readLineEnd(const QByteArray &, const char *, const char *, const char *)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::readThemeReference(const QByteArray &)
{
    skipCurrentElement();
    return VyFilter::StatusOk;
}

void DrawingMLReader::startTextStyle()
{
}

void DrawingMLReader::finishTextStyle()
{
}

void DrawingMLReader::noteFontSize(const QString &)
{
}

void DrawingMLReader::openLists(const QString &)
{
}

QString DrawingMLReader::storeListStyle(const QString &)
{
    return QString();
}

QString DrawingMLReader::derivedPictureName(const QString &) const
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
