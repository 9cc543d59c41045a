// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportItemTextBase.h"

// Declares an item that turns a value, an expression or a fixed text into a text box. `render`
// lets `setText` fill the box; only if the field can grow does `sizeOfText` then measure it, so
// that the height returned depends on the text and not just on the item's size.
class QDomNode;

/// Prints one value of each record: a field's, or that of an expression.
class VYREPORT_EXPORT VyReportItemField : public VyReportItemTextBase
{
    Q_OBJECT
public:
    VyReportItemField();
    explicit VyReportItemField(const QDomNode &element);

    QString typeName() const override { return QStringLiteral("report:field"); }
    QString itemDataSource() const override;
    void setItemDataSource(const QString &source);
    int textFlags() const override;

    using VyReportItemBase::render;
    int render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script) override;

private:
    bool canGrow() const;
    bool wordWrap() const;
    void setText(OROTextBox &box, const QVariant &value, ZpScriptHandler *script) const;
    QSizeF sizeOfText(const OROTextBox &box) const;

    VyProperty::Property *m_source;
    VyProperty::Property *m_wordWrap;
    VyProperty::Property *m_canGrow;
};
