// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Charting.h>

#include <memory>
#include <QBrush>
#include <QColor>
#include <QMap>
#include <QPen>
#include <QRect>
#include <QStringList>
#include <QVector>
#include <vector>

/// A workbook as the file has it. Rows and columns count from 0, lengths are in points.
namespace Brantel
{
struct FontFormat {
    QString family = QStringLiteral("Arial");
    double size = 10;
    QColor color;
    bool bold = false, italic = false, underline = false, strikeout = false;
    bool doubleUnderline = false, outline = false, shadow = false;
    bool subscript = false, superscript = false;
};

struct Format {
    enum Horizontal {
        General,
        Left,
        Center,
        Right,
        Fill,
        Justify,
        CenterAcross,
        Distributed,
    };
    enum Vertical {
        Top,
        Middle,
        Bottom,
        VJustify,
        VDistributed,
    };
    enum ReadingOrder {
        AsText,
        LeftToRight,
        RightToLeft,
    };
    enum Border {
        LeftBorder,
        RightBorder,
        TopBorder,
        BottomBorder,
        FallingDiagonal,
        RisingDiagonal,
        BorderCount,
    };

    QString valueFormat = QStringLiteral("General");
    FontFormat font;
    int horizontal = General, vertical = Bottom;
    int readingOrder = AsText;
    int indentation = 0;
    int angle = 0; ///< Degrees, counter-clockwise.
    bool wraps = false, isStacked = false, shrinks = false;
    bool isLocked = true, hidesFormula = false;
    QPen borders[BorderCount];
    QColor backgroundColor;
    QBrush background;
};

/// Parts of a text with a font of their own: where each begins, and the font's number.
using FontRuns = QVector<QPair<int, int>>;

struct Text {
    QString text;
    FontRuns runs;
};

struct Value {
    enum Type : quint8 {
        Empty,
        Boolean,
        Number,
        String,
        Error,
    };
    Type type = Empty;
    double number = 0;
    QString text;
};

struct Cell {
    int row = 0;
    quint16 column = 0, xf = 0;
    int sharedString = -1; ///< Where the text has fonts of its own.
    Value value;
    QString formula; ///< In ODF's notation, without "=".
};

struct Row {
    int row = 0;
    double height = 0;
    int xf = -1, outlineLevel = 0;
    bool isHidden = false, isCollapsed = false;
};

struct Columns {
    int first = 0, last = 0;
    double width = 0;
    int xf = 0, outlineLevel = 0;
    bool isHidden = false, isCollapsed = false;
};

struct Note {
    QString text;
    bool isShown = false; ///< Always, not only under the mouse.
    int object = -1; ///< The index of its box among the sheet's objects; -1: old versions have none.
};

struct Hyperlink {
    QRect cells;
    QString text, location;
};

struct Condition {
    enum Comparison {
        Formula = 0,
        Between,
        Outside,
        Equal,
        NotEqual,
        Greater,
        Less,
        GreaterOrEqual,
        LessOrEqual,
    };
    int comparison = Formula;
    Value first, second; ///< Constants.
    QString formula, secondFormula; ///< Of a formula rule, or what a comparison reads in place of the constants.

    // What it changes
    QColor fontColor, background;
    int bold = -1, italic = -1, underline = -1, strikeout = -1; ///< -1: nothing.
};

struct ConditionalFormat {
    QVector<QRect> cells;
    QVector<Condition> conditions;
};

struct FilterCondition {
    enum Comparison {
        Less = 1,
        Equal,
        LessOrEqual,
        Greater,
        NotEqual,
        GreaterOrEqual,
        SmallestValues,
        LargestValues,
        SmallestShare,
        LargestShare,
    };
    int field = 0;
    int comparison = Equal;
    bool isOr = false; ///< Joined with the one before it.
    bool isNumber = false;
    QString text;
};

struct Validation {
    enum Kind {
        Any,
        Integer,
        Decimal,
        List,
        Date,
        Time,
        TextLength,
        Custom,
    };
    enum Comparison {
        Between,
        Outside,
    }; ///< Those with two bounds.
    QVector<QRect> cells;
    int kind = Any, comparison = 0, errorStyle = 0;
    bool allowsEmpty = false, showsPrompt = false, showsError = false, isTextList = false, hidesList = false;
    QString promptTitle, prompt, errorTitle, error;
    QString first, second; ///< Formulas; for a text list its entries, with a zero character between them.
};

struct Sheet;

/// What an OBJ record stands for, in the order of the shapes that have client data.
struct DrawingObject {
    enum Kind {
        // clang-format off
        Group = 0, Chart = 5, Button = 7, Picture = 8, CheckBox = 11, RadioButton = 12, EditBox = 13, SpinBox = 16, ScrollBar = 17, ListBox = 18, GroupBox = 19, DropDown = 20, Note = 25
    };
    // clang-format on
    /// Whether it is a control that is more than its text.
    bool isControl() const { return kind == Button || kind == EditBox || (kind >= SpinBox && kind <= DropDown); }

    int kind = Group, id = 0;
    bool isPrinted = true;
    quint32 file = 0; ///< The number of the file that a picture stands for; 0 for none.
    Text text;
    QString entries; ///< The cells from which a list takes them, as in ODF's formulas.
    int firstEntry = 0, shownEntries = 0; ///< Those that it shows.
    int horizontalAlignment = 0, verticalAlignment = 0; ///< 1 to 3: from left or top.
    int textRotation = 0; ///< 1: letter below letter, 2: upwards, 3: downwards.
    std::unique_ptr<Sheet> chartSheet; ///< That a chart fills, with what people have drawn on it.
};

struct PageSetup {
    double leftMargin = 54, rightMargin = 54, topMargin = 72, bottomMargin = 72;
    double headerMargin = 36, footerMargin = 36; ///< The others are where the cells begin.
    QString header, footer;
    bool alignsHeadings = false; ///< With the cells; else they are as far from the edge of the paper as usual.
    bool isKnown = false, isPortrait = true, isLeftToRight = false, fitsToPages = false;
    bool centersHorizontally = false, centersVertically = false, printsGrid = false, printsHeaders = false, printsNotes = false;
    int paper = 0, scale = 100, pagesAcross = 1, pagesDown = 1;
    int firstPage = -1; ///< Its number; -1: the one that follows the sheet before.
    QVector<int> rowBreaks, columnBreaks; ///< The first line of each new page.
    QVector<QRect> areas;
    QPair<int, int> repeatedRows{-1, -1}, repeatedColumns{-1, -1};
};

/// What keeps people from changing a sheet, or which sheets there are.
struct Protection {
    bool isOn = false;
    quint16 passwordSum = 0; ///< 0: no password.
    // What people may do in a protected sheet all the same
    bool selectsLocked = true, selectsUnlocked = true;
    bool insertsColumns = false, insertsRows = false, deletesColumns = false, deletesRows = false;
};

struct Sheet {
    QString name;
    QString sourceFile, sourceName; ///< Of one that only holds what formulas have read in another workbook.
    bool isVisible = true, calculatesItself = true;
    bool iterates = false; ///< Over circles of formulas.
    int mostIterations = 100;
    double iterationDifference = 0.001; ///< The last one changes no result by more.
    bool isRightToLeft = false, showsGrid = true, showsZeros = true, showsHeaders = true, showsPageBreaks = false, showsFormulas = false;
    bool showsOutline = true; ///< The signs that fold groups of lines.
    QColor tabColor;
    int zoom = 100; ///< Of the window, percent.
    QPoint firstVisibleCell;
    QPoint frozenCells; ///< As many columns and rows from there on stay in place.
    QPoint splitAt; ///< Else where the window is divided into parts that move by themselves, in pixels.
    QPoint firstMovingCell; ///< The first visible one behind them.
    double defaultRowHeight = 12.75, defaultColumnWidth = 48;
    bool hidesEmptyRows = false; ///< Those that `rows` lacks.

    std::vector<Cell> cells; ///< In the order of the file: by rows, mostly.
    std::vector<Row> rows;
    std::vector<Columns> columns;
    QVector<QRect> mergedCells;
    QVector<QRect> arrayFormulas;
    QVector<Hyperlink> links;
    QMap<QPair<int, int>, Note> notes; ///< By row and column.
    std::vector<ConditionalFormat> conditionalFormats;
    std::vector<Validation> validations;
    QVector<QRect> filterRanges; ///< They stay in the file when the filter is switched off.
    bool isFiltered = false;
    QVector<FilterCondition> filter;
    PageSetup page;

    QByteArray drawing; ///< The bytes of its OfficeArt container.
    std::vector<DrawingObject> objects;
    std::unique_ptr<Charting::Chart> chart; ///< That the sheet shows in place of cells.
    QByteArray background; ///< The picture behind the cells, as a bitmap file.
    Protection protection;
};

struct NamedArea {
    QString name, address; ///< "Sheet1.$A$1:.$B$2"
};

struct NamedFormula {
    QString name, formula; ///< Written for nameCell.
};

class Workbook
{
public:
    Workbook();

    /// The colour with a number of the format; invalid when there is none.
    QColor color(int index) const;
    QColor fontColor(int index) const; ///< Invalid for the automatic one, which differs from screen to screen.
    const FontFormat &font(int index) const; ///< There is no font 4.

    std::vector<std::unique_ptr<Sheet>> sheets;
    QVector<QColor> palette; ///< From colour 8 on.
    QVector<FontFormat> fonts;
    QVector<Format> formats; ///< By the number that cells have.
    QVector<Text> strings;
    QVector<NamedArea> namedAreas;
    QVector<NamedFormula> namedFormulas;
    QByteArray summary; ///< The stream with title, author and dates.
    QByteArray moreSummary; ///< That with the properties that users have named.
    QMap<quint32, QByteArray> files; ///< Of other programs, by number.
    QByteArray drawingGroup; ///< The bytes of the OfficeArt container with all pictures.
    QString folder; ///< Where the file lies.
    QByteArray oldPictures; ///< What will become the container, in workbooks that have none.
    int oldPictureCount = 0;
    Protection protection; ///< Of the list of sheets.
    int activeSheet = 0;
    int generation = -1; ///< 0: the version of 1995 … 6: that of 2010.
    bool is1904 = false;
    bool calculatesAsShown = false; ///< With rounded numbers.
    bool isCalculated = false; ///< Else formulas may have any result: whoever wrote them never calculates.
    bool isComplete = true; ///< False when the file ends too early.
    int lostFormulas = 0; ///< That only left their results.
    int lostTexts = 0; ///< Of cells that are empty now.
    int macPictures = 0; ///< In the format of old Macintoshes, which nobody can show.
    int lostDrawings = 0; ///< Read up to the damage. The pictures of all sheets are one.
};
}
