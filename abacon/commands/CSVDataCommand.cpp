// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CSVDataCommand.h"

#include "AdjustColumnRowManipulator.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <CellContents.h>
#include <CellStorage.h>
#include <FormatForInput.h>
#include <FormulaStorage.h>
#include <Localization.h>
#include <Map.h>
#include <OdfFormula.h>
#include <OdfValue.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleStorage.h>
#include <UserInputStorage.h>
#include <ValueConverter.h>
#include <ValueParser.h>
#include <VyAhead.h>

#include <QMutex>

#include <algorithm>
#include <memory>

using namespace Orvanta::Abacon;

namespace
{
/// The workbook reads and writes numbers with other separators as long as this lives.
class OtherSeparators
{
public:
    OtherSeparators(Localization *locale, const QString &decimal, const QString &thousands)
        : m_locale(locale)
        , m_former{locale->decimalSymbol(), locale->thousandsSeparator(), locale->monetaryDecimalSymbol(), locale->monetaryThousandsSeparator()}
    {
        set({decimal, thousands, decimal, thousands});
    }
    ~OtherSeparators() { set(m_former); }

private:
    struct Separators {
        QString decimal, thousands, monetaryDecimal, monetaryThousands;
    };
    void set(const Separators &separators)
    {
        m_locale->setDecimalSymbol(separators.decimal);
        m_locale->setThousandsSeparator(separators.thousands);
        m_locale->setMonetaryDecimalSymbol(separators.monetaryDecimal);
        m_locale->setMonetaryThousandsSeparator(separators.monetaryThousands);
    }

    Localization *const m_locale;
    const Separators m_former;
};
}

/// Long lists say the same again and again: equal texts are kept once, from the second one on.
class CSVDataCommand::KnownTexts
{
public:
    Value shared(const Value &text)
    {
        const uint hash = qHash(text.asString());
        Text &place = m_texts[hash % m_texts.size()];
        if (place.hash == hash && place.value == text)
            return place.value;
        if (std::exchange(place.lastHash, hash) == hash)
            place = {hash, hash, text};
        return text;
    }

private:
    struct Text {
        uint hash;
        uint lastHash; ///< of the last other one that belongs to this place
        Value value;
    };
    std::vector<Text> m_texts = std::vector<Text>(1 << 15);
};

/// As many as threads need at a time.
class CSVDataCommand::KnownTextLists
{
public:
    std::unique_ptr<KnownTexts> take()
    {
        const QMutexLocker locker(&m_mutex);
        if (m_free.empty())
            return std::make_unique<KnownTexts>();
        std::unique_ptr<KnownTexts> texts = std::move(m_free.back());
        m_free.pop_back();
        return texts;
    }
    void giveBack(std::unique_ptr<KnownTexts> texts)
    {
        const QMutexLocker locker(&m_mutex);
        m_free.push_back(std::move(texts));
    }

private:
    QMutex m_mutex;
    std::vector<std::unique_ptr<KnownTexts>> m_free;
};

bool CSVDataCommand::mainProcessing()
{
    const Localization *const locale = sheet()->map()->calculationSettings()->locale();
    Localization written = *locale;
    written.setDecimalSymbol(m_decimalSymbol);
    written.setThousandsSeparator(m_thousandsSeparator);
    const bool ok = readFields();
    for (auto &[cell, text] : std::exchange(m_formulas, {}))
        cell.parseUserInput(Odf::translatedFormula(text, written, *locale), false);
    return ok;
}

void CSVDataCommand::enter(Cell &cell, const QString &text)
{
    if (text.startsWith('=') && !cell.isText()) {
        m_formulas.append({cell, text});
        leadNowhere(cell);
    } else {
        AbstractDataManipulator::enter(cell, text);
    }
}

bool CSVDataCommand::readFields()
{
    const OtherSeparators separators(sheet()->map()->calculationSettings()->locale(), m_decimalSymbol, m_thousandsSeparator);
    m_places = ShownCells(boundingRect(), sheet());
    findDateOrders();
    m_knownTexts = std::make_shared<KnownTextLists>(); // a filter may leave thousands of parts, which share them
    const bool ok = AbstractDataManipulator::mainProcessing();
    AdjustColumnRowManipulator::followText(sheet(), cellsOfSeveralLines());
    m_fields = nullptr;
    m_knownTexts.reset();
    m_recentRow = {};
    return ok;
}

/// All others fit into their rows, and are many.
Region CSVDataCommand::cellsOfSeveralLines() const
{
    QVector<Region> cells;
    sheet()->valueStorage()->forEachCell([&](int column, int row, const Value &value) {
        if (value.isString() && value.asString().contains('\n') && contains(QPoint(column, row), sheet()))
            cells.append(Region(QPoint(column, row), sheet()));
    });
    return Region::united(cells);
}

void CSVDataCommand::findDateOrders()
{
    for (int column = 0; column < m_types.size(); ++column) {
        if (m_types.at(column) == VyCsvImportDialog::Date)
            m_dateOrders.insert(column, DateOrder(sheet()->map()->calculationSettings()->locale()));
    }
    for (int row = 0; row < m_rows && !m_dateOrders.isEmpty(); ++row) {
        const QVector<QString> fields = m_fields(row);
        for (auto order = m_dateOrders.begin(); order != m_dateOrders.end(); ++order)
            order->look(fields.value(order.key()));
    }
}

/// Those that come in as texts, or all others.
Region CSVDataCommand::columns(const QRect &cells, bool ofTexts) const
{
    QVector<Region> columns;
    for (int column = cells.left(); column <= cells.right(); ++column) {
        if ((m_types.value(fieldOf(column, cells.top()).x(), VyCsvImportDialog::Generic) == VyCsvImportDialog::Text) == ofTexts)
            columns.append(Region(QRect(column, cells.top(), 1, cells.height()), sheet()));
    }
    return Region::united(columns);
}

/// Cells formatted as texts take everything as it stands.
static bool holdsTextCells(const Sheet *sheet, const Region &cells)
{
    const auto isText = [](const auto &look) { return !look.second.parentName().isEmpty() || look.second.formatType() == Format::Text; };
    const QVector<QRect> ranges = cells.rects();
    return std::any_of(ranges.begin(), ranges.end(), [&](const QRect &range) {
        const auto looks = sheet->styleStorage()->looks(range);
        return std::any_of(looks.begin(), looks.end(), isText);
    });
}

bool CSVDataCommand::process(const Element &element)
{
    const QRect cells = element.rect();
    const bool isPlain = sheet()->cellStorage()->hasPlainContent(cells) && !holdsTextCells(sheet(), columns(cells, false)) && !sheet()->getFirstLetterUpper();
    if (!(isPlain ? writeAtOnce(element) : AbstractDataManipulator::process(element)))
        return false;
    adaptFormats(Region(cells, sheet()));
    // What somebody types there later is a text, too: account numbers keep their zeros.
    Style text;
    text.setFormatType(Format::Text);
    sheet()->cellStorage()->setStyle(columns(cells, true), text);
    return true;
}

bool CSVDataCommand::writeAtOnce(const Element &element)
{
    const QRect cells = element.rect();
    // Reading takes most of the time, so all cores do it.
    for (const char *text : {"word", "1 May 2024"})
        sheet()->map()->parser()->parse(text); // what the parser needs once, it has from now on
    constexpr int each = 5000;
    KnownTextLists &texts = *m_knownTexts;
    std::vector<VyAhead<Part>> parts;
    for (int row = cells.top(); row <= cells.bottom(); row += each) {
        parts.emplace_back([=, &texts] {
            std::unique_ptr<KnownTexts> known = texts.take();
            Part part = read(element, row, std::min(row + each - 1, cells.bottom()), *known);
            texts.giveBack(std::move(known));
            return part;
        }, cells.height() > each);
    }
    CellContents contents;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const Part part = parts[i].take();
        contents.values.insert(part.values);
        contents.inputs.insert(part.inputs);
        m_formulas += part.formulas;
        sheet()->map()->mayGoOn(qint64(i), qint64(parts.size()));
    }
    addKept(cells, contents);
    if (this->cells().size() == 1)
        m_fields = nullptr; // the text may be as large as all that comes next
    for (int first = cells.left(), last; first <= cells.right(); first = last + 1) {
        const bool isWanted = isRead(first, cells.top());
        for (last = first; last < cells.right() && isRead(last + 1, cells.top()) == isWanted;)
            ++last;
        const QRect columns(QPoint(first, cells.top()), QPoint(last, cells.bottom()));
        if (isWanted)
            sheet()->cellStorage()->replaceContents(columns, contents.part({columns}));
    }
    return true;
}

CSVDataCommand::Part CSVDataCommand::read(const Element &element, int firstRow, int lastRow, KnownTexts &known)
{
    const Map *const map = sheet()->map();
    Part part;
    for (int row = firstRow; row <= lastRow; ++row) {
        const QVector<QString> fields = m_fields(fieldOf(element.rect().left(), row).y());
        for (int column = element.rect().left(); column <= element.rect().right(); ++column) {
            const int place = fieldOf(column, row).x();
            if (place >= fields.size() || !wantChange(element, column, row))
                continue;
            bool parse = false;
            Value value = valueOf(Value(fields.at(place)), place, &parse);
            if (value.isEmpty())
                continue;
            const QString text = value.asString();
            if (parse && text.startsWith('=')) {
                part.formulas.append({Cell(sheet(), column, row), text});
                continue;
            }
            const Value parsed = parse ? map->parser()->parse(text) : value;
            const bool isText = parsed.isComplex() || (parsed.isString() && parsed.asString() == text);
            value = isText ? known.shared(value) : parsed;
            const QString input = !parse ? inputFor(value, map) : (isText ? value.asString() : text);
            const bool isSame = isPlainNumber(value) && QString(OdfValue::numberText(value)).replace('.', m_decimalSymbol) == input;
            part.values.insert(column, row, value);
            part.inputs.insert(column, row, isSame ? UserInputStorage::sameAsValue() : (isText ? input : known.shared(Value(input)).asString()));
        }
    }
    return part;
}

bool CSVDataCommand::wantChange(const Element &, int column, int row)
{
    return isRead(column, row) && !isKept(column, row);
}

/// People may leave out columns.
bool CSVDataCommand::isRead(int column, int row) const
{
    return m_types.value(fieldOf(column, row).x(), VyCsvImportDialog::Generic) != VyCsvImportDialog::None;
}

bool CSVDataCommand::isKept(int column, int row) const
{
    const QPoint field = fieldOf(column, row);
    return field.x() == 0 && std::size_t(field.y()) < m_keptLines.size() && m_keptLines[std::size_t(field.y())];
}

void CSVDataCommand::addKept(const QRect &cells, CellContents &contents) const
{
    if (m_keptLines.empty())
        return;
    for (int row = cells.top(); row <= cells.bottom(); ++row) {
        if (!isKept(cells.left(), row))
            continue;
        const auto add = [&](const auto &former, auto &storage) {
            if (former.contains(cells.left(), row))
                storage.insert(cells.left(), row, former.lookup(cells.left(), row));
        };
        CellContents::forEach(add, sheet()->cellStorage()->contents(), contents);
    }
}

/// Banks also write "12,50-". What has no decimals may be a year, or the number of a part, unless all are amounts there.
Value CSVDataCommand::withSignInFront(const Value &field, bool isAmount) const
{
    const QString text = field.asString().trimmed();
    const QString amount = text.endsWith('-') ? text.chopped(1).trimmed() : QString();
    if (amount.isEmpty() || !amount.back().isDigit() || !(isAmount || amount.contains(m_decimalSymbol)))
        return field;
    bool isNumber = false;
    sheet()->map()->parser()->tryParseNumber('-' + amount, &isNumber);
    return isNumber ? Value('-' + amount) : field;
}

Value CSVDataCommand::newValue(const Element &, int column, int row, bool *parse, Format::Type *)
{
    const QPoint position = fieldOf(column, row);
    if (m_recentRow.first != position.y())
        m_recentRow = {position.y(), m_fields(position.y())};
    return valueOf(Value(m_recentRow.second.value(position.x())), position.x(), parse);
}

Value CSVDataCommand::valueOf(const Value &field, int place, bool *parse) const
{
    if (field.asString().isEmpty() || place >= m_types.size())
        return Value();
    const ValueConverter *const converter = sheet()->map()->converter();
    bool ok = false;
    Value value = field;
    switch (m_types.at(place)) {
    case VyCsvImportDialog::Text:
        return field;
    case VyCsvImportDialog::Date:
        value = converter->asDate(Value(m_dateOrders.constFind(place)->readable(field.asString())), &ok);
        break;
    case VyCsvImportDialog::Currency: {
        const Value read = sheet()->map()->parser()->parse(withSignInFront(field, true).asString());
        const Value::Format kind = read.format();
        ok = read.isNumber() && !read.isComplex() && (kind == Value::Format::Number || kind == Value::Format::Percent || Value::isMoney(kind)); // no date
        value = ok ? Value(read.asFloat()) : field;
        value.setFormat(Value::Format::Money);
        break;
    }
    default:
        break;
    }
    if (ok)
        return value;
    *parse = true; // a title, for example
    return withSignInFront(field, false);
}
