// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PropertyLookup.h"

#include <array>

/**
 * The properties of a shape as they take effect: its own, else those of the master shape, else those of the
 * drawing group, else what the format assumes.
 *
 * Holds references only; each of the three sources may be null.
 */
class ShapeStyle
{
public:
    // Master and shape have the same type, so swapping them compiles but reverses their
    // precedence. The records must outlive this object and whatever entries it looks up.
    ShapeStyle(const MSO::OfficeArtDggContainer *drawingGroup, const MSO::OfficeArtSpContainer *master,
               const MSO::OfficeArtSpContainer *shape)
        : m_drawingGroup(drawingGroup)
        , m_master(master)
        , m_shape(shape)
    {
    }

    // Comes from the record header of the shape and never from the master, which therefore can't
    // influence the defaults of fFilled() and fLine().
    quint16 shapeType() const; ///< `ShapeType::NoShape` without one.
    // The type is consulted only when shape, master and drawing group are all silent. A picture
    // frame is then unfilled, whereas an ordinary rectangle is filled.
    bool fFilled() const; ///< By default all shapes but lines, pictures and brackets are.
    // Unlike the flags made by the macro below, this one passes over the drawing group: a line
    // flag set there has no effect.
    bool fLine() const; ///< By default all shapes but pictures have one.
    // False when nothing is said. One of the four margins in the shape itself suffices to silence
    // the drawing group; margins in the master don't.
    bool fAutoTextMargin() const; ///< Margins that the shape gives go before a flag of the drawing group.

    // clang-format off
#define VALUE(Property, name, fallback) auto name() const { return value(&MSO::Property::name, fallback); }
// Builds the name of the companion field from that of the flag, so fPrint is read together with
// fUsefPrint. A record whose fields aren't paired by name in this way can't use the macro.
#define FLAG(Property, name, fallback) \
    bool name() const { return flag(&MSO::Property::name, &MSO::Property::fUse##name, fallback); }
    // The fallbacks are in the units of the record fields, not in points. At 12700 EMU per point,
    // the text margins of 91440 and 45720 are 7.2 and 3.6 points, and the line width of 9525 is
    // 0.75. Some numbers are plain integers and others FixedPoint, as their fields require.
    VALUE(Rotation, rotation, fixedPoint(0))
    VALUE(ITxid, iTxid, 0)
    VALUE(DxTextLeft, dxTextLeft, 91440)
    VALUE(DyTextTop, dyTextTop, 45720)
    VALUE(DxTextRight, dxTextRight, 91440)
    VALUE(DyTextBottom, dyTextBottom, 45720)
    VALUE(WrapText, wrapText, 0)
    VALUE(AnchorText, anchorText, 0)
    VALUE(TxflTextFlow, txflTextFlow, 0)
    VALUE(CdirFont, cdirFont, 0)
    VALUE(HspNext, hspNext, 0)
    VALUE(Txdir, txdir, 0)
    VALUE(CropFromTop, cropFromTop, fixedPoint(0))
    VALUE(CropFromBottom, cropFromBottom, fixedPoint(0))
    VALUE(CropFromLeft, cropFromLeft, fixedPoint(0))
    VALUE(CropFromRight, cropFromRight, fixedPoint(0))
    VALUE(Pib, pib, 0)
    VALUE(PibName, pibName, 0)
    VALUE(PibFlags, pibFlags, 0)
    VALUE(PictureId, pictureId, 0)
    VALUE(PictureTransparent, pictureTransparent, color(0xFF, true, true))
    VALUE(PictureContrast, pictureContrast, 65536)
    VALUE(PictureBrightness, pictureBrightness, 0)
    VALUE(GeoLeft, geoLeft, 0)
    VALUE(GeoTop, geoTop, 0)
    VALUE(GeoRight, geoRight, 21600)
    VALUE(GeoBottom, geoBottom, 21600)
    VALUE(ShapePath, shapePath, 1)
    VALUE(AdjustValue, adjustValue, 0)
    VALUE(Adjust2Value, adjust2Value, 0)
    VALUE(Adjust3Value, adjust3Value, 0)
    VALUE(Adjust4Value, adjust4Value, 0)
    VALUE(Adjust5Value, adjust5Value, 0)
    VALUE(Adjust6Value, adjust6Value, 0)
    VALUE(Adjust7Value, adjust7Value, 0)
    VALUE(Adjust8Value, adjust8Value, 0)
    VALUE(FillType, fillType, 0)
    VALUE(FillColor, fillColor, color(0xFF))
    VALUE(FillOpacity, fillOpacity, fixedPoint(1))
    VALUE(FillBackColor, fillBackColor, color(0xFF))
    VALUE(FillBackOpacity, fillBackOpacity, fixedPoint(1))
    VALUE(FillCrMod, fillCrMod, color(0, true))
    VALUE(FillBlip, fillBlip, 0)
    VALUE(FillBlipName, fillBlipName, 0)
    VALUE(FillBlipFlags, fillBlipFlags, 0)
    VALUE(FillWidth, fillWidth, 0)
    VALUE(FillHeight, fillHeight, 0)
    VALUE(FillAngle, fillAngle, fixedPoint(0))
    VALUE(FillFocus, fillFocus, 0)
    VALUE(FillToLeft, fillToLeft, fixedPoint(0))
    VALUE(FillToTop, fillToTop, fixedPoint(0))
    VALUE(FillToRight, fillToRight, fixedPoint(0))
    VALUE(FillToBottom, fillToBottom, fixedPoint(0))
    VALUE(FillRectLeft, fillRectLeft, 0)
    VALUE(FillRectTop, fillRectTop, 0)
    VALUE(FillRectRight, fillRectRight, 0)
    VALUE(FillRectBottom, fillRectBottom, 0)
    VALUE(FillDztype, fillDztype, 0)
    VALUE(FillShadePreset, fillShadePreset, 0)
    VALUE(FillShadeColors, fillShadeColors, 0)
    VALUE(FillOriginX, fillOriginX, fixedPoint(0))
    VALUE(FillOriginY, fillOriginY, fixedPoint(0))
    VALUE(FillShapeOriginX, fillShapeOriginX, fixedPoint(0))
    VALUE(FillShapeOriginY, fillShapeOriginY, fixedPoint(0))
    VALUE(FillColorExt, fillColorExt, color(0xFF))
    VALUE(FillBackColorExt, fillBackColorExt, color(0xFF))
    VALUE(LineColor, lineColor, color(0))
    VALUE(LineOpacity, lineOpacity, 65536)
    VALUE(LineWidth, lineWidth, 9525)
    VALUE(LineDashing, lineDashing, 0)
    VALUE(LineStartArrowhead, lineStartArrowhead, 0)
    VALUE(LineEndArrowhead, lineEndArrowhead, 0)
    VALUE(LineStartArrowWidth, lineStartArrowWidth, 1)
    VALUE(LineEndArrowWidth, lineEndArrowWidth, 1)
    VALUE(LineEndArrowLength, lineEndArrowLength, 1)
    VALUE(LineJoinStyle, lineJoinStyle, 2)
    VALUE(LineEndCapStyle, lineEndCapStyle, 2)
    VALUE(ShadowType, shadowType, 0)
    VALUE(ShadowColor, shadowColor, color(0x80))
    VALUE(ShadowOpacity, shadowOpacity, fixedPoint(1))
    VALUE(ShadowOffsetX, shadowOffsetX, 25400)
    VALUE(ShadowOffsetY, shadowOffsetY, 25400)
    VALUE(HspMaster, hspMaster, 0)
    VALUE(Cxstyle, cxstyle, 3)
    VALUE(BWMode, bWMode, 1)
    VALUE(PWrapPolygonVertices, pWrapPolygonVertices, 0)
    VALUE(DxWrapDistLeft, dxWrapDistLeft, 114300)
    VALUE(DyWrapDistTop, dyWrapDistTop, 0)
    VALUE(DxWrapDistRight, dxWrapDistRight, 114300)
    VALUE(DyWrapDistBottom, dyWrapDistBottom, 0)
    VALUE(LidRegroup, lidRegroup, 0)
    VALUE(PosH, posH, 0)
    VALUE(PosRelH, posRelH, 2)
    VALUE(PosV, posV, 0)
    VALUE(PosRelV, posRelV, 2)
    VALUE(PctHR, pctHR, 1000)
    VALUE(AlignHR, alignHR, 0)
    VALUE(DxHeightHR, dxHeightHR, 0)
    VALUE(DxWidthHR, dxWidthHR, 0)
    VALUE(BorderTopColor, borderTopColor, color(0xFF))
    VALUE(BorderLeftColor, borderLeftColor, color(0xFF))
    VALUE(BorderBottomColor, borderBottomColor, color(0xFF))
    VALUE(BorderRightColor, borderRightColor, color(0xFF))

    FLAG(ShapeBooleanProperties, fBackground, false)
    FLAG(ShapeBooleanProperties, fInitiator, false)
    FLAG(ShapeBooleanProperties, fLockShapeType, false)
    FLAG(ShapeBooleanProperties, fPreferRelativeResize, false)
    FLAG(ShapeBooleanProperties, fOleIcon, false)
    FLAG(ShapeBooleanProperties, fFlipVOverride, false)
    FLAG(ShapeBooleanProperties, fFlipHOverride, false)
    FLAG(ShapeBooleanProperties, fPolicyBarcode, false)
    FLAG(ShapeBooleanProperties, fPolicyLabel, false)
    FLAG(GroupShapeBooleanProperties, fPrint, true)
    FLAG(GroupShapeBooleanProperties, fHidden, false)
    FLAG(GroupShapeBooleanProperties, fOneD, false)
    FLAG(GroupShapeBooleanProperties, fIsButton, false)
    FLAG(GroupShapeBooleanProperties, fOnDblClickNotify, false)
    FLAG(GroupShapeBooleanProperties, fBehindDocument, false)
    FLAG(GroupShapeBooleanProperties, fEditedWrap, false)
    FLAG(GroupShapeBooleanProperties, fScriptAnchor, false)
    FLAG(GroupShapeBooleanProperties, fReallyHidden, false)
    FLAG(GroupShapeBooleanProperties, fAllowOverlap, true)
    FLAG(GroupShapeBooleanProperties, fUserDrawn, false)
    FLAG(GroupShapeBooleanProperties, fHorizRule, false)
    FLAG(GroupShapeBooleanProperties, fNoshadeHR, false)
    FLAG(GroupShapeBooleanProperties, fStandardHR, false)
    FLAG(GroupShapeBooleanProperties, fIsBullet, false)
    FLAG(GroupShapeBooleanProperties, fLayoutInCell, true)
    FLAG(GeometryBooleanProperties, fFillOK, true)
    FLAG(GeometryBooleanProperties, fFillShadeShapeOK, false)
    FLAG(GeometryBooleanProperties, fGtextOK, false)
    FLAG(GeometryBooleanProperties, fLineOK, true)
    FLAG(GeometryBooleanProperties, f3DOK, true)
    FLAG(GeometryBooleanProperties, fShadowOK, true)
    FLAG(FillStyleBooleanProperties, fNoFillHitTest, false)
    FLAG(FillStyleBooleanProperties, fillUseRect, false)
    FLAG(FillStyleBooleanProperties, fillShape, true)
    FLAG(FillStyleBooleanProperties, fHitTestFill, true)
    FLAG(FillStyleBooleanProperties, fUseShapeAnchor, false)
    FLAG(FillStyleBooleanProperties, fRecolorFillAsPicture, false)
    FLAG(LineStyleBooleanProperties, fNoLineDrawDash, false)
    FLAG(LineStyleBooleanProperties, fLineFillShape, false)
    FLAG(LineStyleBooleanProperties, fHitTestLine, true)
    FLAG(LineStyleBooleanProperties, fArrowheadsOK, false)
    FLAG(LineStyleBooleanProperties, fInsetPenOK, true)
    FLAG(LineStyleBooleanProperties, fInsetPen, false)
    FLAG(LineStyleBooleanProperties, fLineOpaqueBackColor, false)
    FLAG(ShadowStyleBooleanProperties, fshadowObscured, false)
    FLAG(ShadowStyleBooleanProperties, fShadow, false)
    FLAG(TextBooleanProperties, fFitShapeToText, false)
    FLAG(TextBooleanProperties, fRotateText, false)
    FLAG(TextBooleanProperties, fSelectText, true)
    FLAG(BlipBooleanProperties, fPictureActive, false)
    FLAG(BlipBooleanProperties, fPictureBiLevel, false)
    FLAG(BlipBooleanProperties, fPictureGray, false)
    FLAG(BlipBooleanProperties, fNoHitTestPicture, false)
    FLAG(BlipBooleanProperties, fLooping, false)
    FLAG(BlipBooleanProperties, fRewind, false)
    FLAG(BlipBooleanProperties, fPicturePreserveGrays, false)
#undef VALUE
#undef FLAG
    bool fPseudoInline() const { return flag(&MSO::DiagramBooleanProperties::fFlag1, &MSO::DiagramBooleanProperties::fUsefFlag1, false); }
    // Written out because the record only numbers its fields: the macro would look for a field
    // called fDoLayout. This is the one of the four that holds when no source gives it.
    bool fDoLayout() const { return flag(&MSO::DiagramBooleanProperties::fFlag2, &MSO::DiagramBooleanProperties::fUsefFlag2, true); }
    bool fReverse() const { return flag(&MSO::DiagramBooleanProperties::fFlag3, &MSO::DiagramBooleanProperties::fUsefFlag3, false); }
    // Value and companion must carry the same number, here 4; a mismatch would compile, since all
    // these fields are bools.
    bool fDoFormat() const { return flag(&MSO::DiagramBooleanProperties::fFlag4, &MSO::DiagramBooleanProperties::fUsefFlag4, false); }
    // clang-format on

    // Arrays come from the shape alone, or without one from the master.
    IMsoArray fillShadeColorsArray() const { return array(0x0197); }
    // Gives the elements as raw bytes. Before dividing them up by cbElem, mind that 0xFFF0 stands
    // for elements of four bytes, as storedLength() treats it; the number is passed on unchanged.
    IMsoArray pVerticesArray() const { return array(0x0145); }
    // Comes from the same source as pVerticesArray(), because array() chooses between shape and
    // master without looking at the property. Segments of one are thus never combined with
    // vertices of the other.
    IMsoArray pSegmentInfoArray() const { return array(0x0146); }
    // An array that is missing or shorter than its header of six bytes comes back with nElems 0
    // and no data.
    IMsoArray pGuidesArray() const { return array(0x0156); }
    // A wrap polygon that only the master has isn't seen as long as there is a shape.
    IMsoArray pWrapPolygonVerticesArray() const { return array(0x0383); }
    /// The text of a WordArt shape.
    QString gtextUNICODE() const { return text(0x00C0); }
    // Empty when the shape itself names no font; one named by the master isn't looked up.
    QString gtextFont() const { return text(0x00C5); }
    /// The file that a picture is linked to; empty when it has none.
    QString linkedFile() const { return pibFlags() & (fromFile | fromWeb | linkToFile) ? text(0x0105) : QString(); }
    /// What a picture shows, told to those who can't see it.
    QString wzDescription() const { return text(0x0381); }

private:
    // Bits of pibFlags(), any one of which makes linkedFile() read the name. A value of 10 has two
    // of them set and counts as linked; a value of 4 has none and gives an empty string.
    enum PictureSource {
        fromFile = 1,
        fromWeb = 2,
        linkToFile = 8,
    };
    // Reads UTF-16 from the complex data of the shape, up to a zero unit or the end. Without a
    // shape the result is empty, even when there is a master.
    QString text(quint32 property) const;

    // Value is deduced from the member alone and the fallback has a type of its own, so that a
    // plain 0 in the list above fits whatever integer type the field has.
    template<class Property, class Value, class Fallback>
    Value value(Value Property::*member, const Fallback &fallback) const
    {
        // The entry points into the bytes of the record that has it, so nothing is to be freed
        // here.
        const char *entry = find(Property::id);
        // Parsed anew at each call and not kept, so a changed record takes effect at once. Code
        // that needs a value often does better to hold on to it.
        return entry ? readProperty<Property>(entry).*member : Value(fallback);
    }
    /// The first source that says anything about the flag decides.
    template<class Flags> bool flag(bool Flags::*value, bool Flags::*isGiven, bool fallback, bool withDefaults = true) const
    {
        // One entry carries many flags, each with its own companion, so finding the entry isn't
        // enough. If the shape's entry gives only fHidden and the master's gives fPrint, fPrint()
        // must go on to the master. That is why find(), which stops at the first entry, can't be
        // used.
        for (const char *entry : findAll(Flags::id, withDefaults)) {
            // A source without the entry gets default flags, which count as silent as long as
            // their companion fields start out false.
            const Flags flags = entry ? readProperty<Flags>(entry) : Flags();
            // A flag that is given as false ends the search too; otherwise a shape couldn't switch
            // off what its master switches on.
            if (flags.*isGiven)
                return flags.*value;
        }
        return fallback;
    }

    using Entries = std::array<const char *, 3>;
    // The first entry of the three sources, the drawing group included, or null when none has the
    // property.
    const char *find(MSO::PropertyId id) const;
    // The slots are fixed: shape, master, drawing group. A missing source or property leaves null
    // in its slot, so users have to test each one. With withDefaults false the last slot stays
    // null.
    Entries findAll(MSO::PropertyId id, bool withDefaults) const;
    // Splits off the header of six bytes, three numbers of two bytes each, and leaves the rest in
    // data. The element count isn't checked against the bytes that follow, so readers need to
    // limit themselves to data.size().
    IMsoArray array(quint16 property) const;

    // For whole numbers only: the argument becomes the integral part, so fixedPoint(1) as an
    // opacity means fully opaque.
    static MSO::FixedPoint fixedPoint(qint16 number);
    // Puts the level into red, green and blue alike: 0xFF is white, 0x80 a middle grey and 0
    // black. `system` sets fSystemRGB, and `allFlags` the four other flags together.
    static MSO::OfficeArtCOLORREF color(quint8 level, bool system = false, bool allFlags = false);

    // Asked last, and left out where a caller passes withDefaults as false.
    const MSO::OfficeArtDggContainer *m_drawingGroup;
    // Asked for values and flags that the shape lacks, but for arrays only when m_shape is null,
    // and for text not at all.
    const MSO::OfficeArtSpContainer *m_master;
    // When null, shapeType() is NoShape and the texts are empty, while values and flags still come
    // from the other two sources.
    const MSO::OfficeArtSpContainer *m_shape;
};
