// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLTheme.h"

namespace REVAZIV
{
DrawingMLColorSchemeItemBase *DrawingMLColorScheme::value(const QString &name) const
{
    static const QHash<QString, QString> sameColor{{"tx1", "dk1"}, {"bg1", "lt1"}, {"tx2", "dk2"}, {"bg2", "lt2"}};
    return m_items.value(sameColor.value(name, name)).data();
}

void DrawingMLColorScheme::insert(const QString &name, const QSharedPointer<DrawingMLColorSchemeItemBase> &item)
{
    m_items.insert(name, item);
}

QString DrawingMLFonts::forLanguage(const QString &code) const
{
    static const QHash<QString, QString> scripts = {{"ja", "Jpan"}, {"ko", "Hang"}, {"zh-CN", "Hans"}, {"zh-SG", "Hans"}, {"zh-TW", "Hant"}, {"zh-HK", "Hant"},
                                                    {"ar", "Arab"}, {"fa", "Arab"}, {"he", "Hebr"},    {"th", "Thai"},    {"hi", "Deva"}};
    return byScript.value(scripts.value(code, scripts.value(code.section('-', 0, 0))));
}

QString DrawingMLTheme::fontFamily(const QString &typeface) const
{
    if (typeface.startsWith("+mj"))
        return fontScheme.major.latin;
    return typeface.startsWith("+mn") ? fontScheme.minor.latin : typeface;
}
}
