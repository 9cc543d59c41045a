// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QPageSize>
#include <QStringList>

/// The paper sizes that documents and dialogs know by name.
class VYODF_EXPORT VyPageFormat
{
public:
    /// The numbers are stored in documents and settings.
    enum Format {
        A3 = 0,
        A4 = 1,
        A5 = 2,
        Letter = 3,
        Legal = 4,
        Screen = 5,
        Custom = 6,
        B5 = 7,
        Executive = 8,
        A2,
        A6,
    };
    enum Orientation {
        Portrait = 0,
        Landscape = 1,
    };

    /// In millimetres; never 0.
    static qreal width(Format format, Orientation orientation = Portrait);
    static qreal height(Format format, Orientation orientation = Portrait);

    static QString formatString(Format format);
    static Format formatFromString(const QString &name);
    static Format defaultFormat();

    /// Both lists have the order of the formats.
    static QStringList pageFormatNames();
    static QStringList localizedPageFormatNames();

    static QPageSize::PageSizeId printerPageSize(Format format);
};
