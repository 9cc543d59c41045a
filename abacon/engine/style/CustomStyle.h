// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Style.h"

namespace Orvanta::Abacon
{
/// A style with a name, kept by the style manager; cells refer to it by that name.
class ABACONODF_EXPORT CustomStyle : public Style
{
public:
    explicit CustomStyle(const QString &name, const CustomStyle *parent = nullptr);

    StyleType type() const override;
    void setType(StyleType type);
    const QString &name() const;
    void setName(const QString &name);

    void loadOdf(const VyOdfStylesReader &stylesReader, const VyXmlElement &element, const QString &name, Conditions &conditions, StyleManager *styleManager,
                 const ValueParser *parser);
    QString saveOdf(VyGenStyle &style, VyGenStyles &mainStyles, const StyleManager *manager) const override;

    bool loadXML(const VyXmlElement &style, const QString &name);
    void save(QDomDocument &doc, QDomElement &parent, const StyleManager *styleManager) const;

private:
    friend class StyleManager;
    CustomStyle(); ///< the workbook's default style

    QString m_name;
    StyleType m_type;
};
}
