// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomElement>

/// Pages and master pages, as markup around their shapes.
namespace PageMarkup
{
bool isPage(const QDomElement &element);
/// Leaves only a mark where the first of the shapes stands, or could stand.
void takeOutShapes(QDomElement page);

/// What comes before and after that mark.
struct Halves {
    QByteArray before;
    QByteArray after;
};
Halves halves(const QDomElement &page);
}
