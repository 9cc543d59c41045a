// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportItemBase.h"

class OROCheck;
class QDomNode;

/// Prints a check box.
class VYREPORT_EXPORT VyReportItemCheck : public VyReportItemBase
{
    Q_OBJECT
public:
    VyReportItemCheck();
    explicit VyReportItemCheck(const QDomNode &element);

    QString typeName() const override { return QStringLiteral("report:check"); }
    QString itemDataSource() const override;
    /// "Cross", "Tick" or "Dot".
    QString checkStyle() const;
    QColor foregroundColor() const;
    void fillLook(OROCheck &check) const; ///< On pages and in the designer alike.

    /// Counts without a data source; only scripts set it.
    bool value() const { return m_value; }
    void setValue(bool value) { m_value = value; }

    void read(const QDomElement &element) override;
    void write(QDomElement &element) const override;

    using VyReportItemBase::render;
    int render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script) override;

private:
    bool isChecked(const QVariant &value, ZpScriptHandler *script) const;

    VyProperty::Property *m_source;
    VyProperty::Property *m_checkStyle;
    VyProperty::Property *m_foregroundColor;
    bool m_value = false;
};
