// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>

#include <vector>

class VyXmlElement;
class VyXmlWriter;

/**
 * Patterns of dates and times: "dd/MM/yyyy", "h:mm AP", "hh \h mm".
 *
 * Small m is always minutes. Letters that mean themselves have a backslash.
 */
namespace DatePattern
{
struct Element;

struct Part {
    const Element *element; ///< Null for a text.
    QString text;

    bool isText() const { return !element; }
    void write(VyXmlWriter &writer) const;
};

std::vector<Part> split(const QString &pattern);

/// From a format with percent codes ("%d. %m. %Y").
VYODF_EXPORT QString fromLocaleFormat(const QString &format);

/// From a `number:date-style` or `number:time-style`; the texts around it are no part of the pattern.
QString fromStyle(const VyXmlElement &dataStyle, const QString &prefix, const QString &suffix, bool elapsed);

/// The plain patterns that count hours past the day or minutes past the hour.
bool isElapsed(const QString &pattern);
}
