// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPageFormat.h"

#include <KLocalizedString>

#include <QLocale>

#include <utility>

namespace
{
// In the order of the formats. The last two of the first seven are no paper that can be bought.
// clang-format off
constexpr QPageSize::PageSizeId paper[] = {
    QPageSize::A3, QPageSize::A4, QPageSize::A5, QPageSize::Letter, QPageSize::Legal, QPageSize::Custom,
    QPageSize::Custom, QPageSize::B5, QPageSize::Executive, QPageSize::A2, QPageSize::A6,
};
// clang-format on
constexpr int formatCount = sizeof paper / sizeof *paper;

QSizeF uprightSize(VyPageFormat::Format format)
{
    if (format == VyPageFormat::Screen)
        return QSizeF(210, 280);
    if (format == VyPageFormat::Custom)
        format = VyPageFormat::defaultFormat();
    return QPageSize::size(paper[format], QPageSize::Millimeter);
}
}

qreal VyPageFormat::width(Format format, Orientation orientation)
{
    const QSizeF size = uprightSize(format);
    return orientation == Landscape || format == Screen ? size.height() : size.width();
}

qreal VyPageFormat::height(Format format, Orientation orientation)
{
    const QSizeF size = uprightSize(format);
    return orientation == Landscape || format == Screen ? size.width() : size.height();
}

QString VyPageFormat::formatString(Format format)
{
    if (format == Screen)
        return QStringLiteral("Screen");
    if (format == Custom)
        return QStringLiteral("Custom");
    return QPageSize::key(paper[format]);
}

VyPageFormat::Format VyPageFormat::formatFromString(const QString &name)
{
    const int index = pageFormatNames().indexOf(name);
    return index < 0 ? defaultFormat() : Format(index);
}

VyPageFormat::Format VyPageFormat::defaultFormat()
{
    return QLocale().measurementSystem() == QLocale::ImperialUSSystem ? Letter : A4;
}

QStringList VyPageFormat::pageFormatNames()
{
    QStringList names;
    for (int format = 0; format < formatCount; ++format)
        names << formatString(Format(format));
    return names;
}

QStringList VyPageFormat::localizedPageFormatNames()
{
    QStringList names;
    for (int format = 0; format < formatCount; ++format) {
        if (format == Screen)
            names << i18nc("Page size", "Screen");
        else if (format == Custom)
            names << i18nc("Page size", "Custom");
        else
            names << QPageSize::name(paper[format]);
    }
    return names;
}

QPageSize::PageSizeId VyPageFormat::printerPageSize(Format format)
{
    return format == Screen ? paper[defaultFormat()] : paper[format];
}
