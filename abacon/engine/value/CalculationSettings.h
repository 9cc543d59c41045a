// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Format.h"
#include "Localization.h"
#include "abaconodf_export.h"

#include <QDate>
#include <QString>

#include <memory>

class VyXmlElement;
class VyXmlWriter;

namespace Orvanta::Abacon
{
/**
 * The settings under which a workbook's values are read, calculated and shown.
 *
 * Everybody who needs them reads them afresh on each use, so a change acts at once.
 */
class ABACONODF_EXPORT CalculationSettings
{
public:
    /// What a text criterion such as "Sm*th" means.
    enum class SearchPattern {
        PlainText,
        Wildcards,
        RegularExpressions,
    };

    CalculationSettings();
    CalculationSettings(const CalculationSettings &) = delete;
    CalculationSettings &operator=(const CalculationSettings &) = delete;

    Localization *locale() const;

    /// The year that begins the hundred years in which two-digit years lie; 30 stands for 1930.
    void setReferenceYear(int year);
    int referenceYear() const;

    /// The day with the number 0.
    void setReferenceDate(const QDate &date);
    QDate referenceDate() const;

    /// How many decimals a number shows when its cell doesn't say; -1: as many as it has.
    void setDefaultDecimalPrecision(int precision);
    int defaultDecimalPrecision() const;

    void setFileName(const QString &fileName);
    const QString &fileName() const;

    void setAutoCalculationEnabled(bool enable);
    bool isAutoCalculationEnabled() const;

    void setCaseSensitiveComparisons(Qt::CaseSensitivity sensitivity);
    Qt::CaseSensitivity caseSensitiveComparisons() const;

    void setSearchPattern(SearchPattern pattern);
    SearchPattern searchPattern() const;

    /// Whether a text criterion must fit the whole text of a cell or only a part of it.
    bool searchMatchesWholeCell() const;

    /// How other programs calculate circles of formulas: until nothing changes any more than by `difference`.
    void setIteration(int mostSteps, double difference);

    /// Whether other programs calculate with numbers as their cells show them.
    void setPrecisionAsShown(bool asShown);

    /// Reads the settings from an ODF spreadsheet body; what isn't there gets ODF's defaults.
    void loadOdf(const VyXmlElement &body);
    bool saveOdf(VyXmlWriter &writer) const;

private:
    /// What ODF keeps of the settings, with ODF's defaults.
    struct Stored {
        bool caseSensitive = true;
        SearchPattern searchPattern = SearchPattern::RegularExpressions;
        bool wholeCell = true;
        bool precisionAsShown = false;
        bool findLabels = true;
        int referenceYear = 1930;
        QDate referenceDate = QDate(1899, 12, 30);
        QByteArray iteration; ///< markup

        bool operator==(const Stored &other) const;
    };

    const std::unique_ptr<Localization> m_locale;
    Stored m_stored;
    bool m_autoCalculation = true;
    int m_decimalPrecision = -1;
    QString m_fileName;
};
}
