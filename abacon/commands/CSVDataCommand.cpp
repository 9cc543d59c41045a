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
#include <OdfValue.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleStorage.h>
#include <UserInputStorage.h>
#include <ValueConverter.h>
#include <ValueParser.h>
#include <VyAhead.h>

#include <algorithm>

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

bool CSVDataCommand::mainProcessing()
{
    const OtherSeparators separators(sheet()->map()->calculationSettings()->locale(), m_decimalSymbol, m_thousandsSeparator);
    m_places = CopiedPlaces(Region(boundingRect(), sheet()));
    findDateOrders();
    const bool ok = AbstractDataManipulator::mainProcessing();
    AdjustColumnRowManipulator::followText(sheet(), cellsOfSeveralLines());
    m_fields = Value(); // the workbook has them
    return ok;
}

/// All others fit into their rows, and are many.
Region CSVDataCommand::cellsOfSeveralLines() const
{
    QVector<Region> cells;
    for (uint row = 0; row < m_fields.rows(); ++row) {
        for (uint column = 0; column < m_fields.columns(); ++column) {
            if (m_fields.element(column, row).asString().contains('\n'))
                cells.append(Region(m_places.cellAt(QPoint(int(column) + 1, int(row) + 1)), sheet()));
        }
    }
    return Region::united(cells);
}

void CSVDataCommand::findDateOrders()
{
    for (int column = 0; column < int(m_fields.columns()); ++column) {
        if (m_types.value(column) != VyCsvImportDialog::Date)
            continue;
        DateOrder order(sheet()->map()->calculationSettings()->locale());
        for (uint row = 0; row < m_fields.rows(); ++row)
            order.look(m_fields.element(uint(column), row).asString());
        m_dateOrders.insert(column, order);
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

bool CSVDataCommand::process(Element *element)
{
    const QRect cells = element->rect();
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

bool CSVDataCommand::writeAtOnce(Element *element)
{
    const QRect cells = element->rect();
    // Reading takes most of the time, so all cores do it.
    for (const char *text : {"word", "1 May 2024"})
        sheet()->map()->parser()->parse(text); // what the parser needs once, it has from now on
    constexpr int each = 5000;
    std::vector<VyAhead<Part>> parts;
    for (int row = cells.top(); row <= cells.bottom(); row += each)
        parts.emplace_back([=] { return read(element, row, std::min(row + each - 1, cells.bottom())); });
    ValueStorage values;
    UserInputStorage inputs;
    QVector<QPair<Cell, QString>> formulas;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const Part part = parts[i].take();
        values.insert(part.values);
        inputs.insert(part.inputs);
        formulas += part.formulas;
        sheet()->map()->mayGoOn(qint64(i), qint64(parts.size()));
    }
    for (int first = cells.left(), last; first <= cells.right(); first = last + 1) {
        const bool isWanted = wantChange(element, first, cells.top());
        for (last = first; last < cells.right() && wantChange(element, last + 1, cells.top()) == isWanted;)
            ++last;
        const QRect columns(QPoint(first, cells.top()), QPoint(last, cells.bottom()));
        if (isWanted)
            sheet()->cellStorage()->replaceContents(columns, {values.subStorage(QVector<QRect>{columns}), inputs.subStorage(QVector<QRect>{columns}), {}, {}, {}});
    }
    for (auto &[cell, text] : formulas)
        cell.parseUserInput(text, false);
    return true;
}

CSVDataCommand::Part CSVDataCommand::read(Element *element, int firstRow, int lastRow)
{
    const Map *const map = sheet()->map();
    Part part;
    for (int row = firstRow; row <= lastRow; ++row) {
        for (int column = element->rect().left(); column <= element->rect().right(); ++column) {
            bool parse = false;
            Value value = wantChange(element, column, row) ? newValue(element, column, row, &parse, nullptr) : Value();
            if (value.isEmpty())
                continue;
            const QString text = value.asString();
            if (parse && text.startsWith('=')) {
                part.formulas.append({Cell(sheet(), column, row), text});
                continue;
            }
            const Value parsed = parse ? map->parser()->parse(text) : value;
            const bool isText = parsed.isComplex() || (parsed.isString() && parsed.asString() == text);
            if (!isText) // else it is kept once
                value = parsed;
            const QString input = parse ? text : inputFor(value, map);
            const bool isNumber = (value.isInteger() || value.isFloat()) && value.format() == Value::Format::None;
            const bool isSame = isNumber && QString(OdfValue::numberText(value)).replace('.', m_decimalSymbol) == input;
            part.values.insert(column, row, value);
            part.inputs.insert(column, row, isSame ? UserInputStorage::sameAsValue() : input);
        }
    }
    return part;
}

bool CSVDataCommand::wantChange(Element *, int column, int row)
{
    return m_types.value(fieldOf(column, row).x(), VyCsvImportDialog::Generic) != VyCsvImportDialog::None;
}

/// Banks also write "12,50-".
Value CSVDataCommand::withSignInFront(const Value &field) const
{
    const QString text = field.asString().trimmed();
    const QString amount = text.endsWith('-') ? text.chopped(1).trimmed() : QString();
    if (amount.isEmpty() || !amount.back().isDigit())
        return field;
    bool isNumber = false;
    sheet()->map()->parser()->tryParseNumber('-' + amount, &isNumber);
    return isNumber ? Value('-' + amount) : field;
}

Value CSVDataCommand::newValue(Element *, int column, int row, bool *parse, Format::Type *)
{
    const QPoint position = fieldOf(column, row);
    const int place = position.x();
    const Value field = m_fields.element(uint(place), uint(position.y()));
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
    case VyCsvImportDialog::Currency:
        value = converter->asFloat(withSignInFront(field), &ok);
        value.setFormat(Value::Format::Money);
        break;
    default:
        break;
    }
    if (ok)
        return value;
    *parse = true; // a title, for example
    return withSignInFront(field);
}
