// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FileLinks.h"
#include "GlobalsHandler.h"
#include "WorksheetHandler.h"
#include "records/RecordTable.h"

#include <algorithm>

namespace Brantel
{
namespace
{
// Unites all ranges and takes the corner of the whole, which need not lie in any of them: ranges
// at (1,4) and (3,1) give (1,1). Rules decode their formulas as seen from this point. No ranges
// give (0,0).
QPoint topLeft(const QVector<QRect> &ranges)
{
    QRect all;
    for (const QRect &range : ranges)
        all |= range;
    return all.topLeft();
}

// Without a zero, indexOf() gives -1, and left(-1) returns the whole text, so unterminated strings
// pass unchanged.
QString upToZero(const QString &text)
{
    return text.left(text.indexOf(QChar(0)));
}

/// A formula that is nothing but a constant.
Value constantOf(const QByteArray &tokens, Version version, const QTextCodec *codec)
{
    enum Token {
        String = 0x17,
        ErrorCode = 0x1C,
        Bool = 0x1D,
        Integer = 0x1E,
        Float = 0x1F,
    };
    // The record only points into the tokens and copies nothing. Version and codec are set because
    // the reader gets nothing else to read the text by.
    Record record;
    record.data = reinterpret_cast<const uchar *>(tokens.constData());
    record.size = tokens.size();
    record.version = version;
    record.codec = codec;
    RecordReader in(record);
    Value value;
    switch (in.u8()) {
    case String: value = {Value::String, 0, in.text8()}; break;
    case ErrorCode: value = {Value::Error, 0, errorText(in.u8())}; break;
    case Bool: value = {Value::Boolean, double(in.u8()), QString()}; break;
    case Integer: value = {Value::Number, double(in.u16()), QString()}; break;
    case Float: value = {Value::Number, in.f64(), QString()}; break;
    default: return Value();
    }
    // The constant has to be the whole formula. The bytes 1E 05 00 give the number 5, but with
    // further tokens behind them the result is an empty value, and callers decode the formula
    // instead.
    return in.isGood() && in.atEnd() ? value : Value();
}

// Fifteen digits keep 0.1 as "0.1". Where they don't read back as the same number, as with a
// third, 17 digits are written, which is enough for any double.
QString numberText(double number)
{
    const QString text = QString::number(number, 'g', 15);
    return text.toDouble() == number ? text : QString::number(number, 'g', 17);
}

// Takes two bytes for each character and drops an odd one at the end, so 5 bytes give 2
// characters. Zeros are kept; callers that need the text cut must do so themselves.
QString fromWideBytes(const QByteArray &bytes)
{
    QString text;
    for (int i = 0; i + 1 < bytes.size(); i += 2)
        text += QChar(readU16(bytes.constData() + i));
    return text;
}

/// What a link leads to, without the place in it.
QString targetOf(const HLinkRecord &link, const QTextCodec *codec)
{
    if (!link.hasMoniker)
        return QString();
    // A moniker saved as text carries the whole target, so this is asked before the class of the
    // moniker is looked at.
    if (link.monikerSavedAsStr)
        return linkToFile(0, upToZero(link.moniker));
    if (!isFileMoniker(link.oleMonikerClsid))
        return link.urlMonikerUrl;
    // The long path is preferred as it is in Unicode; the short one depends on the codec and may
    // end early at a zero.
    const QString path = link.longPathBlock > 0 ? fromWideBytes(link.longPath) : upToZero(textOf(link.shortPath, codec));
    // Files in links have no # in their names. Some programs write the place behind one, and again where it belongs.
    return linkToFile(int(std::min(link.parentLevels, 64u)), path.section('#', 0, 0));
}

// Joins target and place with a "#". A link within the document has no target and gives "#" and
// the place alone; with neither, the result is empty, which handleHyperlink() takes as no link.
QString locationOf(const HLinkRecord &link, const QTextCodec *codec)
{
    const QString place = upToZero(link.location);
    return targetOf(link, codec) + (place.isEmpty() ? QString() : '#' + place);
}
}

QString locationOfShapeLink(const QByteArray &stored)
{
    const QByteArray cells(8, 0), asRecord = cells + stored; // the record of a cell's link begins with these
    // This record points into asRecord, which therefore has to live until read() is done.
    Record record;
    record.data = reinterpret_cast<const uchar *>(asRecord.constData());
    record.size = quint32(asRecord.size());
    return locationOf(read<HLinkRecord>(record), nullptr);
}

// Starts a format without conditions. The records of its conditions follow, and handleCondition()
// adds each to the format that is last in the sheet, so the order of the records matters.
void WorksheetHandler::handleConditionalFormat(const Record &record)
{
    ConditionalFormat format;
    format.cells = cellsOf(read<CondFmtRecord>(record).ranges);
    m_sheet.conditionalFormats.push_back(std::move(format));
}

void WorksheetHandler::handleCondition(const Record &record)
{
    enum {
        ValueRule = 1,
        FormulaRule = 2,
    };
    const auto stored = read<CFRecord>(record);
    // Some programs write a rule of no kind for what these files can't say.
    const bool isKnown = stored.conditionType == ValueRule || stored.conditionType == FormulaRule;
    // A condition without a format before it has no cells to apply to and is dropped.
    if (!stored.isValid || !isKnown || m_sheet.conditionalFormats.empty())
        return;
    ConditionalFormat &format = m_sheet.conditionalFormats.back();
    Condition condition;
    // A condition sets only what differs from the cell's own format. The flags that end in "Ninch"
    // mark what the rule leaves alone, and those members aren't assigned.
    if (stored.ibitAtrFnt) {
        // Weights from 600 count as bold, so 700 does and 400 does not. An underline of 255 leaves
        // the cell's own as it is, while 0 takes it away.
        constexpr quint32 ignored = 255, bold = 600;
        if (const int color = int(stored.fontColor); color >= 0)
            condition.fontColor = m_workbook.color(color);
        if (!stored.fontItalicNinch) {
            condition.italic = stored.fontItalic;
            condition.bold = stored.fontWeight >= bold;
        }
        if (!stored.fontStrikeoutNinch)
            condition.strikeout = stored.fontStrikeout;
        if (!stored.underlineNinch && stored.underline != ignored)
            condition.underline = stored.underline != 0;
    }
    // Only one colour is kept, as hatching isn't carried over. A solid fill takes the back colour,
    // or the fore colour if only that is set; another pattern takes its back colour, and pattern 0
    // sets nothing.
    if (stored.ibitAtrPat) {
        enum {
            Solid = 1,
        };
        const bool isSolid = stored.fIsNinch || stored.fillPattern == Solid; // then the colours change places
        if (isSolid && !stored.icvBNinch)
            condition.background = m_workbook.color(int(stored.patternBackColor));
        else if (isSolid && !stored.icvFNinch)
            condition.background = m_workbook.color(int(stored.patternForeColor));
        else if (!isSolid && stored.fillPattern != 0 && !stored.icvBNinch)
            condition.background = m_workbook.color(int(stored.patternBackColor));
    }

    // References in the rule are relative to this cell, so it has to come from all the cells of
    // the format.
    const QPoint cell = topLeft(format.cells);
    const auto formula = [&](const QByteArray &tokens) { return decode(tokens, QByteArray(), cell); };
    condition.comparison = stored.conditionType == FormulaRule ? int(Condition::Formula) : int(stored.conditionFunction);
    condition.first = constantOf(stored.rgce1, record.version, record.codec);
    condition.second = constantOf(stored.rgce2, record.version, record.codec);
    const bool isRange = condition.comparison == Condition::Between || condition.comparison == Condition::Outside;
    // A range counts as constant only if both ends are. For "between 1 and A1" the second end is
    // not, so both ends are decoded as formulas below.
    const bool isConstant = condition.first.type != Value::Empty && (!isRange || condition.second.type != Value::Empty);
    if (condition.comparison == Condition::Formula || !isConstant) {
        condition.formula = formula(stored.rgce1);
        condition.secondFormula = isRange ? formula(stored.rgce2) : QString();
        // A formula that can't be decoded drops the whole condition, rather than leaving one that
        // compares with nothing.
        if (condition.formula.isEmpty() || (isRange && condition.secondFormula.isEmpty()))
            return;
    }
    format.conditions.append(condition);
}

void WorksheetHandler::handleFilter(const Record &record)
{
    enum Kind {
        Rk = 2,
        Double = 4,
        Text = 6,
        Blanks = 12,
        NonBlanks = 14,
    };
    const auto stored = read<AutoFilterRecord>(record);
    if (stored.topN) { // the conditions only say where these end now
        FilterCondition condition;
        condition.field = int(stored.entry);
        // Counts on four values of the enumeration that follow each other from SmallestValues,
        // with the direction as the lowest bit: a percentage with a direction of 1 gives
        // SmallestValues + 3. Reordering them would change what filters do.
        condition.comparison = FilterCondition::SmallestValues + 2 * int(stored.topPercentage) + int(stored.topDirection);
        condition.isNumber = true;
        condition.text = QString::number(stored.topNCount);
        m_sheet.filter.append(condition);
        return;
    }
    for (size_t i = 0; i < stored.conditions.size(); ++i) {
        const FilterOperand &operand = stored.conditions[i];
        FilterCondition condition;
        condition.field = int(stored.entry);
        // The join belongs to the second condition, since it says how that one is tied to the
        // first.
        condition.isOr = i > 0 && stored.join & 1;
        condition.comparison = int(operand.operation);
        // Blanks and non-blanks have no operand. They become a comparison with empty text below,
        // whatever operation is stored. Operands of other types add no condition.
        condition.isNumber = operand.valueType == Rk || operand.valueType == Double;
        if (operand.valueType == Rk)
            condition.text = numberText(decodeRk(operand.rkValue));
        else if (operand.valueType == Double)
            condition.text = numberText(operand.floatValue);
        else if (operand.valueType == Text)
            condition.text = i == 0 ? stored.string1 : stored.string2;
        else if (operand.valueType == Blanks || operand.valueType == NonBlanks)
            condition.comparison = operand.valueType == Blanks ? FilterCondition::Equal : FilterCondition::NotEqual;
        else
            continue;
        m_sheet.filter.append(condition);
    }
}

void WorksheetHandler::handleHyperlink(const Record &record)
{
    const auto stored = read<HLinkRecord>(record);
    Hyperlink link;
    // Cells that lie outside a sheet are left out by cellsOf(). Then value(0) gives a null
    // rectangle, which the check for validity below turns away.
    link.cells = cellsOf({{stored.firstRow, stored.lastRow, stored.firstColumn, stored.lastColumn}}).value(0);
    link.text = upToZero(stored.displayName);
    link.location = locationOf(stored, record.codec);
    if (!link.location.isEmpty() && link.cells.isValid())
        m_sheet.links.append(link);
}

void WorksheetHandler::handleValidation(const Record &record)
{
    const auto stored = read<DataValidationRecord>(record);
    Validation rule;
    rule.kind = int(stored.kind);
    rule.errorStyle = int(stored.errorStyle);
    rule.isTextList = stored.isTextList;
    rule.hidesList = stored.hidesArrow;
    rule.allowsEmpty = stored.allowsEmpty;
    rule.showsPrompt = stored.showsPrompt;
    rule.showsError = stored.showsError;
    rule.comparison = int(stored.comparison);
    rule.promptTitle = upToZero(stored.promptTitle);
    rule.errorTitle = upToZero(stored.errorTitle);
    rule.prompt = upToZero(stored.prompt);
    rule.error = upToZero(stored.error);
    rule.cells = cellsOf(stored.ranges);
    // Has to come before the formulas are decoded, as they need a cell to be relative to.
    if (rule.cells.isEmpty())
        return;
    const QPoint cell = topLeft(rule.cells);
    // The entries of a list may be written into the rule itself, as a single string. That text is
    // taken as it is; anything else, such as a reference to cells, goes through decode().
    const Value list = rule.isTextList ? constantOf(stored.first, record.version, record.codec) : Value();
    rule.first = list.type == Value::String ? list.text : decode(stored.first, QByteArray(), cell);
    rule.second = decode(stored.second, QByteArray(), cell);
    m_sheet.validations.push_back(rule);
}

namespace
{
enum ObjectPart {
    Ending = 0x00,
    PictureFormula = 0x09,
    Scrolling = 0x0C,
    StateOfBox = 0x12,
    List = 0x13,
};

// Walks the parts behind the common one, each with a type and a size of two bytes before its
// content. A part that isn't there gives an empty array, so callers have to check the size before
// they read from it.
QByteArray partOfObject(const Record &record, ObjectPart wanted)
{
    constexpr int behindCommonPart = 22;
    RecordReader in(record, behindCommonPart);
    // Stops at the ending part or where the data ends, so an object without an ending part is no
    // endless loop. A list takes all that is left, so no part behind one is found.
    for (quint32 part = in.u16(); part != Ending && !in.atEnd(); part = in.u16()) {
        const quint32 size = in.u16();
        const QByteArray content = in.bytes(part == List ? in.bytesLeft() : size); // lists are the last part, and say a wrong size
        if (part == wanted)
            return content;
    }
    return QByteArray();
}

/// A box to be ticked or one of several buttons, drawn as it stands; empty for anything else.
QString controlMark(const Record &record, quint32 kind)
{
    if (kind != DrawingObject::CheckBox && kind != DrawingObject::RadioButton)
        return QString();
    const QByteArray state = partOfObject(record, StateOfBox);
    // Only a state of 1 is drawn as ticked. Any other value, or a missing state, gives the empty
    // box or button.
    const bool isChecked = state.size() >= 2 && readU16(state.constData()) == 1;
    return QChar(kind == DrawingObject::CheckBox ? (isChecked ? 0x2612 : 0x2610) : (isChecked ? 0x25C9 : 0x25CB));
}

/// Behind the formula that says what program the file belongs to.
quint32 fileNumber(const Record &record)
{
    const QByteArray part = partOfObject(record, PictureFormula);
    // The part begins with the size of the formula. With a size of 5 the number starts at byte 7,
    // and the part needs 11 bytes to hold it. Without a formula, or in a shorter part, the result
    // is 0.
    const int behindFormula = part.size() >= 2 ? 2 + readU16(part.constData()) : 0;
    return behindFormula > 2 && behindFormula + 4 <= part.size() ? readU32(part.constData() + behindFormula) : 0;
}
}

void WorksheetHandler::handleList(const Record &record, DrawingObject &object) const
{
    constexpr int top = 1, left = 1, behindFormula = 2;
    const QByteArray list = partOfObject(record, List), scrolling = partOfObject(record, Scrolling);
    // Gives 0 for what lies beyond the end, so missing or short parts need no checks of their own.
    const auto number = [](const QByteArray &part, int at) { return at + 2 <= part.size() ? readU16(part.constData() + at) : 0; };
    // The position of the choice depends on the size of the formula before it: with a size of 12
    // it is read at byte 16.
    const int formulaSize = number(list, 0), selected = number(list, 2 + formulaSize + behindFormula);
    // The tokens start at byte 8, which is 6 bytes into the formula's own part, so a smaller size
    // leaves no room for any.
    if (formulaSize < 6 || (object.kind != DrawingObject::ListBox && object.kind != DrawingObject::DropDown))
        return;
    object.entries = decode(list.mid(8, number(list, 2) & 0x7FFF), QByteArray(), QPoint());
    const bool showsChosen = object.kind == DrawingObject::DropDown;
    // A drop-down shows just its chosen entry. The choice counts from 1 and firstEntry from 0, so
    // a choice of 3 gives 2, and a choice of 0 gives -1. A list box starts where it is scrolled
    // to.
    object.firstEntry = showsChosen ? selected - 1 : number(scrolling, 4);
    object.shownEntries = showsChosen ? 1 : number(scrolling, 12);
    object.horizontalAlignment = left;
    object.verticalAlignment = top;
}

void WorksheetHandler::handleObject(const Record &record)
{
    const auto stored = read<ObjRecord>(record);
    DrawingObject object;
    // Type and size of the first part have to be those that a new ObjRecord has. Everything else
    // is left to the older drawing, which may refuse the shape; then no object is added.
    if (record.version == Biff8 && stored.ft == ObjRecord().ft && stored.cb == ObjRecord().cb) {
        object.kind = stored.belongsToFilter ? int(DrawingObject::Group) : int(stored.objectType);
        object.id = int(stored.objectId);
        object.isPrinted = stored.isPrinted;
        // The mark goes in first, and handleObjectText() later puts the label behind it.
        object.text.text = controlMark(record, stored.objectType);
        object.file = fileNumber(record);
        handleList(record, object);
    } else if (!m_oldDrawing.addShape(record, object)) {
        return;
    }
    // The object has to be last in the sheet when its text or chart follows, since
    // handleObjectText() and startChart() look only there.
    m_sheet.objects.push_back(std::move(object));
}

void WorksheetHandler::handleObjectText(const Record &record)
{
    const auto stored = read<TxORecord>(record);
    if (m_sheet.objects.empty())
        return;
    DrawingObject &object = m_sheet.objects.back();
    // Replaces the alignment that handleList() may have set, even if the text turns out to be
    // empty.
    object.horizontalAlignment = int(stored.hAlign);
    object.verticalAlignment = int(stored.vAlign);
    object.textRotation = int(stored.rotation);
    if (stored.text.isEmpty())
        return;
    if (!object.text.text.isEmpty()) // the mark of a control
        object.text.text += ' ';
    // Where the label begins, which is 2 behind a mark and its space and 0 without a mark.
    const int start = object.text.text.size();
    for (const QChar c : stored.text) {
        if (c.unicode() >= ' ' || c == '\t' || c == '\n')
            object.text.text += c;
        else if (c == '\r')
            object.text.text += '\n';
    }
    // Runs count characters of the stored text. If control characters were left out, the positions
    // no longer fit, so the text stays without fonts of its own. A changed line end keeps the
    // count.
    if (object.text.text.size() != start + stored.text.size())
        return;
    object.text.runs = fontRuns(stored.runs, 8);
    // Moves the runs behind the mark: with a start of 2, a run at 5 goes to 7. One at 0 stays
    // there, so that its font covers the mark too.
    for (QPair<int, int> &run : object.text.runs)
        run.first += run.first > 0 ? start : 0;
}

Sheet *WorksheetHandler::startChart()
{
    // An object gets one chart at most; a second call for the same object returns null.
    if (m_sheet.objects.empty() || m_sheet.objects.back().kind != DrawingObject::Chart || m_sheet.objects.back().chartSheet)
        return nullptr;
    m_sheet.objects.back().chartSheet = std::make_unique<Sheet>();
    m_sheet.objects.back().chartSheet->name = m_sheet.name;
    // The object owns the sheet. It is allocated on its own, so the pointer stays good when the
    // object is moved.
    return m_sheet.objects.back().chartSheet.get();
}

void WorksheetHandler::handleNote(const Record &record)
{
    const auto stored = read<NoteRecord>(record);
    if (!stored.isValid)
        return;
    if (record.version == Biff8) {
        // The text of such a note is in a drawing object that is found by its number, so the note
        // is kept until resolveNotes() joins the two.
        m_notes.push_back({int(stored.row), int(stored.column), int(stored.idObj), stored.shown});
        return;
    }
    constexpr quint32 continued = 0xFFFF;
    const QString text = textOf(stored.text, record.codec).replace('\r', '\n');
    if (stored.row != continued)
        m_sheet.notes[{int(stored.row), int(stored.column)}] = {text, false};
    else if (!m_sheet.notes.isEmpty())
        m_sheet.notes.last().text += text;
}

// Needs all objects of the sheet to have been read. A note whose object is missing or has no text
// is left out, and of two notes on one cell the later stays.
void WorksheetHandler::resolveNotes()
{
    for (const StoredNote &note : m_notes) {
        const auto object = std::find_if(m_sheet.objects.begin(), m_sheet.objects.end(), [&](const DrawingObject &object) {
            return object.kind == DrawingObject::Note && object.id == note.object;
        });
        // The note keeps the object's index, so objects must not be removed or reordered after
        // this.
        if (object != m_sheet.objects.end() && !object->text.text.isEmpty())
            m_sheet.notes[{note.row, note.column}] = {object->text.text, note.isShown, int(object - m_sheet.objects.begin())};
    }
}

/// A bitmap without the header that a file has.
void WorksheetHandler::handleBackground(const Record &record)
{
    // The header of a bitmap file takes 14 bytes and the information behind it 40. The record has
    // 12 bytes of its own instead, with 16-bit fields from byte 4 on.
    constexpr quint32 headerSize = 54, infoSize = 40;
    constexpr int ownHeader = 12;
    enum {
        Bitmap = 9,
    };
    const auto stored = read<BkHimRecord>(record);
    if (stored.format != Bitmap || stored.picture.size() <= ownHeader)
        return;
    const char *const fields = stored.picture.constData();
    const quint32 width = readU16(fields + 4);
    // Read with its sign, because a negative height in a bitmap means that the rows run from top
    // to bottom.
    const qint32 height = readS16(fields + 6);
    const quint16 planes = readU16(fields + 8), depth = readU16(fields + 10);
    const QByteArray data = stored.picture.mid(ownHeader);

    // Filled with zeros, so that fields not set below, such as the compression, say that there is
    // none.
    QByteArray header(headerSize, 0);
    // Writes as many bytes as the type of the value has, so the types matter: planes and depth
    // take 2 bytes, the others 4.
    const auto put = [&](int offset, auto value) { qToLittleEndian(value, header.data() + offset); };
    header.replace(0, 2, "BM");
    // The size of the whole file: 320 bytes of pixels give 374.
    put(2, quint32(headerSize + data.size()));
    put(10, headerSize);
    put(14, infoSize);
    // The pixels start right behind the header, with no palette in between.
    put(18, width);
    put(22, height);
    put(26, planes);
    put(28, depth);
    put(34, quint32(data.size()));
    m_sheet.background = header + data;
}
}
