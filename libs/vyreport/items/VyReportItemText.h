// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportItemTextBase.h"

class QDomNode;

/// Prints a text of any length, line by line, and lets its section grow with it.
class VYREPORT_EXPORT VyReportItemText : public VyReportItemTextBase
{
    Q_OBJECT
public:
    VyReportItemText();
    explicit VyReportItemText(const QDomNode &element);

    QString typeName() const override { return QStringLiteral("report:text"); }
    QString itemDataSource() const override;
    void setItemDataSource(const QString &source);

    /// Room below the text, in hundredths of a pixel.
    qreal bottomPadding() const { return m_bottomPadding; }
    void setBottomPadding(qreal padding) { m_bottomPadding = padding; }

    void read(const QDomElement &element) override;
    void write(QDomElement &element) const override;

    using VyReportItemBase::render;
    int render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script) override;

private:
    QStringList wrapped(const QString &paragraph) const;

    VyProperty::Property *m_source;
    qreal m_bottomPadding = 0;
};
