// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportItemBase.h"

// Declares the line item, which overrides the base's XML, unit and render methods to work on two
// positions of its own.
class QDomNode;

/// A straight line. It has two ends instead of place and size.
class VYREPORT_EXPORT VyReportItemLine : public VyReportItemBase
{
    Q_OBJECT
public:
    VyReportItemLine();
    explicit VyReportItemLine(const QDomNode &element);

    QString typeName() const override { return QStringLiteral("line"); }
    void read(const QDomElement &element) override;
    void write(QDomElement &element) const override;
    void setUnit(const VyUnit &unit) override;

    using VyReportItemBase::render;
    // The using declaration keeps the base's other render() visible, which this override would
    // hide otherwise.
    int render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script) override;

    // A reference to the member, so callers move the end in place; it must not outlive the item.
    ZpPos &startPosition() { return m_start; }
    const ZpPos &startPosition() const { return m_start; }
    ZpPos &endPosition() { return m_end; }
    const ZpPos &endPosition() const { return m_end; }
    int weight() const;
    void setWeight(int weight);

private:
    ZpPos m_start;
    ZpPos m_end;
};
