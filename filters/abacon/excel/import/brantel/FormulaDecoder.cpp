// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormulaDecoder.h"

#include "FunctionTable.h"
#include "Workbook.h"

#include <algorithm>
#include <iterator>

namespace Brantel
{
namespace
{
// Builds the text of an ODF formula by walking over its stored tokens with a stack of strings.
// Operands push their text, operators and functions join the topmost entries, and a single entry
// must be left at the end. The public methods make a new Run for each formula, with one reader on
// the tokens and another on the bytes behind them, from which array constants are taken in the
// order of their tokens. Sheets, books and names are looked up in the References, which must
// outlive the decoder. A token without a text ends the walk with a null string.
enum Token : quint8 {
    // clang-format off
    Exp = 0x01, Table = 0x02, Add = 0x03, Range = 0x11, UnaryPlus = 0x12, UnaryMinus = 0x13, Percent = 0x14, Paren = 0x15,
    MissingArgument = 0x16, String = 0x17, Attribute = 0x19, ErrorCode = 0x1C, Bool = 0x1D, Integer = 0x1E, Float = 0x1F,
    Array = 0x20, Function = 0x21, FunctionVar = 0x22, Name = 0x23, Ref = 0x24, Area = 0x25, MemArea = 0x26, MemErr = 0x27,
    MemNoMem = 0x28, MemFunc = 0x29, RefErr = 0x2A, AreaErr = 0x2B, RefN = 0x2C, AreaN = 0x2D, MemAreaN = 0x2E,
    MemNoMemN = 0x2F, NameX = 0x39, Ref3d = 0x3A, Area3d = 0x3B, RefErr3d = 0x3C, AreaErr3d = 0x3D
};
// clang-format on
constexpr const char *binaryOperators[] = {"+", "-", "*", "/", "^", "&", "<", "<=", "=", ">=", ">", "<>", "!", "~", ":"};

constexpr int userFunction = 255;
constexpr int lastRow = 0xFFFFF; // of the sheets that formulas are for
constexpr int longestText = 1 << 16; // names may contain names without end

QString numberText(double number)
{
    // Fifteen digits do where they read back as the same number: 0.1 stays 0.1. The sum of 0.1 and
    // 0.2 would come back as 0.3, a different number, so it gets 17 digits: 0.30000000000000004.
    const QString text = QString::number(number, 'g', 15);
    return text.toDouble() == number ? text : QString::number(number, 'g', 17);
}

/// References, values and arrays have their own codes for the same token.
quint8 normalized(quint8 code)
{
    // Bit 0x40 marks a variant of a code from 0x20 up, so 0x20 is set and the upper bits are
    // dropped: 0x44 and 0x64 both become 0x24, Ref. Codes below 0x20 stay as they are.
    return (code & 0x40 ? code | 0x20 : code) & 0x3F;
}

Record recordOf(const QByteArray &bytes, Version version, const QTextCodec *codec)
{
    Record record;
    // The record points into `bytes` without owning them, so they must outlive it. Each Run is a
    // temporary that is used up within the call that was given the bytes.
    record.data = reinterpret_cast<const uchar *>(bytes.constData());
    record.size = bytes.size();
    record.version = version;
    record.codec = codec;
    return record;
}

/// One corner of a reference.
struct Corner {
    int row = 0, column = 0;
    bool isRowRelative = false, isColumnRelative = false;

    QString text() const
    {
        return QLatin1String(isColumnRelative ? "" : "$") + columnName(column) + QLatin1String(isRowRelative ? "" : "$") + QString::number(row + 1);
    }
};
}

const References::Book *References::bookOf(const SheetRange &range) const
{
    return range.book >= 0 && range.book < books.size() ? &books[range.book] : nullptr;
}

Value readConstant(RecordReader &in, Version version)
{
    enum Kind {
        Number = 1,
        Text = 2,
        Boolean = 4,
        Error = 0x10,
    };
    const quint8 kind = in.u8();
    if (kind == Number)
        return {Value::Number, in.f64(), QString()};
    if (kind == Text)
        return {Value::String, 0, version == Biff8 ? in.text16() : in.text8()};
    const quint8 value = in.u8();
    // Logical values and errors use one byte of eight. The others must be passed, so that the next
    // value of an array begins at its kind.
    in.skip(7);
    if (kind == Boolean)
        return {Value::Boolean, double(value), QString()};
    return kind == Error ? Value{Value::Error, 0, errorText(value)} : Value();
}

QString columnName(int column)
{
    QString name;
    // No letter stands for zero, so 1 is taken off before each division. Column 27 starts with 28:
    // 27 % 26 gives B, 27 / 26 leaves 1, which gives A, and the name is AB.
    for (int rest = column + 1; rest > 0; rest = (rest - 1) / 26)
        name.prepend(QChar('A' + (rest - 1) % 26));
    return name;
}

QString quoted(QString text)
{
    return '"' + text.replace('"', QLatin1String("\"\"")) + '"';
}

QString quotedSheetName(const QString &name)
{
    const auto isPlain = [](QChar c) { return c.isLetterOrNumber() || c == '_'; };
    // The first character has a stricter test than the others: 2024 or _x get quotes, and so does
    // an empty name.
    if (!name.isEmpty() && name.at(0).isLetter() && std::all_of(name.begin(), name.end(), isPlain))
        return name;
    return '\'' + QString(name).replace('\'', QLatin1String("''")) + '\'';
}

/// One walk over the tokens of a formula.
class FormulaDecoder::Run
{
public:
    Run(const FormulaDecoder &decoder, const QByteArray &tokens, const QByteArray &arrays, const QPoint &cell)
        : m_references(decoder.m_references)
        , m_version(decoder.m_version)
        , m_tokenRecord(recordOf(tokens, decoder.m_version, decoder.m_codec))
        , m_arrayRecord(recordOf(arrays, decoder.m_version, decoder.m_codec))
        , m_in(m_tokenRecord)
        , m_arrays(m_arrayRecord)
        , m_cell(cell)
    {
    }

    QString decode()
    {
        while (!m_in.atEnd()) {
            if (!readToken(normalized(m_in.u8())) || !m_in.isGood())
                return QString();
        }
        // Several entries mean that operands were left over. Without tokens the stack is empty,
        // which gives null as well.
        return m_stack.size() == 1 && m_stack.first().size() <= longestText ? m_stack.first() : QString();
    }

    QString decodeName()
    {
        // Makes reference() take relative rows and columns on named sheets as offsets; outside of
        // names they are stored as plain positions.
        m_isName = true;
        return decode();
    }

    QString wholeReference()
    {
        const quint8 token = m_in.atEnd() ? 0 : normalized(m_in.u8());
        if (token != Ref3d && token != Area3d)
            return QString();
        // This must come before the checks below, since it moves the reader and sets m_lacksCell.
        // The characters "'#" follow the address of another workbook, so they tell such references
        // apart.
        const QString text = sheetReference(token == Area3d);
        return m_in.isGood() && m_in.atEnd() && !m_lacksCell && !text.contains("'#") ? text : QString();
    }

    QString referenceIn(const References::Book &book)
    {
        const quint8 token = m_in.atEnd() ? 0 : normalized(m_in.u8());
        if (token != Ref3d && token != Area3d)
            return QString();
        // These are the numbers of the sheets themselves, counted in `book`; no index into
        // sheetRanges is stored here.
        const int first = qint16(m_in.u16()), last = qint16(m_in.u16());
        const QString text = referenceIn(book, first, last, token == Area3d);
        return m_in.isGood() && m_in.atEnd() && !text.isNull() ? '[' + text + ']' : QString();
    }

private:
    /// False for what has no text.
    bool readToken(quint8 token)
    {
        const bool isBiff8 = m_version == Biff8;
        switch (token) {
        case UnaryPlus:
            return change("+", "");
        case UnaryMinus:
            return change("-", "");
        case Percent:
            return change("", "%");
        case Paren:
            return change("(", ")");
        case MissingArgument:
            // The blank keeps the argument's place: between 1 and 2, merge() makes it "1; ;2".
            return push(" ");
        case String:
            return push(quoted(m_in.text8()));
        case Attribute:
            return readAttribute();
        case ErrorCode:
            return push(errorText(m_in.u8()));
        case Bool:
            return push(m_in.u8() ? "TRUE()" : "FALSE()");
        case Integer:
            return push(QString::number(m_in.u16()));
        case Float:
            return push(numberText(m_in.f64()));
        case Array:
            // The token holds nothing but filler; size and values come from the other reader.
            m_in.skip(7);
            return push(arrayText());
        case Function: {
            const int index = m_in.u16();
            // This token has no count of arguments, so the table must supply it: index 27 is
            // ROUND, which takes two entries from the stack.
            return index < int(std::size(builtInFunctions)) && call(index, builtInFunctions[index].arguments);
        }
        case FunctionVar: {
            // The count comes before the function, and the top bit of either is no part of the
            // number: 01 0400 is function 4, SUM, with one argument.
            const int count = m_in.u8() & 0x7F;
            return call(m_in.u16() & 0x7FFF, count);
        }
        case Name: {
            const int index = m_in.u16();
            m_in.skip(isBiff8 ? 2 : 12);
            // Names count from 1. Index 0, one past the end, or a name whose text is null ends the
            // walk.
            return index > 0 && index <= m_references.names.size() && push(m_references.names[index - 1].text);
        }
        case NameX:
            return push(externalName());
        case Ref:
        case RefN:
            return push("[." + cornersText(false, token == RefN) + ']');
        case Area:
        case AreaN:
            return push("[." + cornersText(true, token == AreaN) + ']');
        case Ref3d:
        case Area3d: {
            const QString reference = sheetReference(token == Area3d);
            return !reference.isNull() && push('[' + reference + ']');
        }
        case MemArea:
            m_in.skip(6);
            // The text comes from other tokens. The list of areas still has to be passed, or a
            // later array constant would be read from the wrong place.
            m_arrays.skip(m_arrays.u16() * 8u);
            return true;
        case MemErr:
        case MemNoMem:
            m_in.skip(6);
            return true;
        case MemFunc:
        case MemAreaN:
        case MemNoMemN:
            m_in.skip(2);
            return true;
        case RefErr:
            // Deleted references keep the room of their old place, which differs between the
            // versions. It must be skipped exactly for the next token to be found.
            m_in.skip(isBiff8 ? 4 : 3);
            return push("[#REF!]");
        case AreaErr:
            m_in.skip(isBiff8 ? 8 : 6);
            return push("[#REF!]");
        case RefErr3d:
            m_in.skip(isBiff8 ? 6 : 17);
            return push("[#REF!]");
        case AreaErr3d:
            m_in.skip(isBiff8 ? 10 : 20);
            return push("[#REF!]");
        default:
            // The table of operators follows the order of the codes: 0x03 is entry 0, "+", and
            // 0x0B is entry 8, "=". Codes outside of this range have no text.
            return token >= Add && token <= Range && merge(2, QLatin1String(binaryOperators[token - Add]));
        }
    }

    bool readAttribute()
    {
        const quint8 kind = m_in.u8();
        const quint16 data = m_in.u16();
        // The list has one more entry than there are choices, two bytes each: with 2 choices, 6
        // bytes are skipped.
        if (kind & 0x04) // the places of CHOOSE's arguments
            m_in.skip(2 * (data + 1u));
        // Bit 0x10 is a SUM with one argument, put around the topmost entry. Other attributes
        // succeed and leave the stack alone.
        return !(kind & 0x10) || change("SUM(", ")");
    }

    bool push(const QString &text)
    {
        // Null means that something can't be told; an empty text would be a proper entry.
        if (text.isNull())
            return false;
        m_stack.append(text);
        return true;
    }

    bool change(const char *before, const char *after)
    {
        if (m_stack.isEmpty())
            return false;
        m_stack.last() = QLatin1String(before) + m_stack.last() + QLatin1String(after);
        return true;
    }

    // Joins the topmost entries in the order in which they were pushed. A count of 0 adds an empty
    // entry, which call() needs for functions without arguments: PI turns it into ")" and then
    // into "PI()".
    bool merge(int count, const QString &separator)
    {
        if (count > m_stack.size())
            return false;
        const int first = m_stack.size() - count;
        const QString text = m_stack.mid(first).join(separator);
        if (text.size() > longestText)
            return false;
        m_stack.erase(m_stack.begin() + first, m_stack.end());
        m_stack.append(text);
        return true;
    }

    bool call(int function, int count)
    {
        if (function != userFunction) {
            const char *const name = function < int(std::size(builtInFunctions)) ? builtInFunctions[function].name : "";
            // An empty name marks a function that has no ODF text, and is refused before the stack
            // is touched.
            return *name && merge(count, ";") && change("", ")") && change((QByteArray(name) + '(').constData(), "");
        }
        if (count < 1 || count > m_stack.size()) // the name is the first argument
            return false;
        // The count was checked above, and the name stays below the joined arguments. With EDATE,
        // [.B1] and 1 on the stack the count is 3, two entries become "[.B1];1", and the result is
        // EDATE([.B1];1).
        merge(count - 1, ";");
        const QString arguments = m_stack.takeLast();
        m_stack.last() += '(' + arguments + ')';
        return true;
    }

    QString arrayText()
    {
        int columns = m_arrays.u8(), rows = m_arrays.u16();
        if (m_version == Biff8) { // the last ones, counted from 0
            ++columns;
            ++rows;
        } else if (columns == 0) {
            // A byte can't hold 256, so 0 stands for it.
            columns = 256;
        }
        QString text = "{";
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) {
                if (row + column > 0)
                    text += column == 0 ? '|' : ';';
                text += constantText();
                // Tested after each value, since the stored size may claim up to 256 by 65536 of
                // them while the bytes end much sooner.
                if (!m_arrays.isGood() || text.size() > longestText)
                    return QString();
            }
        }
        return text + '}';
    }

    QString constantText()
    {
        const Value value = readConstant(m_arrays, m_version);
        switch (value.type) {
        case Value::Number: return numberText(value.number);
        case Value::Boolean: return value.number ? "TRUE" : "FALSE";
        case Value::Error: return value.text;
        default: return quoted(value.text);
        }
    }

    QString externalName()
    {
        int book, index;
        bool isOwn = false;
        if (m_version == Biff8) {
            book = m_references.sheetRanges.value(m_in.u16()).book;
            index = m_in.u16();
            m_in.skip(2);
        } else {
            const int number = qint16(m_in.u16()); // negative for sheets of this workbook
            isOwn = number < 0;
            book = number - 1;
            m_in.skip(8);
            index = m_in.u16();
            m_in.skip(12);
        }
        // value() gives a default for numbers out of range, so a wrong book or index leads to a
        // null text, which push() refuses.
        const References::Book source = m_references.books.value(book);
        if (isOwn || (source.kind == References::Book::Own && source.names.isEmpty()))
            return m_references.names.value(index - 1).text;
        return source.names.value(index - 1);
    }

    QString sheetReference(bool isArea)
    {
        int first, last;
        if (m_version == Biff8) {
            const References::SheetRange range = m_references.sheetRanges.value(m_in.u16());
            const References::Book *const book = m_references.bookOf(range);
            if (book && book->kind == References::Book::Other)
                return referenceIn(*book, range.first, range.last, isArea);
            if (!book || book->kind != References::Book::Own)
                return QString();
            first = range.first;
            last = range.last;
        } else {
            const qint16 book = m_in.u16();
            m_in.skip(8);
            first = qint16(m_in.u16());
            last = qint16(m_in.u16());
            // Only negative numbers mean this workbook here; references to others are given up.
            if (book >= 0)
                return QString();
        }
        return reference(m_references.sheets, first, last, isArea);
    }

    QString referenceIn(const References::Book &book, int first, int last, bool isArea)
    {
        // Links reach a single sheet that still exists, in a workbook whose address is known.
        if (book.address.isEmpty() || first != last || first < 0)
            return QString();
        const QString cells = reference(book.sheets, first, last, isArea);
        return cells.isNull() ? QString() : '\'' + book.address + "'#" + cells;
    }

    /// "$Sheet1.$A$1:.$B$2", or with the cells of several sheets "$Jan.A1:$Dec.A1". Without these signs other programs move the sheet with the formula.
    QString reference(const QStringList &sheets, int first, int last, bool isArea)
    {
        // The corners are read before anything is refused, because "[#REF!]" is a proper operand
        // and the walk goes on behind it.
        const auto [from, to] = readCorners(isArea, m_isName);
        if (first < 0 || last < 0)
            return QStringLiteral("#REF!");
        const QString firstName = sheets.value(first), lastName = sheets.value(last);
        // Null stands for a sheet without cells or a number past the end of the list.
        if (firstName.isNull() || lastName.isNull())
            return QString();
        QString text = '$' + quotedSheetName(firstName) + '.' + from.text();
        if (first != last)
            text += ":$" + quotedSheetName(lastName) + '.' + to.text();
        else if (isArea)
            text += ":." + to.text();
        return text;
    }

    QString cornersText(bool isArea, bool isOffset)
    {
        const auto [from, to] = readCorners(isArea, isOffset);
        return isArea ? from.text() + ":." + to.text() : from.text();
    }

    std::pair<Corner, Corner> readCorners(bool isArea, bool isOffset)
    {
        // A single cell gives the same corner twice, and reference() relies on this for a cell on
        // several sheets. corner() only looks ahead, so the reader is moved once, after both.
        Corner from = corner(isArea, 0), to = corner(isArea, isArea);
        m_in.skip((m_version == Biff8 ? 4 : 3) * (isArea ? 2 : 1));
        noteRelative(from);
        noteRelative(to);
        // Offsets become places before whole columns are looked for, as that test compares actual
        // rows.
        if (isOffset) {
            moveToCell(from);
            moveToCell(to);
        }
        keepWholeColumns(from, to);
        return {from, to};
    }

    /// Both versions keep the rows of an area before its columns.
    Corner corner(bool isArea, int which) const
    {
        const quint32 place = m_in.position();
        const quint32 columns = place + (isArea ? 4 : 2);
        // Past the end this gives 0. The skip in readCorners() then fails on the same missing
        // bytes, so the made-up place never gets into a result.
        const auto word = [this](quint32 at) { return at + 2 <= m_tokenRecord.size ? readU16(m_tokenRecord.data + at) : quint16(0); };
        Corner corner;
        const quint16 row = word(place + 2 * which);
        if (m_version == Biff8) {
            const quint16 column = word(columns + 2 * which);
            // The flags sit above the column: C002 is column 2 with both flags, so row 1 gives C2,
            // while 0002 gives $C$2.
            corner = {row, column & 0xFF, bool(column & 0x8000), bool(column & 0x4000)};
        } else {
            const quint32 at = columns + which;
            // Here the flags take the two top bits of the row, which leaves 14 bits for its
            // number, and the column is a single byte.
            corner = {row & 0x3FFF, at < m_tokenRecord.size ? m_tokenRecord.data[at] : 0, bool(row & 0x8000), bool(row & 0x4000)};
        }
        return corner;
    }

    void noteRelative(const Corner &corner)
    {
        // Just a note for wholeReference(); decode() doesn't look at it, so charts still get their
        // text.
        m_lacksCell |= m_cell == nowhere && (corner.isRowRelative || corner.isColumnRelative);
    }

    /// Offsets wrap round at the ends of the sheet.
    void moveToCell(Corner &corner) const
    {
        // For a formula in E11, a row offset of FFFF gives 10 + 65535, cut to 9, which is row 10.
        // A column offset of FF gives 4 + 255, cut to 3, which is D.
        if (corner.isRowRelative)
            corner.row = (corner.row + m_cell.y()) & (m_version == Biff8 ? 0xFFFF : 0x3FFF);
        if (corner.isColumnRelative)
            corner.column = (corner.column + m_cell.x()) & 0xFF;
    }

    /// Sheets have more rows here than in the file. Names and charts make do with those of the file.
    void keepWholeColumns(const Corner &from, Corner &to) const
    {
        // Rows 0 to 65535 thus become 1 to 1048576 in the text, so that the area still means the
        // whole column.
        if (m_cell != nowhere && from.row == 0 && to.row == (m_version == Biff8 ? 0xFFFF : 0x3FFF))
            to.row = lastRow;
    }

    const References &m_references;
    const Version m_version;
    const Record m_tokenRecord, m_arrayRecord;
    // The readers are constructed from the records and have to stay declared behind them, as
    // members are initialized in this order.
    RecordReader m_in, m_arrays;
    const QPoint m_cell;
    QStringList m_stack;
    bool m_lacksCell = false; // that a relative reference counts from
    bool m_isName = false;
};

FormulaDecoder::FormulaDecoder(const References &references, Version version, const QTextCodec *codec)
    : m_references(references)
    , m_version(version)
    , m_codec(codec)
{
}

QString FormulaDecoder::decode(const QByteArray &tokens, const QByteArray &arrays, const QPoint &cell) const
{
    return Run(*this, tokens, arrays, cell).decode();
}

QString FormulaDecoder::decodeName(const QByteArray &tokens, const QByteArray &arrays) const
{
    return Run(*this, tokens, arrays, nameCell).decodeName();
}

QString FormulaDecoder::referenceIn(const References::Book &book, const QByteArray &tokens) const
{
    // The cell moves nothing, since m_isName isn't set. Being other than `nowhere`, it lets whole
    // columns reach down to the last row.
    return Run(*this, tokens, QByteArray(), QPoint(0, 0)).referenceIn(book);
}

QString FormulaDecoder::wholeReference(const QByteArray &tokens) const
{
    return Run(*this, tokens, QByteArray(), nowhere).wholeReference();
}

bool FormulaDecoder::isPointer(const QByteArray &tokens, Version version, QPoint *master)
{
    // The size covers the code, the row and a column of two bytes or one. `master` is left
    // untouched when the answer is false.
    if (tokens.size() < (version == Biff8 ? 5 : 4) || (tokens[0] != char(Exp) && tokens[0] != char(Table)))
        return false;
    const quint16 row = readU16(tokens.constData() + 1);
    *master = QPoint(version == Biff8 ? readU16(tokens.constData() + 3) : quint8(tokens[3]), row);
    return true;
}
}
