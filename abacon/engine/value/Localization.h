// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <KLocale>

#include <QLocale>

class QDomDocument;
class QDomElement;
class VyXmlElement;

namespace Orvanta::Abacon
{
/**
 * The signs, separators and formats under which a workbook's numbers and dates are read and shown.
 *
 * A new one has the user's own settings. Building them takes a millisecond, so this is
 * done once per process and copied from then on.
 */
class ABACONODF_EXPORT Localization : public KLocale
{
public:
    Localization();

    /// Goes back to the user's own settings.
    void defaultSystemConfig();

    /// Typographic blanks and apostrophes as they are typed; numbers from elsewhere have them as separators.
    static QString typeable(QString text);

    /// A date by one of KLocale's formats. KLocale itself has only English names for months and days.
    static QString dateText(const QDate &date, const QString &format, const QLocale &names = QLocale::system());

    void load(const VyXmlElement &element);
    QDomElement save(QDomDocument &doc) const;
};
}
