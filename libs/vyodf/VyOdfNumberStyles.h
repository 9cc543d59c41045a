// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QList>
#include <QPair>
#include <QString>

class VyGenStyles;
class VyXmlElement;

/**
 * Number formats as patterns ("0.00", "dd.MM.yyyy") and as data styles.
 *
 * What is saved here is read back as the same pattern, letter for letter.
 */
class VYODF_EXPORT VyOdfNumberStyles
{
public:
    enum Format {
        Number = 0,
        Scientific,
        Fraction,
        Currency,
        Percentage,
        Date,
        Time,
        Boolean,
        Text,
    };

    struct NumericStyleFormat {
        QString formatStr; ///< The pattern without prefix, suffix, symbol and percent sign.
        QString prefix;
        QString suffix;
        Format type = Text;
        int precision = -1; ///< Decimals; -1 when the style leaves them open.
        QString currencySymbol;
        QString currencyLanguage; ///< "de-DE", for those who ask in which country the symbol is meant
        QString symbolPlace; ///< "¤0", "0 ¤": the symbol before or behind the number.
        bool thousandsSep = false;
        bool elapsed = false; ///< Hours or minutes go on past the day or hour.
        QList<QPair<QString, QString>> styleMaps; ///< Condition and name of the style that applies then.
    };

    static NumericStyleFormat loadOdfNumberStyle(const VyXmlElement &dataStyle);

    // Each returns the name of the stored style.
    static QString saveOdfNumberStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix, bool thousandsSep);
    static QString saveOdfScientificStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix, bool thousandsSep);
    /// The pattern may say where the symbol stands ("¤0.00"); else the locale decides.
    static QString saveOdfCurrencyStyleOf(const QString &language, VyGenStyles &styles, const QString &pattern, const QString &symbol, const QString &prefix,
                                          const QString &suffix);
    static QString saveOdfCurrencyStyle(VyGenStyles &styles, const QString &pattern, const QString &symbol, const QString &prefix, const QString &suffix);
    static QString saveOdfPercentageStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix);
    /// With `localeFormat` the pattern has percent codes ("%d. %m. %Y").
    static QString saveOdfDateStyle(VyGenStyles &styles, const QString &pattern, bool localeFormat, const QString &prefix, const QString &suffix);
    static QString saveOdfTimeStyle(VyGenStyles &styles, const QString &pattern, bool localeFormat, const QString &prefix, const QString &suffix);
    /// Hours that count on past the day, whatever stands around them. Of "h:mm" and its like the pattern alone says so.
    static QString saveOdfDurationStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix);
    static QString saveOdfFractionStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix);
};
