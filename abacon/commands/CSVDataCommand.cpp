// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CSVDataCommand.h"

#include "AdjustColumnRowManipulator.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <Localization.h>
#include <Map.h>
#include <Sheet.h>
#include <ValueConverter.h>
#include <ValueParser.h>
#include <VyAhead.h>

#include <thread>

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
    findDateOrders();
    readFields();
    const bool ok = AbstractDataManipulator::mainProcessing();
    AdjustColumnRowManipulator::followText(sheet(), cellsOfSeveralLines());
    m_read = {}; // the workbook has them
    m_fields = Value();
    return ok;
}

/// All others fit into their rows, and are many.
Region CSVDataCommand::cellsOfSeveralLines() const
{
    QVector<Region> cells;
    const QPoint corner = firstRange().topLeft();
    for (uint row = 0; row < m_fields.rows(); ++row) {
        for (uint column = 0; column < m_fields.columns(); ++column) {
            if (m_fields.element(column, row).asString().contains('\n'))
                cells.append(Region(corner + QPoint(int(column), int(row)), sheet()));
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

/// Numbers and dates take most of the time, so all cores look for them.
void CSVDataCommand::readFields()
{
    const int columns = int(m_fields.columns()), rows = int(m_fields.rows());
    const ValueParser *const parser = sheet()->map()->parser();
    for (const char *text : {"word", "1 May 2024"})
        parser->parse(text); // what it needs once, it has from now on
    m_read.resize(std::size_t(rows));
    const auto read = [=](int first, int last) {
        for (int row = first; row < last; ++row) {
            std::vector<Value> &values = m_read[std::size_t(row)];
            for (int column = columns - 1; column >= 0; --column) {
                const Value field = m_fields.element(uint(column), uint(row));
                if (field.isEmpty() || m_types.value(column, VyCsvImportDialog::Text) != VyCsvImportDialog::Generic)
                    continue;
                if (values.empty())
                    values.resize(std::size_t(column) + 1);
                const Value value = parser->parse(field.asString());
                values[std::size_t(column)] = value.isString() && value.asString() == field.asString() ? field : value; // a text is kept once
            }
        }
    };
    const int blocks = std::max(1, int(std::thread::hardware_concurrency()));
    std::vector<VyAhead<void>> running;
    for (int block = 0; block < blocks; ++block)
        running.emplace_back([=] { read(int(qint64(rows) * block / blocks), int(qint64(rows) * (block + 1) / blocks)); });
    for (VyAhead<void> &block : running)
        block.take();
}

bool CSVDataCommand::isKnown(const Cell &cell, const QString &text, Value *value) const
{
    const QPoint place = cell.cellPosition() - firstRange().topLeft();
    if (!QRect(0, 0, int(m_fields.columns()), int(m_fields.rows())).contains(place))
        return false;
    const std::vector<Value> &line = m_read[std::size_t(place.y())];
    if (place.x() >= int(line.size()))
        return false;
    const Value &read = line[std::size_t(place.x())];
    if (read.isEmpty() || read.isComplex() || !isReadAlone(cell, text))
        return false;
    *value = read;
    return true;
}

bool CSVDataCommand::wantChange(Element *element, int column, int)
{
    return m_types.value(column - element->rect().left(), VyCsvImportDialog::Generic) != VyCsvImportDialog::None;
}

Value CSVDataCommand::newValue(Element *element, int column, int row, bool *parse, Format::Type *)
{
    const int place = column - element->rect().left();
    const Value field = m_fields.element(place, row - element->rect().top());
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
        value = converter->asFloat(field, &ok);
        value.setFormat(Value::Format::Money);
        break;
    default:
        break;
    }
    if (ok)
        return value;
    *parse = true; // a title, for example
    return field;
}
