// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QMetaType>
#include <QString>

namespace Orvanta::Abacon
{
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

    bool operator==(const Currency &other) const;
    bool operator!=(const Currency &other) const;

    QString code(Format format = Plain) const;
    QString country() const;
    QString name() const;
    QString symbol() const;
    int index() const;
    /// "de-DE" where a file says in which country the symbol is meant.
    QString language() const { return m_language; }
    void setLanguage(const QString &language) { m_language = language; }

    /**
     * The text of entry `type` in a list of currencies to choose from. The list starts
     * at entry 2; `ok` becomes false behind the last one.
     */
    static QString chooseString(int type, bool &ok);

private:
    int m_index;
    QString m_code;
    QString m_language;
};
}
Q_DECLARE_METATYPE(Orvanta::Abacon::Currency)
