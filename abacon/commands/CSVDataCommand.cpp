// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CSVDataCommand.h"

#include <CalculationSettings.h>
#include <Localization.h>
#include <Map.h>
#include <Sheet.h>
#include <ValueConverter.h>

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
    return AbstractDataManipulator::mainProcessing();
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
        value = converter->asDate(field, &ok);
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
