// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"

#include <VyXml.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <tuple>

namespace Orvanta::Abacon
{
// Keeps a workbook's calculation settings and exchanges part of them with ODF. What ODF knows sits
// together in `m_stored`, which `loadOdf` replaces as a whole and `saveOdf` compares with ODF's
// defaults to see whether anything needs writing. Locale, file name, automatic calculation and
// decimal precision lie outside it and survive loading. A new object starts with other search
// settings than ODF's defaults, and these give way as soon as a body is loaded, even one without
// settings.
CalculationSettings::CalculationSettings()
    : m_locale(std::make_unique<Localization>())
{
    // What users expect of "apple" and "Sm*th"; a loaded workbook says what it was written for.
    m_stored.caseSensitive = false;
    // With these two values `m_stored` differs from ODF's defaults, so `saveOdf` writes the
    // element for a new workbook too.
    m_stored.searchPattern = SearchPattern::Wildcards;
}

// The object stays the owner. The locale can be changed through the pointer even when the settings
// are const.
Localization *CalculationSettings::locale() const
{
    return m_locale.get();
}

// Years below 100 count from 1900: 30 becomes 1930 and 99 becomes 1999, while 100 stays as it is.
void CalculationSettings::setReferenceYear(int year)
{
    m_stored.referenceYear = year >= 100 ? year : year + 1900;
}

int CalculationSettings::referenceYear() const
{
    return m_stored.referenceYear;
}

// An invalid date is ignored and the previous one stays.
void CalculationSettings::setReferenceDate(const QDate &date)
{
    if (date.isValid())
        m_stored.referenceDate = date;
}

QDate CalculationSettings::referenceDate() const
{
    return m_stored.referenceDate;
}

void CalculationSettings::setDefaultDecimalPrecision(int precision)
{
    m_decimalPrecision = precision;
}

int CalculationSettings::defaultDecimalPrecision() const
{
    return m_decimalPrecision;
}

void CalculationSettings::setFileName(const QString &fileName)
{
    m_fileName = fileName;
}

const QString &CalculationSettings::fileName() const
{
    return m_fileName;
}

void CalculationSettings::setAutoCalculationEnabled(bool enable)
{
    m_autoCalculation = enable;
}

bool CalculationSettings::isAutoCalculationEnabled() const
{
    return m_autoCalculation;
}

void CalculationSettings::setCaseSensitiveComparisons(Qt::CaseSensitivity sensitivity)
{
    m_stored.caseSensitive = sensitivity == Qt::CaseSensitive;
}

Qt::CaseSensitivity CalculationSettings::caseSensitiveComparisons() const
{
    return m_stored.caseSensitive ? Qt::CaseSensitive : Qt::CaseInsensitive;
}

void CalculationSettings::setSearchPattern(SearchPattern pattern)
{
    m_stored.searchPattern = pattern;
}

CalculationSettings::SearchPattern CalculationSettings::searchPattern() const
{
    return m_stored.searchPattern;
}

bool CalculationSettings::searchMatchesWholeCell() const
{
    return m_stored.wholeCell;
}

// Kept as finished markup, the same form in which `loadOdf` keeps the element. It declares its own
// namespace, so it stands alone. For example, 100 and 0.001 give steps "100" and
// maximum-difference "0.001".
void CalculationSettings::setIteration(int mostSteps, double difference)
{
    m_stored.iteration = QString("<table:iteration xmlns:table=\"%1\" table:status=\"enable\" table:steps=\"%2\" table:maximum-difference=\"%3\"/>")
                             .arg(VyXmlNS::table).arg(mostSteps).arg(difference).toUtf8();
}

void CalculationSettings::setPrecisionAsShown(bool asShown)
{
    m_stored.precisionAsShown = asShown;
}

// Only the exact opposite of the default changes the result; a missing or odd value gives the
// default. With default true, "false" yields true != true, so false, and a missing attribute
// yields false != true, so true.
static bool flag(const VyXmlElement &settings, const char *name, bool defaultValue)
{
    const QString opposite = defaultValue ? "false" : "true";
    return (settings.attributeNS(VyXmlNS::table, name) == opposite) != defaultValue;
}

// A missing value type counts as a date. Another type gives a warning and the usual day; an
// unreadable date gives the usual day silently.
static QDate nullDate(const VyXmlElement &element)
{
    const QDate usual(1899, 12, 30);
    const QString type = element.attributeNS(VyXmlNS::table, "value-type", "date");
    if (type != "date") {
        qWarning("The workbook's null date is a \"%s\" and not a date; taking 1899-12-30.", qPrintable(type));
        return usual;
    }
    const QDate date = QDate::fromString(element.attributeNS(VyXmlNS::table, "date-value"), Qt::ISODate);
    return date.isValid() ? date : usual;
}

void CalculationSettings::loadOdf(const VyXmlElement &body)
{
    // Has to come before the early return, or a body without settings would keep those of the
    // workbook before.
    m_stored = Stored();
    const VyXmlElement settings = VyXml::namedItemNS(body, VyXmlNS::table, "calculation-settings");
    if (settings.isNull())
        return;

    m_stored.caseSensitive = flag(settings, "case-sensitive", true);
    m_stored.precisionAsShown = flag(settings, "precision-as-shown", false);
    m_stored.wholeCell = flag(settings, "search-criteria-must-apply-to-whole-cell", true);
    m_stored.findLabels = flag(settings, "automatic-find-labels", true);
    // Wildcards win if both kinds are switched on. If neither attribute is there, the regular
    // expressions from `Stored` remain.
    if (flag(settings, "use-wildcards", false))
        m_stored.searchPattern = SearchPattern::Wildcards;
    else if (!flag(settings, "use-regular-expressions", true))
        m_stored.searchPattern = SearchPattern::PlainText;

    bool isNumber = false;
    const int year = settings.attributeNS(VyXmlNS::table, "null-year").toInt(&isNumber);
    if (isNumber)
        m_stored.referenceYear = year;

    const VyXmlElement date = VyXml::namedItemNS(settings, VyXmlNS::table, "null-date");
    if (!date.isNull())
        m_stored.referenceDate = nullDate(date);
    const VyXmlElement iteration = VyXml::namedItemNS(settings, VyXmlNS::table, "iteration");
    // Kept as markup without being interpreted, so that saving can hand it on.
    if (!iteration.isNull())
        m_stored.iteration = VyXml::toXml(iteration);
}

bool CalculationSettings::saveOdf(VyXmlWriter &writer) const
{
    const Stored defaults;
    if (m_stored == defaults)
        return true;

    writer.startElement("table:calculation-settings");
    writer.addAttribute("table:case-sensitive", m_stored.caseSensitive);
    writer.addAttribute("table:precision-as-shown", m_stored.precisionAsShown);
    writer.addAttribute("table:search-criteria-must-apply-to-whole-cell", m_stored.wholeCell);
    writer.addAttribute("table:automatic-find-labels", m_stored.findLabels);
    // Plain text is written as false for both attributes, which `loadOdf` turns back into
    // `PlainText`.
    writer.addAttribute("table:use-regular-expressions", m_stored.searchPattern == SearchPattern::RegularExpressions);
    writer.addAttribute("table:use-wildcards", m_stored.searchPattern == SearchPattern::Wildcards);
    writer.addAttribute("table:null-year", m_stored.referenceYear);
    if (m_stored.referenceDate != defaults.referenceDate) {
        writer.startElement("table:null-date");
        writer.addAttribute("table:date-value", m_stored.referenceDate.toString(Qt::ISODate));
        writer.endElement();
    }
    if (!m_stored.iteration.isEmpty())
        writer.addCompleteElement(m_stored.iteration);
    writer.endElement();
    return true;
}

// A new field of `Stored` has to join this list; otherwise `saveOdf` would write nothing when that
// field alone differs from the default.
bool CalculationSettings::Stored::operator==(const Stored &other) const
{
    const auto fields = [](const Stored &s) {
        return std::tie(s.caseSensitive, s.searchPattern, s.wholeCell, s.precisionAsShown, s.findLabels, s.referenceYear, s.referenceDate, s.iteration);
    };
    return fields(*this) == fields(other);
}
}
