// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GlobalsHandler.h"

#include "FileLinks.h"
#include "LocalFormat.h"

#include <CodePage.h>

#include <algorithm>
#include <iterator>
#include <limits>
#include <QRegularExpression>
#include <QTextCodec>

namespace Brantel
{
namespace
{
// Those with "" have no fixed meaning, or one that depends on the country.
// clang-format off
constexpr const char *builtInFormats[] = {
    "General", "0", "0.00", "#,##0", "#,##0.00",
    "\"$\"#,##0_);(\"$\"#,##0)", "\"$\"#,##0_);[Red](\"$\"#,##0)",
    "\"$\"#,##0.00_);(\"$\"#,##0.00)", "\"$\"#,##0.00_);[Red](\"$\"#,##0.00)",
    "0%", "0.00%", "0.00E+00", "# ?/?", "# ?\?/?\?", "M/D/YYYY", "D-MMM-YY", "D-MMM", "MMM-YY",
    "h:mm AM/PM", "h:mm:ss AM/PM", "h:mm", "h:mm:ss", "M/D/YYYY h:mm",
    "", "", "", "", "", "", "", "", "", "", "", "", "", "",
    "#,##0_);(#,##0)", "#,##0_);[Red](#,##0)", "#,##0.00_);(#,##0.00)", "#,##0.00_);[Red](#,##0.00)",
    "_(* #,##0_);_(* (#,##0);_(* \"-\"_);_(@_)", "_(\"$\"* #,##0_);_(\"$\"* (#,##0);_(\"$\"* \"-\"_);_(@_)",
    "_(* #,##0.00_);_(* (#,##0.00);_(* \"-\"?\?_);_(@_)", "_(\"$\"* #,##0.00_);_(\"$\"* (#,##0.00);_(\"$\"* \"-\"?\?_);_(@_)",
    "mm:ss", "[h]:mm:ss", "mm:ss.0", "##0.0E+0", "@",
};
// clang-format on

/// Dates and times of East Asian versions, which write them in their own way.
const char *eastAsianFormat(int index)
{
    const bool isTime = index == 32 || index == 33;
    const bool isKnown = (index >= 27 && index <= 36) || (index >= 50 && index <= 58);
    return isTime ? "h:mm" : (isKnown ? "YYYY/M/D" : "");
}

// clang-format off
constexpr const char *builtInNames[] = {
    "Consolidate_Area", "Auto_Open", "Auto_Close", "Extract", "Database", "Criteria", "Print_Area", "Print_Titles",
    "Recorder", "Data_Form", "Auto_Activate", "Auto_Deactivate", "Sheet_Title", "_FilterDatabase",
};
// clang-format on

struct BorderStyle {
    Qt::PenStyle style;
    double width;
};
// clang-format off
constexpr BorderStyle borderStyles[] = {
    {Qt::NoPen, 0}, {Qt::SolidLine, 0.75}, {Qt::SolidLine, 1.5}, {Qt::DashLine, 0.75}, {Qt::DotLine, 0.75}, {Qt::SolidLine, 2.25},
    {Qt::CustomDashLine, 2.25} /* double */, {Qt::DotLine, 0.1}, {Qt::DashLine, 1.5}, {Qt::DashDotLine, 0.75}, {Qt::DashDotLine, 1.5},
    {Qt::DashDotDotLine, 0.75}, {Qt::DashDotDotLine, 1.5}, {Qt::DashDotLine, 1.5},
};

constexpr Qt::BrushStyle patterns[] = {
    Qt::NoBrush, Qt::SolidPattern, Qt::Dense4Pattern, Qt::Dense3Pattern, Qt::Dense5Pattern, Qt::HorPattern, Qt::VerPattern,
    Qt::FDiagPattern, Qt::BDiagPattern, Qt::DiagCrossPattern, Qt::Dense2Pattern, Qt::HorPattern, Qt::VerPattern,
    Qt::FDiagPattern, Qt::BDiagPattern, Qt::CrossPattern, Qt::DiagCrossPattern, Qt::Dense6Pattern, Qt::Dense7Pattern,
};
// clang-format on

constexpr quint16 usualFormat = 15; // of cells that nobody has formatted
constexpr int boldFrom = 501; // of the weight of fonts

QPen borderPen(int style, const QColor &color)
{
    const BorderStyle &known = borderStyles[style < int(std::size(borderStyles)) ? style : 1];
    return known.style == Qt::NoPen ? QPen(Qt::NoPen) : QPen(color, known.width, known.style);
}

QRect rectOf(const QString &reference)
{
    static const QRegularExpression pattern("\\.\\$?([A-Z]+)\\$?(\\d+)(?::\\.\\$?([A-Z]+)\\$?(\\d+))?$");
    const QRegularExpressionMatch match = pattern.match(reference);
    if (!match.hasMatch())
        return QRect();
    const auto column = [&](int capture) {
        int number = 0;
        for (const QChar c : match.captured(capture))
            number = 26 * number + c.unicode() - 'A' + 1;
        return number - 1;
    };
    const QPoint first(column(1), match.captured(2).toInt() - 1);
    return QRect(first, match.capturedLength(3) > 0 ? QPoint(column(3), match.captured(4).toInt() - 1) : first);
}
}

/// "_xlfn.IFS": functions that are newer than the file format. Those that ODF doesn't have itself got a prefix there.
static QString odfFunction(const QString &stored)
{
    static const QRegularExpression mark("^_xlfn(?:odf)?\\.(?:_xlws\\.)?");
    // clang-format off
    static const QHash<QString, QString> renamed = {
        {"BINOM.DIST.RANGE", "B"}, {"ERROR.TYPE", "ERROR.TYPE"}, {"FORMULATEXT", "FORMULA"}, {"SKEW.P", "SKEWP"},
    };
    static const QSet<QString> standard = {
        "ACOT", "ACOTH", "ARABIC", "AVERAGEIF", "AVERAGEIFS", "BASE", "BITAND", "BITLSHIFT", "BITOR", "BITRSHIFT", "BITXOR", "CHISQDIST", "CHISQINV",
        "COMBINA", "COT", "COTH", "COUNTIFS", "CSC", "CSCH", "DAYS", "DECIMAL", "GAMMA", "GAUSS", "IFERROR", "IFNA", "IMCOSH", "IMCOT", "IMCSC",
        "IMCSCH", "IMSEC", "IMSECH", "IMSINH", "IMTAN", "ISFORMULA", "ISOWEEKNUM", "MUNIT", "NUMBERVALUE", "PDURATION", "PERMUTATIONA", "PHI", "RRI",
        "SEC", "SECH", "SHEET", "SHEETS", "SUMIFS", "UNICHAR", "UNICODE", "WEEKNUM", "XOR",
    };
    // clang-format on
    const QRegularExpressionMatch match = mark.match(stored);
    const QString name = stored.mid(match.capturedLength());
    if (!match.hasMatch() || standard.contains(name) || name.startsWith("ORG."))
        return name;
    return renamed.value(name, "COM.MICROSOFT." + name);
}

FontRuns fontRuns(const QByteArray &stored, int recordSize)
{
    FontRuns runs;
    for (int i = 0; i + recordSize <= stored.size(); i += recordSize)
        runs.append({readU16(stored.constData() + i), readU16(stored.constData() + i + 2)});
    return runs;
}

bool beginsSubstream(const QByteArray &stream, quint32 position)
{
    constexpr quint32 shortest = 8;
    return quint64(position) + shortest <= quint64(stream.size()) && readU16(stream.constData() + position) == BOFRecord::id;
}

GlobalsHandler::GlobalsHandler(Workbook &workbook, const QByteArray &stream, Version version)
    : m_workbook(workbook)
    , m_stream(stream)
    , m_version(version)
    , m_codec(QTextCodec::codecForName("CP1252"))
{
}

void GlobalsHandler::handleRecord(const Record &record)
{
    switch (record.type) {
    case BoundSheetRecord::id:
        return handleBoundSheet(record);
    case FontRecord::id:
        return handleFont(record);
    case FormatRecord::id:
        return handleNumberFormat(record);
    case XFRecord::id:
        return m_xfs.push_back(read<XFRecord>(record));
    case PaletteRecord::id:
        return handlePalette(record);
    case SSTRecord::id:
        return handleSharedStrings(record);
    case ExternBookRecord::id:
        return handleExternBook(record);
    case CopiedSheetRecord::id:
        return handleCopiedSheet(record);
    case CopiedCellsRecord::id:
        return handleCopiedCells(record);
    case ExternNameRecord::id:
        return readExternName(record, m_references);
    case ExternSheetRecord::id:
        return readExternSheet(record, m_references);
    case NameRecord::id:
        return handleName(record);
    case RecalcIdRecord::id:
        m_workbook.isCalculated = true;
        break;
    case DateModeRecord::id:
        m_workbook.is1904 = read<DateModeRecord>(record).base1904;
        break;
    case CalcPrecisionRecord::id: {
        const auto precision = read<CalcPrecisionRecord>(record);
        m_workbook.calculatesAsShown = precision.isValid && !precision.fullPrec;
        break;
    }
    case CodePageRecord::id: {
        constexpr quint32 macintosh = 0x8000, macRoman = 10000, utf16 = 1200;
        const quint32 page = read<CodePageRecord>(record).codePage;
        if (page != utf16) // which says nothing of the texts that have one byte a character
            m_codec = codecForCodePage(int(page == macintosh ? macRoman : page));
        break;
    }
    case Window1Record::id:
        m_activeSheet = int(read<Window1Record>(record).itabCur);
        break;
    case ProtectRecord::id:
        m_workbook.protection.isOn = read<ProtectRecord>(record).locked;
        break;
    case PasswordRecord::id:
        m_workbook.protection.passwordSum = quint16(read<PasswordRecord>(record).wPassword);
        break;
    case MsoDrawingGroupRecord::id:
        m_workbook.drawingGroup.append(reinterpret_cast<const char *>(record.data), record.size);
        break;
    }
}

void GlobalsHandler::handleBoundSheet(const Record &record)
{
    enum Kind {
        Worksheet = 0,
        Chart = 2,
    };
    const auto stored = read<BoundSheetRecord>(record);
    const bool isKnown = stored.sheetType == Worksheet || stored.sheetType == Chart;
    m_references.sheets.append(isKnown ? QString(stored.sheetName) : QString());
    m_sheetsByNumber.append(nullptr);
    if (!isKnown)
        return;
    auto sheet = std::make_unique<Sheet>();
    sheet->name = stored.sheetName;
    sheet->isVisible = stored.sheetState == 0;
    m_sheetsByNumber.last() = sheet.get();
    if (beginsSubstream(m_stream, stored.bofPosition))
        m_sheetsByPosition.insert(stored.bofPosition, sheet.get());
    else
        m_lostSheets.append(sheet.get());
    m_workbook.sheets.push_back(std::move(sheet));
}

/// "Arial Cyr" was the name of Arial's Cyrillic letters. No system has it any more.
static QString withoutAlphabet(const QString &font)
{
    static const QRegularExpression alphabet(" (Baltic|CE|CYR|Greek|TUR)$", QRegularExpression::CaseInsensitiveOption);
    return QString(font).remove(alphabet);
}

void GlobalsHandler::handleFont(const Record &record)
{
    enum Escapement {
        Superscript = 1,
        Subscript = 2,
    };
    enum Underline {
        Double = 2,
        DoubleAccounting = 34,
    };
    const auto stored = read<FontRecord>(record);
    FontFormat font;
    font.family = withoutAlphabet(stored.fontName);
    font.size = stored.height / 20.0;
    font.bold = stored.fontWeight >= boldFrom;
    font.italic = stored.italic;
    font.underline = stored.underline;
    font.doubleUnderline = stored.underline == Double || stored.underline == DoubleAccounting;
    font.outline = stored.outline;
    font.shadow = stored.shadow;
    font.strikeout = stored.strikeout;
    font.superscript = stored.escapement == Superscript;
    font.subscript = stored.escapement == Subscript;
    m_workbook.fonts.append(font);
    m_fontColors.append(int(stored.colorIndex)); // the palette comes later
}

void GlobalsHandler::handleNumberFormat(const Record &record)
{
    const auto stored = read<FormatRecord>(record);
    m_numberFormats[int(stored.index)] = stored.formatString;
}

QString GlobalsHandler::numberFormat(int index) const
{
    const QString own = m_numberFormats.value(index);
    if (!own.isEmpty())
        return localFormat(own);
    if (const QString local = localBuiltInFormat(index); !local.isEmpty())
        return local;
    const char *known = index >= 0 && index < int(std::size(builtInFormats)) ? builtInFormats[index] : "";
    if (!*known)
        known = eastAsianFormat(index);
    return QString::fromLatin1(*known ? known : "General");
}

void GlobalsHandler::handlePalette(const Record &record)
{
    const std::vector<PaletteColor> colors = read<PaletteRecord>(record).colors;
    for (int i = 0; i < std::min(int(colors.size()), m_workbook.palette.size()); ++i)
        m_workbook.palette[i] = QColor(int(colors[size_t(i)].red), int(colors[size_t(i)].green), int(colors[size_t(i)].blue));
}

void GlobalsHandler::handleSharedStrings(const Record &record)
{
    const std::vector<SharedString> strings = read<SSTRecord>(record).strings;
    m_workbook.strings.reserve(int(strings.size()));
    for (const SharedString &string : strings)
        m_workbook.strings.append({string.text, fontRuns(string.text.runs, 4)});
}

void GlobalsHandler::handleExternBook(const Record &record)
{
    constexpr quint16 ownBook = 0x0401, addIn = 0x3A01;
    const auto stored = read<ExternBookRecord>(record);
    References::Book book;
    if (stored.nameLength == ownBook) {
        book.kind = References::Book::Own;
    } else if (stored.nameLength == addIn) {
        book.kind = References::Book::AddIn;
    } else if (stored.sheetCount > 0) {
        book.address = addressOfWorkbook(stored.bookName, m_workbook.folder);
        for (const SharedString &name : stored.sheetNames)
            book.sheets.append(name.text);
    } else {
        book.conversation = stored.bookName.split(QChar(3));
    }
    m_references.books.append(book);
}

/// What formulas have read of the book before it lies behind it, so that they can be calculated without it.
void GlobalsHandler::handleCopiedSheet(const Record &record)
{
    const References::Book book = m_references.books.isEmpty() ? References::Book() : m_references.books.last();
    auto sheet = std::make_unique<Sheet>();
    sheet->sourceFile = book.address;
    sheet->sourceName = book.sheets.value(int(read<CopiedSheetRecord>(record).sheet));
    sheet->name = '\'' + sheet->sourceFile + "'#" + sheet->sourceName;
    sheet->isVisible = false;
    m_copiedSheets.push_back(std::move(sheet));
}

void GlobalsHandler::handleCopiedCells(const Record &record)
{
    constexpr int behindFields = 4;
    const auto stored = read<CopiedCellsRecord>(record);
    if (m_copiedSheets.empty())
        return;
    RecordReader in(record, behindFields);
    for (quint32 column = stored.firstColumn; column <= stored.lastColumn && !in.atEnd(); ++column) {
        Cell cell;
        cell.row = int(stored.row);
        cell.column = quint16(column);
        cell.xf = usualFormat;
        cell.value = readConstant(in, m_version);
        if (in.isGood() && cell.value.type != Value::Empty)
            m_copiedSheets.back()->cells.push_back(cell);
    }
}

void readExternName(const Record &record, References &references)
{
    if (references.books.isEmpty())
        return;
    References::Book &book = references.books.last();
    const auto stored = read<ExternNameRecord>(record);
    const QString name = stored.externName;
    if (book.conversation.size() == 2) {
        const QString request = "DDE(" + quoted(book.conversation.first()) + ';' + quoted(book.conversation.last()) + ';' + quoted(name) + ')';
        book.names.append(stored.isObject ? QString() : request);
        return;
    }
    const bool isCells = book.kind == References::Book::Other && record.version == Biff8;
    book.names.append(isCells ? FormulaDecoder(references, record.version, record.codec).referenceIn(book, stored.formula) : odfFunction(name));
}

void readExternSheet(const Record &record, References &references)
{
    if (record.version == Biff5) { // each is a book of its own, and names follow it
        references.books.append(References::Book{References::Book::AddIn, {}});
        return;
    }
    for (const SheetReference &stored : read<ExternSheetRecord>(record).references) {
        References::SheetRange range;
        range.book = int(stored.bookRef);
        range.first = qint16(stored.firstSheetRef);
        range.last = qint16(stored.lastSheetRef);
        references.sheetRanges.append(range);
    }
}

void GlobalsHandler::handleName(const Record &record)
{
    const auto stored = read<NameRecord>(record);
    References::DefinedName name;
    name.sheet = int(stored.sheetIndex);
    name.name = stored.definedName;
    name.tokens = stored.formula;
    name.arrays = stored.rest;
    name.isBuiltIn = stored.builtin;
    name.isFunction = stored.isFunction || stored.isMacro;
    if (name.isBuiltIn) {
        const int index = name.name.isEmpty() ? -1 : name.name.at(0).unicode();
        name.name = index >= 0 && index < int(std::size(builtInNames)) ? builtInNames[index] : "";
    } else {
        name.name = odfFunction(name.name);
    }
    m_references.names.append(name);
}

void GlobalsHandler::finish()
{
    for (int i = 0; i < m_workbook.fonts.size(); ++i)
        m_workbook.fonts[i].color = m_workbook.fontColor(m_fontColors[i]);
    for (const XFRecord &xf : m_xfs)
        m_workbook.formats.append(convertXF(xf));
    m_xfs.clear();
    resolveNames();
    findActiveSheet();
    for (std::unique_ptr<Sheet> &sheet : m_copiedSheets) {
        if (!sheet->cells.empty() && !sheet->sourceFile.isEmpty() && !sheet->sourceName.isEmpty())
            m_workbook.sheets.push_back(std::move(sheet));
    }
    m_copiedSheets.clear(); // damaged files may have the globals twice
}

/// The file counts its macros, too, which are left out. In place of one the first sheet that can be seen is in front.
void GlobalsHandler::findActiveSheet()
{
    const Sheet *const active = m_sheetsByNumber.value(m_activeSheet);
    const auto isInFront = [active](const std::unique_ptr<Sheet> &sheet) { return active ? sheet.get() == active : sheet->isVisible; };
    const auto &sheets = m_workbook.sheets;
    const auto found = std::find_if(sheets.begin(), sheets.end(), isInFront);
    m_workbook.activeSheet = found == sheets.end() ? 0 : int(found - sheets.begin());
}

quint32 oldRotation(quint32 stored)
{
    constexpr quint32 rotations[] = {0, 255, 90, 180};
    return stored < std::size(rotations) ? rotations[stored] : 0;
}

Format GlobalsHandler::convertXF(const XFRecord &xf) const
{
    constexpr quint32 stackedLetters = 255;
    const quint32 rotation = xf.version == Biff8 ? xf.rawTextRotation97 : oldRotation(xf.rawTextRotation1);
    const auto pen = [this](quint32 style, quint32 color) { return borderPen(int(style), m_workbook.color(int(color))); };
    Format format;
    format.valueFormat = numberFormat(int(xf.formatIndex));
    format.font = m_workbook.font(int(xf.fontIndex));
    format.isLocked = xf.locked;
    format.hidesFormula = xf.formulaHidden;
    format.horizontal = int(xf.horizontalAlignment);
    format.vertical = int(xf.verticalAlignment);
    format.wraps = xf.textWrap;
    format.shrinks = xf.shrinkToFit;
    format.readingOrder = int(xf.readingOrder);
    format.indentation = int(xf.indentationLevel);
    format.isStacked = rotation == stackedLetters;
    format.angle = format.isStacked ? 0 : (rotation <= 90 ? int(rotation) : 90 - int(rotation));
    format.borders[Format::LeftBorder] = pen(xf.leftBorderStyle, xf.leftBorderColor);
    format.borders[Format::RightBorder] = pen(xf.rightBorderStyle, xf.rightBorderColor);
    format.borders[Format::TopBorder] = pen(xf.topBorderStyle, xf.topBorderColor);
    format.borders[Format::BottomBorder] = pen(xf.bottomBorderStyle, xf.bottomBorderColor);
    format.borders[Format::FallingDiagonal] = pen(xf.diagonalTopLeftBorder ? xf.diagonalBorderStyle : 0, xf.diagonalBorderColor);
    format.borders[Format::RisingDiagonal] = pen(xf.diagonalBottomLeftBorder ? xf.diagonalBorderStyle : 0, xf.diagonalBorderColor);

    const Qt::BrushStyle pattern = xf.fillPattern < std::size(patterns) ? patterns[xf.fillPattern] : Qt::NoBrush;
    if (pattern == Qt::SolidPattern) {
        format.backgroundColor = m_workbook.color(int(xf.patternForeColor));
    } else if (pattern != Qt::NoBrush) {
        format.backgroundColor = m_workbook.color(int(xf.patternBackColor));
        format.background = QBrush(m_workbook.color(int(xf.patternForeColor)), pattern);
    }
    return format;
}

Sheet *GlobalsHandler::sheetAt(quint32 position) const
{
    return m_sheetsByPosition.value(position);
}

Sheet *GlobalsHandler::takeLostSheet()
{
    return m_lostSheets.isEmpty() ? nullptr : m_lostSheets.takeFirst();
}

quint32 GlobalsHandler::sheetBehind(quint32 position) const
{
    const auto next = m_sheetsByPosition.upperBound(position);
    return next == m_sheetsByPosition.end() ? std::numeric_limits<quint32>::max() : next.key();
}

void GlobalsHandler::resolveNames()
{
    constexpr char errorToken = 0x1C;
    constexpr int deepestNames = 50;
    const FormulaDecoder decoder(m_references, m_version, m_codec);
    for (References::DefinedName &name : m_references.names) {
        const QString area = decoder.wholeReference(name.tokens);
        if (name.isBuiltIn) {
            applyBuiltInName(name, decoder);
            name.text = area.isNull() ? QString() : '[' + area + ']';
        } else if (name.isFunction || name.tokens.isEmpty() || name.tokens.at(0) == errorToken) {
            name.text = name.name;
        } else if (!area.isNull() && !area.startsWith('#')) {
            name.text = freeName(name.name);
            m_workbook.namedAreas.append({name.text, area});
        }
    }

    // Names may contain each other, in any order.
    bool isNew = true;
    for (int depth = 0; isNew && depth < deepestNames; ++depth) {
        isNew = false;
        for (References::DefinedName &name : m_references.names) {
            if (!name.text.isNull() || name.isBuiltIn)
                continue;
            const QString formula = decoder.decodeName(name.tokens, name.arrays);
            if (formula.isNull())
                continue;
            name.text = freeName(name.name);
            m_workbook.namedFormulas.append({name.text, formula});
            isNew = true;
        }
    }
}

void GlobalsHandler::applyBuiltInName(const References::DefinedName &name, const FormulaDecoder &decoder)
{
    Sheet *sheet = m_sheetsByNumber.value(name.sheet - 1);
    const QString text = decoder.decode(name.tokens, name.arrays, QPoint(0, 0));
    if (!sheet || text.isNull())
        return;
    for (QString part : text.split('~')) {
        part.remove('(').remove(')').remove('[').remove(']');
        const QRect cells = rectOf(part);
        if (!cells.isValid())
            continue;
        const bool isWholeRows = cells.left() == 0 && cells.right() == 255;
        if (name.name == "Print_Area")
            sheet->page.areas.append(cells);
        else if (name.name == "_FilterDatabase")
            sheet->filterRanges.append(cells);
        else if (name.name == "Print_Titles" && isWholeRows)
            sheet->page.repeatedRows = {cells.top(), cells.bottom()};
        else if (name.name == "Print_Titles")
            sheet->page.repeatedColumns = {cells.left(), cells.right()};
    }
}

/// Each sheet may have the same name for something of its own, and names may look like cells of larger sheets.
QString GlobalsHandler::freeName(const QString &name)
{
    static const QRegularExpression cell("^[A-Za-z]{1,3}\\d+$"), otherSigns("[^\\w.]|\\.(?!\\p{L})", QRegularExpression::UseUnicodePropertiesOption);
    const QString plain = QString(name).replace(otherSigns, "_");
    const QString wanted = cell.match(plain).hasMatch() ? '_' + plain : plain;
    QString free = wanted;
    int number = m_takenNames.value(wanted.toLower(), 1);
    while (m_takenNames.contains(free.toLower()))
        free = wanted + '_' + QString::number(++number);
    m_takenNames.insert(free.toLower(), 1);
    m_takenNames.insert(wanted.toLower(), number);
    return free;
}
}
