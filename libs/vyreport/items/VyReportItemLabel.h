// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportItemTextBase.h"

// Declares the item that prints a caption held in a property. Place, look and their storage in XML
// come from the text base class, so what it adds is the caption and its own render().
class QDomNode;

/// Prints a fixed caption.
class VYREPORT_EXPORT VyReportItemLabel : public VyReportItemTextBase
{
    Q_OBJECT
public:
    VyReportItemLabel();
    explicit VyReportItemLabel(const QDomNode &element);

    QString typeName() const override { return QStringLiteral("report:label"); }
    QString text() const;

    using VyReportItemBase::render;
    int render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script) override;

private:
    VyProperty::Property *m_caption;
};
