// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

/// The styles that every imported document has, whatever stands in it.
namespace FixedStyles
{
extern const QByteArray fontFaces;
extern const QByteArray styles;
extern const QByteArray pageLayouts;
extern const QByteArray masterPages;
}
