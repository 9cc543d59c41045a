// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FileLinks.h"
#include "GlobalsHandler.h"
#include "Records.h"
#include "WorksheetHandler.h"

#include <algorithm>
#include <QUuid>

namespace Brantel
{
namespace
{
const QUuid urlMoniker("{79EAC9E0-BAF9-11CE-8C82-00AA004BA90B}");
const QUuid fileMoniker("{00000303-0000-0000-C000-000000000046}");

QVector<QRect> readRanges(RecordReader &in)
{
    QVector<QRect> ranges;
    for (int count = in.u16(); count > 0 && in.bytesLeft() >= 8; --count) {
        const int top = in.u16(), bottom = in.u16(), left = in.u16(), right = in.u16();
        const QRect range(QPoint(left, top), QPoint(std::min(right, 0xFF), bottom));
        if (range.isValid())
            ranges.append(range);
    }
    return ranges;
}

QPoint topLeft(const QVector<QRect> &ranges)
{
    QRect all;
    for (const QRect &range : ranges)
        all |= range;
    return all.topLeft();
}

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
    return in.isGood() && in.atEnd() ? value : Value();
}

QString numberText(double number)
{
    const QString text = QString::number(number, 'g', 15);
    return text.toDouble() == number ? text : QString::number(number, 'g', 17);
}

QString readMoniker(RecordReader &in)
{
    const QUuid kind = readGuid(in.bytes(16).leftJustified(16, 0).constData());
    if (kind == urlMoniker) {
        const QByteArray address = in.bytes(in.u32());
        return upToZero(QString::fromUtf16(reinterpret_cast<const ushort *>(address.constData()), address.size() / 2));
    }
    if (kind != fileMoniker)
        return QString();
    const int parentLevels = std::min<int>(in.u16(), 64);
    QString path = upToZero(in.byteText(in.u32()));
    in.skip(24);
    if (in.u32() > 0) { // the same with all letters
        const quint32 bytes = in.u32();
        in.skip(2);
        path = in.characters(bytes / 2, true);
    }
    // Files in links have no # in their names. Some programs write the place behind one, and again where it belongs.
    return linkToFile(parentLevels, path.section('#', 0, 0));
}
}

void WorksheetHandler::handleConditionalFormat(const Record &record)
{
    RecordReader in(record, 12);
    ConditionalFormat format;
    format.cells = readRanges(in);
    m_sheet.conditionalFormats.push_back(std::move(format));
}

void WorksheetHandler::handleCondition(const Record &record)
{
    enum {
        FormulaRule = 2,
    };
    const Records::CF stored(record);
    const quint32 tokenBytes = stored.firstBytes + stored.secondBytes;
    if (!stored.isValid() || m_sheet.conditionalFormats.empty() || tokenBytes > record.size - Records::CF::blocks)
        return;
    ConditionalFormat &format = m_sheet.conditionalFormats.back();
    Condition condition;

    RecordReader in(record, Records::CF::blocks);
    if (stored.hasNumberFormat)
        in.skip(stored.hasFormatText ? RecordReader(record, in.position()).u16() : 2);
    const auto block = [&](quint32 bytes) {
        Record part = record;
        part.data = record.data + std::min(in.position(), record.size);
        part.size = std::min(bytes, in.bytesLeft());
        in.skip(bytes);
        return part;
    };
    if (stored.hasFont) {
        constexpr quint32 ignored = 255, bold = 600;
        const Records::CFFont font(block(118));
        if (font.color >= 0)
            condition.fontColor = m_workbook.color(font.color);
        if (!font.keepsStyle) {
            condition.italic = font.isItalic;
            condition.bold = font.weight >= bold;
        }
        if (!font.keepsStrikeout)
            condition.strikeout = font.isStruckOut;
        if (!font.keepsUnderline && font.underline != ignored)
            condition.underline = font.underline != 0;
    }
    if (stored.hasAlignment)
        in.skip(8);
    if (stored.hasBorders)
        in.skip(8);
    if (stored.hasPattern) {
        enum {
            Solid = 1,
        };
        const Records::CFPattern fill(block(4));
        const bool isSolid = stored.keepsPattern || fill.pattern == Solid; // then the colours change places
        if (isSolid && !stored.keepsBackColor)
            condition.background = m_workbook.color(fill.backColor);
        else if (isSolid && !stored.keepsForeColor)
            condition.background = m_workbook.color(fill.foreColor);
        else if (!isSolid && fill.pattern != 0 && !stored.keepsBackColor)
            condition.background = m_workbook.color(fill.backColor);
    }

    in = RecordReader(record, record.size - tokenBytes);
    const QByteArray first = in.bytes(stored.firstBytes), second = in.bytes(stored.secondBytes);
    const QPoint cell = topLeft(format.cells);
    const auto formula = [&](const QByteArray &tokens) { return decode(tokens, QByteArray(), cell); };
    condition.comparison = stored.kind == FormulaRule ? int(Condition::Formula) : int(stored.comparison);
    condition.first = constantOf(first, record.version, record.codec);
    condition.second = constantOf(second, record.version, record.codec);
    const bool isRange = condition.comparison == Condition::Between || condition.comparison == Condition::Outside;
    const bool isConstant = condition.first.type != Value::Empty && (!isRange || condition.second.type != Value::Empty);
    if (condition.comparison == Condition::Formula) {
        condition.formula = formula(first);
    } else if (!isConstant) { // compares with other cells: the engine knows that as a formula
        static constexpr const char *operators[] = {"", "", "", "=", "<>", ">", "<", ">=", "<="};
        const QString own = "[." + columnName(cell.x()) + QString::number(cell.y() + 1) + ']';
        const QString from = formula(first), to = isRange ? formula(second) : QString("");
        if (from.isNull() || to.isNull() || condition.comparison > Condition::LessOrEqual)
            return;
        if (isRange) {
            condition.formula = "AND(" + own + ">=MIN(" + from + ';' + to + ");" + own + "<=MAX(" + from + ';' + to + "))";
            if (condition.comparison == Condition::Outside)
                condition.formula = "NOT(" + condition.formula + ')';
        } else {
            condition.formula = own + operators[condition.comparison] + '(' + from + ')';
        }
        condition.comparison = Condition::Formula;
    }
    if (condition.comparison != Condition::Formula || !condition.formula.isEmpty())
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
    RecordReader in(record);
    const int field = in.u16();
    const quint16 options = in.u16();
    const bool isTopN = options & 0x10;
    QVector<FilterCondition> conditions;
    QVector<QPair<int, int>> texts; // condition and length
    for (int i = 0; i < 2; ++i) {
        FilterCondition condition;
        condition.field = field;
        condition.isOr = i > 0 && options & 0x01;
        const int kind = in.u8();
        condition.comparison = in.u8();
        const QByteArray value = in.bytes(8);
        if (kind == 0 || value.size() < 8)
            continue;
        condition.isNumber = kind == Rk || kind == Double;
        if (kind == Rk)
            condition.text = numberText(decodeRk(readU32(value.constData())));
        else if (kind == Double)
            condition.text = numberText(readFloat64(value.constData()));
        else if (kind == Text)
            texts.append({conditions.size(), quint8(value[4])});
        else if (kind == Blanks || kind == NonBlanks)
            condition.comparison = kind == Blanks ? FilterCondition::Equal : FilterCondition::NotEqual;
        else
            continue;
        conditions.append(condition);
    }
    for (const auto &[condition, length] : qAsConst(texts))
        conditions[condition].text = record.version == Biff8 ? in.unicodeText(length) : in.byteText(length);
    if (!isTopN)
        m_sheet.filter += conditions;
}

void WorksheetHandler::handleHyperlink(const Record &record)
{
    enum Flag {
        HasMoniker = 0x01,
        HasLocation = 0x08,
        HasText = 0x10,
        HasFrame = 0x80,
        MonikerIsText = 0x100,
    };
    RecordReader in(record);
    Hyperlink link;
    const int top = in.u16(), bottom = in.u16(), left = in.u16(), right = in.u16();
    link.cells = QRect(QPoint(left, top), QPoint(std::min(right, 0xFF), bottom));
    in.skip(20);
    const quint32 flags = in.u32();
    const auto text = [&] { return upToZero(in.characters(in.u32(), true)); };
    if (flags & HasText)
        link.text = text();
    if (flags & HasFrame)
        text();
    if (flags & HasMoniker)
        link.location = flags & MonikerIsText ? linkToFile(0, text()) : readMoniker(in);
    if (flags & HasLocation) {
        const QString place = text();
        if (!place.isEmpty())
            link.location += '#' + place;
    }
    if (!link.location.isEmpty() && link.cells.isValid())
        m_sheet.links.append(link);
}

void WorksheetHandler::handleValidation(const Record &record)
{
    RecordReader in(record);
    Validation rule;
    const quint32 options = in.u32();
    rule.kind = options & 0xF;
    rule.errorStyle = options >> 4 & 0x7;
    rule.isTextList = options & 0x80;
    rule.allowsEmpty = options & 0x100;
    rule.showsPrompt = options & 0x40000;
    rule.showsError = options & 0x80000;
    rule.comparison = options >> 20 & 0xF;
    for (QString *text : {&rule.promptTitle, &rule.errorTitle, &rule.prompt, &rule.error})
        *text = upToZero(in.text16());
    QByteArray formulas[2];
    for (QByteArray &tokens : formulas) {
        const quint32 bytes = in.u16();
        in.skip(2);
        tokens = in.bytes(bytes);
    }
    rule.cells = readRanges(in);
    if (rule.cells.isEmpty())
        return;
    const QPoint cell = topLeft(rule.cells);
    const Value list = rule.isTextList ? constantOf(formulas[0], record.version, record.codec) : Value();
    rule.first = list.type == Value::String ? list.text : decode(formulas[0], QByteArray(), cell);
    rule.second = decode(formulas[1], QByteArray(), cell);
    m_sheet.validations.push_back(rule);
}

namespace
{
enum ObjectPart {
    Ending = 0x00,
    PictureFormula = 0x09,
    StateOfBox = 0x12,
};

QByteArray partOfObject(const Record &record, ObjectPart wanted)
{
    constexpr int behindCommonPart = 22;
    RecordReader in(record, behindCommonPart);
    for (quint32 part = in.u16(); part != Ending && !in.atEnd(); part = in.u16()) {
        const QByteArray content = in.bytes(in.u16());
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
    const bool isChecked = state.size() >= 2 && readU16(state.constData()) == 1;
    return QChar(kind == DrawingObject::CheckBox ? (isChecked ? 0x2612 : 0x2610) : (isChecked ? 0x25C9 : 0x25CB));
}

/// Behind the formula that says what program the file belongs to.
quint32 fileNumber(const Record &record)
{
    const QByteArray part = partOfObject(record, PictureFormula);
    const int behindFormula = part.size() >= 2 ? 2 + readU16(part.constData()) : 0;
    return behindFormula > 2 && behindFormula + 4 <= part.size() ? readU32(part.constData() + behindFormula) : 0;
}
}

void WorksheetHandler::handleObject(const Record &record)
{
    DrawingObject object;
    constexpr quint32 commonPart = 0x00120015; // its number and size, with which objects begin since 1997; some programs still write the older form
    if (record.version == Biff8 && RecordReader(record).u32() == commonPart) {
        const Records::Obj stored(record);
        object.kind = stored.belongsToFilter ? int(DrawingObject::Group) : int(stored.kind);
        object.id = stored.id;
        object.text.text = controlMark(record, stored.kind);
        object.file = fileNumber(record);
    } else if (!m_oldDrawing.addShape(record, object)) {
        return;
    }
    m_sheet.objects.push_back(std::move(object));
}

void WorksheetHandler::handleObjectText(const Record &record)
{
    const Records::TxO stored(record);
    if (m_sheet.objects.empty())
        return;
    DrawingObject &object = m_sheet.objects.back();
    object.horizontalAlignment = stored.horizontal;
    object.verticalAlignment = stored.vertical;
    if (stored.length == 0 || record.breaks.empty())
        return;
    RecordReader in(record, record.breaks.front() + 1);
    // The option byte before the first character is no different from those at later breaks.
    const QString text = in.characters(stored.length, record.data[record.breaks.front()] & 1);
    if (!object.text.text.isEmpty()) // the mark of a control
        object.text.text += ' ';
    const int start = object.text.text.size();
    for (const QChar c : text) {
        if (c.unicode() >= ' ' || c == '\t' || c == '\n')
            object.text.text += c;
        else if (c == '\r')
            object.text.text += '\n';
    }
    in.skipToBreak();
    if (object.text.text.size() != start + text.size())
        return;
    object.text.runs = fontRuns(in.bytes(std::min(stored.runBytes, in.bytesLeft())), 8);
    for (QPair<int, int> &run : object.text.runs)
        run.first += run.first > 0 ? start : 0;
}

Charting::Chart *WorksheetHandler::startChart()
{
    if (m_sheet.objects.empty() || m_sheet.objects.back().kind != DrawingObject::Chart || m_sheet.objects.back().chart)
        return nullptr;
    m_sheet.objects.back().chart = std::make_unique<Charting::Chart>();
    m_sheet.objects.back().chart->sheetName = m_sheet.name;
    return m_sheet.objects.back().chart.get();
}

void WorksheetHandler::handleNote(const Record &record)
{
    const Records::Note stored(record);
    if (!stored.isValid())
        return;
    if (record.version == Biff8) {
        m_notes.push_back({int(stored.row), int(stored.column), int(stored.object), stored.isShown});
        return;
    }
    constexpr quint32 continued = 0xFFFF;
    RecordReader in(record, 6);
    const QString text = in.byteText(in.bytesLeft()).replace('\r', '\n');
    if (stored.row != continued)
        m_sheet.notes[{int(stored.row), int(stored.column)}] = {text, false};
    else if (!m_sheet.notes.isEmpty())
        m_sheet.notes.last().text += text;
}

void WorksheetHandler::resolveNotes()
{
    for (const StoredNote &note : m_notes) {
        const auto object = std::find_if(m_sheet.objects.begin(), m_sheet.objects.end(), [&](const DrawingObject &object) {
            return object.kind == DrawingObject::Note && object.id == note.object;
        });
        if (object != m_sheet.objects.end() && !object->text.text.isEmpty())
            m_sheet.notes[{note.row, note.column}] = {object->text.text, note.isShown, int(object - m_sheet.objects.begin())};
    }
}

/// A bitmap without the header that a file has.
void WorksheetHandler::handleBackground(const Record &record)
{
    constexpr quint32 headerSize = 54, infoSize = 40, pixels = 20;
    enum {
        Bitmap = 9,
    };
    RecordReader in(record);
    const int format = in.u16();
    in.skip(2);
    const quint32 length = std::min(in.u32(), in.bytesLeft());
    if (format != Bitmap || length <= 12)
        return;
    in.skip(4);
    const quint32 width = in.u16();
    const qint32 height = qint16(in.u16());
    const quint16 planes = in.u16(), depth = in.u16();
    const QByteArray data = RecordReader(record, pixels).bytes(length - 12);

    QByteArray header(headerSize, 0);
    const auto put = [&](int offset, auto value) { qToLittleEndian(value, header.data() + offset); };
    header.replace(0, 2, "BM");
    put(2, quint32(headerSize + data.size()));
    put(10, headerSize);
    put(14, infoSize);
    put(18, width);
    put(22, height);
    put(26, planes);
    put(28, depth);
    put(34, quint32(data.size()));
    m_sheet.background = header + data;
}
}
