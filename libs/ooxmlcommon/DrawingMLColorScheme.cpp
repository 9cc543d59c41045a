// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLColorScheme.h"

namespace REVAZIV
{
// Keeps the theme's colours by name. Only value() translates the aliases, so insert() needs dk1
// and not tx1; the returned pointer stays owned by the scheme.
DrawingMLColorSchemeItemBase *DrawingMLColorScheme::value(const QString &name) const
{
    static const QHash<QString, QString> sameColor{{"tx1", "dk1"}, {"bg1", "lt1"}, {"tx2", "dk2"}, {"bg2", "lt2"}};
    return m_items.value(sameColor.value(name, name)).data();
}

void DrawingMLColorScheme::insert(const QString &name, const QSharedPointer<DrawingMLColorSchemeItemBase> &item)
{
    m_items.insert(name, item);
}
}
