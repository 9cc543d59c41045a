// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <KLocale>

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

    void load(const VyXmlElement &element);
    QDomElement save(QDomDocument &doc) const;
};
}
