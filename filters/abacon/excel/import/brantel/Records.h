// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Record.h"

/// The records with fields at fixed places: for each, its type, its least size and its fields.
namespace Brantel::Records
{
/// Up to 90 texts rise, up to 180 they fall, 255 stands for letters below each other. The old version had a number for each.
inline quint32 oldRotation(quint32 stored)
{
    // Number 1 means letters below each other, 2 rising and 3 falling text. Some callers pass
    // three bits, so 4 to 7 can occur and count as not rotated.
    constexpr quint32 rotations[] = {0, 255, 90, 180};
    return stored < 4 ? rotations[stored] : 0;
}

// Opens a struct that END closes; the lines between are its members. Their initializers run in the
// order of declaration, once Fields has the record, so a member may use one above it but none
// below. Type 0 is for layouts that several record types share, such as Cell or Margin.
#define RECORD(Name, Type, Minimum)           \
    struct Name : Fields {                    \
        static constexpr quint16 type = Type; \
        explicit Name(const Record &record) : Fields(record, Minimum) { }
// Closes the struct. Both macros are undefined at the end of the header, since such short names
// would get in the way elsewhere.
#define END \
    }       \
    ;

// clang-format off
/// Those that are read from front to back.
enum Type : quint16 {
    // These names stand directly in the namespace, next to the structs below. One that is used for
    // both would hide the struct.
    EndOfFile = 0x000A, Header = 0x0014, Footer = 0x0015, ExternCount = 0x0016, ExternSheet = 0x0017, Name = 0x0018,
    VerticalPageBreaks = 0x001A, HorizontalPageBreaks = 0x001B, ExternName = 0x0023, CopiedSheet = 0x0059, CopiedCells = 0x005A, LeftMargin = 0x0026,
    RightMargin = 0x0027, TopMargin = 0x0028, BottomMargin = 0x0029, PrintHeaders = 0x002A, PrintGridlines = 0x002B,
    Continue = 0x003C, Picture = 0x007F, HCenter = 0x0083, VCenter = 0x0084, BoundSheet = 0x0085, Palette = 0x0092, AutoFilter = 0x009E,
    MulRK = 0x00BD, MulBlank = 0x00BE, RString = 0x00D6, MergedCells = 0x00E5, BkHim = 0x00E9, MsoDrawingGroup = 0x00EB,
    MsoDrawing = 0x00EC, SST = 0x00FC, ViewBegin = 0x01AA, ViewEnd = 0x01AB, ExternBook = 0x01AE, RecalcId = 0x01C1, CondFmt = 0x01B0, HLink = 0x01B8, DataValidation = 0x01BE,
    Blank = 0x0201, Label = 0x0204, String = 0x0207, ArrayFormula = 0x0221, DataTable = 0x0236, FormatText = 0x041E,
    OldFormula3 = 0x0206, OldFormula4 = 0x0406, SharedFormula = 0x04BC,
    // Charts
    SeriesText = 0x100D, ChartFormat = 0x1014, LineChart = 0x1018, AreaChart = 0x101A, CrtLine = 0x101C, Axis = 0x101D,
    AxisLine = 0x1021, DefaultText = 0x1024, FontX = 0x1026, Begin = 0x1033, End = 0x1034, PlotArea = 0x1035, Chart3d = 0x103A,
    Radar = 0x103E, RadarArea = 0x1040, AxisParent = 0x1041, SerToCrt = 0x1045, SerParent = 0x104A, IFmt = 0x104E, SIIndex = 0x1065, GelFrame = 0x1066
};

// The workbook
RECORD(BOF, 0x0809, 4)
    quint32 version = u16(0), kind = u16(2), lastSavedBy = bits(12, 8, 4);
    // Values of `kind`. Inside the struct, Chart does not get in the way of the record of that
    // name below.
    enum Kind { Globals = 0x05, VisualBasic = 0x06, Worksheet = 0x10, Chart = 0x20, Macro = 0x40 };
END
RECORD(DateMode, 0x0022, 2) bool is1904 = u16(0); END
RECORD(CodePage, 0x0042, 2) quint32 codePage = u16(0); END
RECORD(Window1, 0x003D, 18) quint32 activeTab = u16(10); END
RECORD(XF, 0x00E0, 16)
    quint32 font = u16(0), numberFormat = u16(2);
    // Neighbouring bits of one number: 5 is a locked style that shows its formulas.
    bool isLocked = flag(4, 0), hidesFormula = flag(4, 1), isStyle = flag(4, 2);
    // Each takes three bits, with the one for wrapping between them: 0x2A means horizontal 2,
    // wrapped, vertical 2.
    quint32 horizontal = bits(6, 0, 3), vertical = bits(6, 4, 3);
    bool wrapsText = flag(6, 3);
    // The newer version has a whole byte for the angle, the older one two bits with a number that
    // needs translating.
    quint32 rotation = isBiff8() ? u8(7) : oldRotation(bits(6, 8, 2));
    // The older version knows neither indentation nor shrinking, so they become 0 and false
    // instead of being read from bytes with another meaning.
    quint32 indentation = isBiff8() ? bits(8, 0, 4) : 0;
    bool shrinks = isBiff8() && flag(8, 4);
    // Four bits for each style in the newer version, three in the older one. There, 0x4321 at byte
    // 10 means left 1, right 2, top 3 and bottom 4.
    quint32 leftStyle = isBiff8() ? bits(10, 0, 4) : bits(12, 3, 3), rightStyle = isBiff8() ? bits(10, 4, 4) : bits(12, 6, 3);
    quint32 topStyle = isBiff8() ? bits(10, 8, 4) : bits(12, 0, 3), bottomStyle = isBiff8() ? bits(10, 12, 4) : bits(10, 6, 3);
    // Colours are numbers of 7 bits, so they stay below 128.
    quint32 leftColor = isBiff8() ? bits(12, 0, 7) : bits(14, 0, 7), rightColor = isBiff8() ? bits(12, 7, 7) : bits(14, 7, 7);
    // In the older version these two share their words with line styles and the pattern, and begin
    // at bit 9 behind them.
    quint32 topColor = isBiff8() ? bits(14, 0, 7) : bits(12, 9, 7), bottomColor = isBiff8() ? bits(14, 7, 7) : bits(10, 9, 7);
    // The colours of the left and right border fill bits 0 to 13 of this word, which leaves two
    // for the diagonals.
    bool hasFalling = isBiff8() && flag(12, 14), hasRising = isBiff8() && flag(12, 15);
    // Read without asking for the version. Whether there is a diagonal at all is told by
    // hasFalling and hasRising, which are false for the older one.
    quint32 diagonalColor = bits(14, 14, 7), diagonalStyle = bits(14, 21, 4);
    // The colours that go with the pattern are in the line below, and their place depends on the
    // version in the same way.
    quint32 pattern = isBiff8() ? bits(14, 26, 6) : bits(10, 0, 6);
    quint32 foreColor = isBiff8() ? bits(18, 0, 7) : bits(8, 0, 7), backColor = isBiff8() ? bits(18, 7, 7) : bits(8, 7, 7);
END
RECORD(Font, 0x0031, 15)
    quint32 height = u16(0), color = u16(4), weight = u16(6), escapement = u16(8), underline = u8(10);
    bool isItalic = flag(2, 1), isStruckOut = flag(2, 3);
    // The offset of the name, not the name itself. Its length varies, so it has to be read from
    // there with a reader.
    static constexpr quint32 name = 14;
END

// Sheets
RECORD(CalcMode, 0x000D, 2) bool isAutomatic = u16(0) != 0; END
RECORD(Cell, 0, 6) quint32 row = u16(0), column = u16(2), xf = u16(4); END // how all records of cells begin
RECORD(BoolErr, 0x0205, 8) quint32 value = u8(6); bool isError = u8(7); END
RECORD(Number, 0x0203, 14) double number = f64(6); END
RECORD(RK, 0x027E, 10) quint32 rk = u32(6); END
RECORD(LabelSST, 0x00FD, 10) quint32 index = u32(6); END
RECORD(Formula, 0x0006, 22)
    double number = f64(6);
    // The result takes bytes 6 to 13. If the last two are 0xFFFF, it is no number, and `number`
    // must not be used.
    bool isNumber = u16(12) != 0xFFFF;
    // These lie over the bytes of `number` and mean something only if isNumber is false.
    quint32 resultKind = u8(6), result = u8(8);
    // The offset where the tokens of the formula begin.
    static constexpr quint32 tokens = 20;
END
RECORD(Row, 0x0208, 16)
    quint32 row = u16(0), height = flag(6, 15) ? 0 : bits(6, 0, 15);
    quint32 outlineLevel = bits(12, 0, 3), xf = bits(14, 0, 12);
    // Bit 15 of the height says that the row has the default one. So 0x80FF gives height 0 without
    // hiding the row, 0x00FF gives 255, and plain 0 hides it.
    bool isCollapsed = flag(12, 4), isHidden = flag(12, 5) || (height == 0 && !flag(6, 15)), hasFormat = flag(12, 7);
END
RECORD(ColInfo, 0x007D, 10)
    quint32 first = u16(0), last = u16(2), width = u16(4), xf = u16(6), outlineLevel = bits(8, 8, 3);
    // In the same word as the outline level: 0x1201 is a hidden, collapsed column of level 2.
    bool isHidden = flag(8, 0), isCollapsed = flag(8, 12);
END
RECORD(DefaultRowHeight, 0x0225, 4) bool isHidden = flag(0, 1); quint32 height = u16(2); END
RECORD(DefaultColWidth, 0x0055, 2) quint32 characters = u16(0); END
RECORD(StandardWidth, 0x0099, 2) quint32 width = u16(0); END // the same in parts of a character, when somebody has set it
RECORD(Window2, 0x023E, 6)
    bool showsFormulas = flag(0, 0), showsGrid = flag(0, 1), isFrozen = flag(0, 3), showsZeros = flag(0, 4), isRightToLeft = flag(0, 6);
    bool showsOutline = flag(0, 7), showsPageBreaks = flag(0, 11);
    quint32 topRow = u16(2), leftColumn = u16(4);
END
RECORD(SheetExt, 0x0862, 20) quint32 tabColor = bits(16, 0, 7); END
RECORD(Zoom, 0x00A0, 4) quint32 numerator = u16(0), denominator = u16(2); END
RECORD(Pane, 0x0041, 8)
    quint32 columns = u16(0), rows = u16(2); // in the left and the upper pane, if these are frozen
    quint32 topRow = u16(4), leftColumn = u16(6); // of the others
END
RECORD(Note, 0x001C, 8) quint32 row = u16(0), column = u16(2), object = u16(6); bool isShown = flag(4, 1); END
RECORD(Obj, 0x005D, 8) quint32 kind = u16(4), id = u16(6); bool belongsToFilter = flag(8, 8); END
RECORD(OldObj, 0x005D, 42) // of the version of 1995
    enum { Line = 1 };
    // Has to stay above the members that depend on it, as lineAt decides where others are read.
    quint32 kind = u16(4);
    bool isHidden = flag(8, 8);
    // In a line these bytes hold its colour, style and weight, so the fill must not be taken from
    // it.
    quint32 fillBackColor = u8(34), fillColor = u8(35), fillPattern = u8(36);
    bool hasAutomaticFill = flag(37, 0);
    // Lines have no fill, and their line fields begin four bytes earlier, where those of other
    // objects have the fill.
    const quint32 lineAt = kind == Line ? 34 : 38;
    quint32 lineColor = u8(lineAt), lineStyle = u8(lineAt + 1), lineWeight = u8(lineAt + 2);
    // Byte 37 for a line and 41 for others, which is the last one that the least size covers.
    bool hasAutomaticLine = flag(lineAt + 3, 0);
    // Both matter for lines only. In other objects byte 40 is the weight of the border.
    quint32 arrow = kind == Line ? bits(38, 0, 4) : 0, firstCorner = u8(40);
    // These places lie behind the least size of 42, so a record can be long enough for the check
    // and still lack them.
    quint32 textLength = u16(44), runBytes = u16(48), horizontal = bits(54, 1, 3), vertical = bits(54, 4, 3);
END
RECORD(TxO, 0x01B6, 18) quint32 horizontal = bits(0, 1, 3), vertical = bits(0, 4, 3), length = u16(10), runBytes = u16(12); END

// Printing
RECORD(Margin, 0, 8) double inches = f64(0); END
RECORD(Switch, 0, 2) bool isOn = u16(0) & 1; END // HCENTER, VCENTER, PRINTHEADERS, PRINTGRIDLINES
RECORD(WsBool, 0x0081, 2) bool fitsToPages = flag(0, 8); END
RECORD(HeadingSettings, 0x089C, 30) bool areAligned = flag(28, 3); END // with the cells; older programs have none
RECORD(Setup, 0x00A1, 34)
    quint32 paper = u16(0), scale = u16(2), pagesAcross = u16(6), pagesDown = u16(8);
    // Signed, unlike its neighbours, and of use only together with hasFirstPage.
    qint32 firstPage = s16(4);
    // The two that begin with "lacks" turn the meaning around: if set, the paper or the
    // orientation stored here says nothing.
    bool isLeftToRight = flag(10, 0), isPortrait = flag(10, 1), lacksPaper = flag(10, 2), lacksOrientation = flag(10, 6), hasFirstPage = flag(10, 7);
    double headerMargin = f64(16), footerMargin = f64(24); // inches
END

// Conditional formats
RECORD(CF, 0x01B1, 12)
    quint32 kind = u8(0), comparison = u8(1), firstBytes = u16(2), secondBytes = u16(4);
    // What the rule leaves alone
    bool keepsForeColor = flag(6, 17), keepsBackColor = flag(6, 18), keepsPattern = flag(6, 16);
    // Bits 16 to 18 of the number at byte 6 tell what the rule keeps, bits 25 to 30 which parts it
    // brings along.
    bool hasNumberFormat = flag(6, 25), hasFont = flag(6, 26), hasAlignment = flag(6, 27), hasBorders = flag(6, 28);
    bool hasPattern = flag(6, 29), hasProtection = flag(6, 30), hasFormatText = flag(10, 0);
    // The offset of the first part that the flags announce. Where a later part begins depends on
    // which ones come before it.
    static constexpr quint32 blocks = 12;
END
RECORD(CFFont, 0, 118)
    quint32 style = u32(68), weight = u16(72), escapement = u16(74), underline = u8(76);
    // Signed, so that 0xFFFFFFFF becomes -1 and cannot be taken for a number of the palette.
    qint32 color = qint32(u32(80));
    // Two bits of the same number as `style`: 0x82 is italic and struck out.
    bool isItalic = flag(68, 1), isStruckOut = flag(68, 7);
    // The first two use the same bits as the styles they belong to, 20 bytes further on. The other
    // two are whole numbers, of which anything but 0 counts as true.
    bool keepsStyle = flag(88, 1), keepsStrikeout = flag(88, 7), keepsUnderline = u32(96), keepsWeight = u32(100);
END
RECORD(CFPattern, 0, 4) quint32 pattern = bits(0, 10, 6), foreColor = bits(2, 0, 7), backColor = bits(2, 7, 7); END

// Charts
RECORD(Chart, 0x1002, 16)
    double x = s16(2) + u16(0) / 65536.0, y = s16(6) + u16(4) / 65536.0;
    // Fixed point with the fraction in the lower word and a signed whole part above it. 100 and
    // 0x8000 give 100.5; -1 and 0x8000 give -0.5, as the fraction is added in either case.
    double width = s16(10) + u16(8) / 65536.0, height = s16(14) + u16(12) / 65536.0;
END
RECORD(Series, 0x1003, 12)
    quint32 xType = u16(0), xCount = u16(4), yCount = u16(6), bubbleSizeCount = u16(10);
END
RECORD(DataFormat, 0x1006, 6) quint32 point = u16(0), series = u16(2), order = u16(4); END
RECORD(LineFormat, 0x1007, 12)
    quint32 red = u8(0), green = u8(1), blue = u8(2), style = u16(4), weight = u16(6);
    bool isAutomatic = flag(8, 0), showsAxis = flag(8, 2);
END
RECORD(MarkerFormat, 0x1009, 12)
    quint32 red = u8(0), green = u8(1), blue = u8(2), kind = u16(8);
    bool isAutomatic = flag(10, 0);
    quint32 size = u32(16); // in twips; 0 in old files
END
RECORD(AreaFormat, 0x100A, 12)
    quint32 red = u8(0), green = u8(1), blue = u8(2), backRed = u8(4), backGreen = u8(5), backBlue = u8(6), pattern = u16(8);
    bool isAutomatic = flag(10, 0);
END
RECORD(PieFormat, 0x100B, 2) qint32 explosion = s16(0); END
RECORD(AttachedLabel, 0x100C, 2)
    bool value = flag(0, 0), percent = flag(0, 1), categoryAndPercent = flag(0, 2), category = flag(0, 4), seriesName = flag(0, 6);
END
RECORD(Bar, 0x1017, 6)
    qint32 distance = s16(0), gapWidth = s16(2); // percent of a bar; overlapping bars have a negative distance
    bool isTransposed = flag(4, 0), isStacked = flag(4, 1), isPercent = flag(4, 2);
END
RECORD(LineOrArea, 0, 2) bool isStacked = flag(0, 0), isPercent = flag(0, 1); END
RECORD(Pie, 0x1019, 4) quint32 startAngle = u16(0), holeSize = u16(2); END
RECORD(Scatter, 0x101B, 6)
    quint32 sizeRatio = u16(0), sizeKind = u16(2);
    bool hasBubbles = flag(4, 0), showsNegative = flag(4, 1);
END
RECORD(Surface, 0x103F, 2) bool isFilled = flag(0, 0); END
RECORD(Identifier, 0, 2) quint32 id = u16(0); END // records that are one number
RECORD(ValueRange, 0x101F, 41)
    double minimum = f64(0), maximum = f64(8), majorInterval = f64(16), crossing = f64(32);
    // One flag for each number above; if it is set, the program chooses that value itself. Bit 3
    // and the bytes from 24 to 31 are not read. The flags are the reason for the odd least size of
    // 41.
    bool autoMinimum = flag(40, 0), autoMaximum = flag(40, 1), autoMajorInterval = flag(40, 2), autoCrossing = flag(40, 4);
    bool isLogarithmic = flag(40, 5), isReversed = flag(40, 6), isCrossedAtEnd = flag(40, 7);
END
RECORD(CatSerRange, 0x1020, 8) bool isBetween = flag(6, 0), isCrossedAtEnd = flag(6, 1), isReversed = flag(6, 2); END
RECORD(ChartLegend, 0x1015, 20) quint32 x = u32(0), y = u32(4), place = u8(16); END
RECORD(AxcExt, 0x1062, 18) bool isDateAxis = flag(16, 4), findsDates = flag(16, 7); END
RECORD(Tick, 0x101E, 3)
    quint32 majorMarks = u8(0), minorMarks = u8(1), labels = u8(2), rotation = isBiff8() ? u16(28) : oldRotation(bits(24, 2, 3));
    // A record of fewer than 26 bytes ends before the flags, and its labels then count as turned
    // when needed.
    bool isTurnedAsNeeded = size() < 26 || flag(24, 5);
END
RECORD(Text, 0x1025, 26)
    bool isDeleted = flag(24, 6);
    // The newer version has the angle itself at byte 30, the older one a number of three bits
    // among the flags at byte 24. Bytes 28 and 30 lie behind the least size.
    quint32 labelPosition = bits(28, 0, 4), rotation = isBiff8() ? u16(30) : oldRotation(bits(24, 8, 3));
END
RECORD(ObjectLink, 0x1027, 6) quint32 target = u16(0), series = u16(2), point = u16(4); END
RECORD(Frame, 0x1032, 4) bool autoSize = flag(2, 0), autoPosition = flag(2, 1); END
RECORD(Pos, 0x104F, 20)
    quint32 topLeftMode = u16(0), bottomRightMode = u16(2);
    // The values stand four bytes apart, but just the lower two of each are read, with their sign:
    // 0xFFEC is -20.
    qint32 x1 = s16(4), y1 = s16(8), x2 = s16(12), y2 = s16(16);
END
RECORD(DataLink, 0x1051, 8)
    quint32 dataId = u8(0), sourceType = u8(1), numberFormat = u16(4);
    // Tells whether the numberFormat above applies.
    bool hasOwnFormat = flag(2, 0);
    // The offset where the part of varying length begins; the least size includes its first two
    // bytes.
    static constexpr quint32 tokens = 6;
END
// clang-format on
#undef RECORD
#undef END
}
