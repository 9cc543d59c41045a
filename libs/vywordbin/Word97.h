// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>
#include <QVector>
#include <tuple>

/**
 * The property records of a Word document, with the field names of the published format.
 *
 * Lengths are in twips. Colours are 0x00RRGGBB, or `automaticColor`.
 */
namespace WordBin::Word97
{
constexpr quint32 automaticColor = 0xFF000000;

/// A font.
struct FFN {
    QString name;
    quint8 ff = 0; ///< 1 roman, 2 swiss, 3 modern, 4 script, 5 decorative.
    quint8 chs = 0; ///< 2 = signs in place of letters.
};

/// A border line.
struct BRC {
    quint8 brcType = 0;
    quint8 dptLineWidth = 0; ///< In eighths of a point.
    quint8 dptSpace = 0; ///< In points.
    quint32 cv = automaticColor;

    bool operator==(const BRC &other) const { return brcType == other.brcType && dptLineWidth == other.dptLineWidth && cv == other.cv; }
};

/// A shading: a pattern `ipat` of the fore colour on the back colour.
struct SHD {
    quint32 cvFore = automaticColor;
    quint32 cvBack = automaticColor;
    quint16 ipat = 0;

    bool isShdAuto() const { return cvFore == automaticColor && cvBack == automaticColor && ipat == 0; }
    bool isShdNil() const { return ipat == 0xFFFF; }
    bool operator==(const SHD &other) const { return cvFore == other.cvFore && cvBack == other.cvBack && ipat == other.ipat; }
};

/// Who has put text in or taken it out, and when.
struct Revision {
    bool isMade = false;
    quint16 author = 0; ///< Its number among the parser's revision authors.
    quint32 time = 0; ///< Minute, hour, day, month and year since 1900, from the lowest bit on.
};

/// Character properties.
struct CHP {
    quint16 istd = 10;
    quint16 ftcAscii = 0;
    quint16 ftcFE = 0; ///< For East Asian text, which shares size and weight with the Latin one.
    quint16 ftcBi = 0; ///< For text from right to left, which has all of its own.
    quint16 hps = 20; ///< Size in half points.
    quint16 hpsBi = 20;
    quint16 lid = 0; ///< The language, 0 = not said.
    quint16 lidFE = 0;
    quint16 lidBi = 0;
    qint16 hpsPos = 0; ///< How far the text is raised.
    quint16 wCharScale = 100;
    quint8 kul = 0;
    quint8 iss = 0;
    quint8 icoHighlight = 0;
    qint32 dxaSpace = 0;
    bool fSpec = false;
    bool fVanish = false;
    bool fHighlight = false;
    bool fBold = false;
    bool fItalic = false;
    bool fBoldBi = false;
    bool fItalicBi = false;
    bool fStrike = false;
    bool fDStrike = false;
    bool fCaps = false;
    bool fSmallCaps = false;
    bool fShadow = false;
    bool fImprint = false;
    bool fEmboss = false;
    bool fOutline = false;
    bool fTNY = false;
    bool fTNYCompress = false;
    quint32 cv = automaticColor;
    quint32 cvUl = automaticColor;
    SHD shd;
    BRC brc; ///< Around the text.
    Revision inserted, deleted;
};

/// All that says what text looks like.
inline constexpr auto looksOfText = std::make_tuple(
    &CHP::ftcAscii, &CHP::ftcFE, &CHP::ftcBi, &CHP::hps, &CHP::hpsBi, &CHP::lid, &CHP::lidFE, &CHP::lidBi, &CHP::hpsPos, &CHP::wCharScale, &CHP::kul, &CHP::iss,
    &CHP::icoHighlight, &CHP::dxaSpace, &CHP::fVanish, &CHP::fHighlight, &CHP::fBold, &CHP::fItalic, &CHP::fBoldBi, &CHP::fItalicBi, &CHP::fStrike, &CHP::fDStrike,
    &CHP::fCaps, &CHP::fSmallCaps, &CHP::fShadow, &CHP::fImprint, &CHP::fEmboss, &CHP::fOutline, &CHP::fTNY, &CHP::fTNYCompress, &CHP::cv, &CHP::cvUl, &CHP::shd, &CHP::brc);

/// A tab stop.
struct TBD {
    qint32 dxaTab = 0;
    quint8 jc = 0;
    quint8 tlc = 0;

    bool operator==(const TBD &other) const { return dxaTab == other.dxaTab && jc == other.jc && tlc == other.tlc; }
};

/// Line spacing: lines of 240 with `fMultLinespace`, else twips (negative: exactly).
struct LSPD {
    qint16 dyaLine = 240;
    qint16 fMultLinespace = 1;
};

/// A drop cap: its kind and the lines it takes.
struct DCS {
    quint8 fdct = 0;
    quint8 lines = 0;
};

/// Paragraph properties.
struct PAP {
    quint16 istd = 0;
    quint16 dyaHeight = 0;
    qint16 ilfo = 0;
    quint8 ilvl = 0;
    qint8 lvl = -1; ///< Of headings from 0 on, 9 = no heading; -1 = as the style's place in the sheet says.
    quint8 jc = 0;
    quint8 fBiDi = 0;
    quint8 pcVert = 0;
    quint8 pcHorz = 0;
    SHD shd;
    LSPD lspd;
    DCS dcs;
    qint32 dxaLeft = 0;
    qint32 dxaRight = 0;
    qint32 dxaLeft1 = 0;
    qint32 dyaBefore = 0;
    qint32 dyaAfter = 0;
    qint32 dxaFromText = 0;
    qint32 dxaAbs = 0;
    qint32 dyaAbs = 0;
    qint32 dxaWidth = 0;
    bool fDyaBeforeAuto = false;
    bool fDyaAfterAuto = false;
    bool fKeep = false;
    bool fKeepFollow = false;
    bool fPageBreakBefore = false;
    bool fNoLnn = false; ///< Its lines aren't counted.
    bool fInTable = false;
    BRC brcTop, brcBottom, brcLeft, brcRight;
    QVector<TBD> rgtbd;

    int itbdMac() const { return rgtbd.size(); }
};

/// A column of text, with the space behind it.
struct SCOL {
    qint32 dxaWidth = 0;
    qint32 dxaSpace = 0;
};

/// Section properties.
struct SEP {
    quint8 bkc = 2; ///< 0 continuous, 1 column, 2 page, 3 even page, 4 odd page.
    quint8 dmOrientPage = 1; ///< 2 = landscape.
    quint8 pgbApplyTo = 0;
    quint8 pgbOffsetFrom = 0;
    quint8 nfcPgn = 0; ///< Format of the page numbers.
    quint16 pgnStart = 0; ///< Their first one, if they start anew.
    bool fPgnRestart = false;
    bool fTitlePage = false;
    bool fLBetween = false;
    quint16 ccolM1 = 0;
    quint16 nLnnMod = 0; ///< Every how many lines a number stands; 0 = never.
    quint8 lnc = 0; ///< Where they begin anew: 0 on each page, 1 here, 2 nowhere.
    quint16 clm = 0; ///< Whether lines keep to a grid, as in East Asian texts; 0 = none.
    quint16 dyaLinePitch = 0; ///< The height of its lines.
    qint32 dxaColumns = 720; ///< The space between columns, if all are alike.
    bool fEvenlySpaced = true;
    QVector<SCOL> rgscol; ///< The columns, if they differ.
    qint32 xaPage = 12240;
    qint32 yaPage = 15840;
    qint32 dxaLeft = 1800;
    qint32 dxaRight = 1800;
    qint32 dyaTop = 1440;
    qint32 dyaBottom = 1440;
    qint32 dyaHdrTop = 720;
    qint32 dyaHdrBottom = 720;
    BRC brcTop, brcLeft, brcBottom, brcRight;
};

/// A table cell, with its borders and margins as they finally apply.
struct TC {
    bool fFirstMerged = false;
    bool fMerged = false;
    bool fVertMerge = false;
    bool fVertRestart = false;
    quint8 vertAlign = 0; ///< 0 top, 1 middle, 2 bottom.
    quint8 textFlow = 0; ///< 1 and 5: lines run down, the first one on the right; 3: up, the first one on the left.
    SHD shd;
    BRC brcTop, brcLeft, brcBottom, brcRight, brcTL2BR, brcTR2BL;
    qint32 dxaLeft = 0; ///< The margins.
    qint32 dyaTop = 0;
    qint32 dxaRight = 0;
    qint32 dyaBottom = 0;
};

/// Table row properties.
struct TAP {
    int itcMac = 0;
    QVector<qint32> rgdxaCenter; ///< The cells' edges, one more than there are cells.
    QVector<TC> rgtc;
    BRC rgbrcTable[6]; ///< Top, left, bottom, right, inside horizontal, inside vertical.
    qint32 dyaRowHeight = 0; ///< Negative: exactly this height.
    qint32 dxaAbs = 0;
    qint32 dyaAbs = 0;
    qint32 dxaFromText = 0;
    qint32 dyaFromText = 0;
    qint32 dxaFromTextRight = 0;
    qint32 dyaFromTextBottom = 0;
    bool fCantSplit = false;
    bool fTableHeader = false;
    bool fBiDi = false;
    bool fWrap = false;
    quint8 jc = 0;
    quint8 pcVert = 0;
    quint8 pcHorz = 0;
};

/// The head of a picture in the data stream.
struct PICF {
    quint32 lcb = 0; ///< The picture's length with this head.
    quint16 cbHeader = 0;
    struct {
        quint16 mm = 0;
    } mfp;
    quint16 dxaGoal = 0;
    quint16 dyaGoal = 0;
    qint32 dxaCrop = 0; ///< What is cut off at the left and right.
    qint32 dyaCrop = 0;
    quint16 mx = 0; ///< Scale in tenths of a percent.
    quint16 my = 0;
    BRC brcTop, brcLeft, brcBottom, brcRight;
};

/// The place of a floating drawing.
struct FSPA {
    qint32 spid = 0;
    qint32 xaLeft = 0;
    qint32 yaTop = 0;
    qint32 xaRight = 0;
    qint32 yaBottom = 0;
    quint8 bx = 0;
    quint8 by = 0;
    quint8 wr = 0;
    quint8 wrk = 0;
    bool fBelowText = false;
};

/// Document properties.
struct DOP {
    quint16 dxaTab = 0;
    quint16 nFtn = 0;
    quint16 nEdn = 0;
    quint16 nfcFtnRef = 0;
    quint16 nfcEdnRef = 0;
    quint8 fpc = 0;
    quint8 rncFtn = 0;
    bool fFacingPages = false;
    bool fMirrorMargins = false; ///< The left margin is that towards the fold.
    bool fRevMarking = false; ///< Changes go on being tracked,
    bool fRMView = false; ///< and are to be seen.
    bool fExpShRtn = false; ///< Lines that were ended by hand are justified like all others.
    bool fPrintMet = false; ///< The printer tells how wide letters are.
    bool fNoLeading = false; ///< Lines lie as close as their letters allow.
    bool fDontUseHTMLAutoSpacing = true; ///< The spaces below and above neighbours add up; else the larger one counts.
    bool hasLineNumbers = false; ///< In one of its sections.
};

/// The file information block.
struct FIB {
    quint16 nFib = 0;
    quint32 fcDggInfo = 0;
    quint32 lcbDggInfo = 0;
    quint32 ccpText = 0;
    quint32 ccpFtn = 0;
};

/// A field mark; `flt` tells the kind of field, 0 when the file doesn't.
struct FLD {
    quint8 flt = 0;
    bool isLocked = false; ///< Said where it ends: nobody computes it anew.
};
}
