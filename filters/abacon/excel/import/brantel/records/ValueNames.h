// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/// What listings say in place of the numbers.
namespace Brantel::Names
{
// clang-format off
constexpr char
    // The workbook
    Substream[] = "5 Workbook, 6 VBModule, 16 Worksheet, 32 Chart, 64 MacroSheet, 256 Workspace",
    HighestProgram[] = "0 HExcel97, 1 HExcel2000, 2 HExcel2002, 3 HExcel2003, 4 HExcel2007, 6 HExcel2010",
    LastProgram[] = "0 LExcel97, 1 LExcel2000, 2 LExcel2002, 3 LExcel2003, 4 LExcel2007, 6 LExcel2010",
    CalcMode[] = "0 Manual, 1 Automatic, -1 SemiAutomatic",
    UpdateLinks[] = "0 PromptUser, 1 DontUpdate, 2 SilentUpdate",
    HideObj[] = "0 ShowAll, 1 ShowPlaceholder, 2 HideAll",
    Feature[] = "2 Protection, 3 IgnoredErrors, 4 SmartTags",
    EncryptionType[] = "0 XORObfuscation, 1 RC4Encryption",

    // Formats
    FontEscapement[] = "0 Normal, 1 Superscript, 2 Subscript",
    FontUnderline[] = "0 None, 1 Single, 2 Double, 33 SingleAccounting, 34 DoubleAccounting",
    FontFamily[] = "0 Unknown, 1 Roman, 2 Swiss, 3 Modern, 4 Script, 5 Decorative",
    HorizontalAlignment[] = "0 General, 1 Left, 2 Centered, 3 Right, 4 Filled, 5 Justified, 6 CenteredSelection, 7 Distributed, 255 Unspecified",
    VerticalAlignment[] = "0 Top, 1 VCentered, 2 Bottom, 3 VJustified, 4 VDistributed",
    ReadingOrder[] = "0 Context, 1 LeftToRight, 2 RightToLeft",
    BorderStyle[] = "0 NoLine, 1 Thin, 2 Medium, 3 Dashed, 4 Dotted, 5 Thick, 6 Double, 7 Hair, 8 MediumDashed, 9 ThinDashDotted, "
                    "10 MediumDashDotted, 11 ThinDashDotDotted, 12 MediumDashDotDotted, 13 SlantedMediumDashDotted",
    FillPattern[] = "0 Null, 1 Solid, 2 MediumGray, 3 DarkGray, 4 LightGray, 5 Horizontal, 6 Vertical, 7 DiagonalDown, 8 DiagonalUp, "
                    "9 DiagonalGrid, 10 ThickDiagonalGrid, 11 ThinHorizontal, 12 ThinVertical, 13 ThinDiagonalDown, 14 ThinDiagonalUp, "
                    "15 ThinGrid, 16 ThinDiagonalGrid, 17 Gray1250, 18 Gray0625",

    // Rules, filters and pages
    ConditionType[] = "1 Function, 2 Formula",
    ConditionFunction[] = "1 Between, 2 Outside, 3 Equal, 4 NotEqual, 5 Greater, 6 Less, 7 GreaterOrEqual, 8 LessOrEqual",
    SuperSubScript[] = "65535 SSS_Ignore, 0 SSS_Normal, 1 SSS_Super, 2 SSS_Sub",
    Underline[] = "0 UL_None, 1 UL_Single, 2 UL_Double, 33 UL_SingleAccounting, 34 UL_DoubleAccounting, 255 UL_Ignore",
    Join[] = "0 JoinAnd, 1 JoinOr",
    TopDirection[] = "0 TopNBottom, 1 TopNTop",
    ValueType[] = "0 UndefinedType, 2 RkNumber, 4 XNumber, 6 String, 8 BoolErr, 12 Blanks, 14 NonBlanks",
    Operation[] = "1 Less, 2 Equal, 3 LEqual, 4 Greater, 5 NotEqual, 6 GEqual",
    ErrorPrintMode[] = "0 ErrorsAsDisplayed, 1 ErrorsAsBlank, 2 ErrorsAsDashes, 3 ErrorsAsNA",

    // Charts
    PrintSize[] = "0 WorkbookDefaults, 1 FillPage, 2 FillPageProportionally, 3 SizeFromChartRecord",
    ErrorDirection[] = "1 XPlus, 2 XMinus, 3 YPlus, 4 YMinus",
    DataType[] = "1 Numeric, 3 Textual",
    AxisLine[] = "0 AxisItself, 1 MajorGridlinesAlongTheAxis, 2 MinorGridlinesAlongTheAxis, 3 WallsAndFloorsOf3DChart",
    LineStyle[] = "0 Solid, 1 Dash, 2 Dot, 3 DashDot, 4 DashDotDot, 5 None, 6 DarkGrayPattern, 7 MediumGrayPattern, 8 LightGrayPattern",
    LineWeight[] = "-1 Hairline, 0 NarrowSingle, 1 MediumDouble, 2 WideTriple",
    FrameType[] = "0 SimpleFrame, 4 ShadowedFrame",
    DefaultText[] = "0 ShowPercent0_or_ShowValue0, 1 ShowPercent1_or_ShowValue1, 2 Scalable0, 3 Scalable1",
    LinkedObject[] = "1 EntireChart, 2 ValueOrVerticalAxis, 3 CategoryOrHorizontalAxis, 4 SeriesOrDatapoints, 7 SeriesAxis, 12 DisplayUnitsLabelsOfAxis";
// clang-format on
}
