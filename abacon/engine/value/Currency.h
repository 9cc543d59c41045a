// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Value.h"
#include "abaconodf_export.h"

#include <QMetaType>
#include <QString>

namespace Orvanta::Abacon
{
class Localization;

/**
 * The currency of a money format: an entry of the table of currencies, or the text
 * of one that the table doesn't know (index 1).
 */
class ABACONODF_EXPORT Currency
{
public:
    enum Format {
        Plain, ///< EUR, $
        Bracketed, ///< [$EUR], $
    };

    explicit Currency(int index = 0);
    explicit Currency(const QString &code, Format format = Plain);
    /// That of an amount which isn't in the workbook's own.
    static Currency of(Value::Format money);

    bool operator==(const Currency &other) const;
    bool operator!=(const Currency &other) const;

    QString code(Format format = Plain) const;
    QString country() const;
    QString name() const;
    QString symbol() const;
    int index() const;
    /// How an amount in this currency is meant in a workbook of this locale, so that no result shows it in another one.
    Value::Format valueFormat(const Localization &locale) const;
    /// "de-DE" where a file says in which country the symbol is meant.
    QString language() const { return m_language; }
    void setLanguage(const QString &language) { m_language = language; }

    /**
     * The text of entry `type` in a list of currencies to choose from. The list starts
     * at entry 2; `ok` becomes false behind the last one.
     */
    static QString chooseString(int type, bool &ok);

private:
    /// "EUR" is known by its symbol.
    static Currency ofIsoCode(const QString &code);
    QString isoCode() const; ///< if it can be told, else the symbol

    int m_index;
    QString m_code;
    QString m_language;
};
}
Q_DECLARE_METATYPE(Orvanta::Abacon::Currency)
