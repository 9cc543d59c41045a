// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportItemBase.h"

class OROTextBox;

/// What label, field and text have in common: a text in a box, and how both look.
class VYREPORT_EXPORT VyReportItemTextBase : public VyReportItemBase
{
    Q_OBJECT
public:
    QFont font() const;
    ZpTextStyleData textStyle() const;
    void read(const QDomElement &element) override;
    void write(QDomElement &element) const override;
    /// As `QPainter::drawText` takes them.
    virtual int textFlags() const;

protected:
    explicit VyReportItemTextBase(const QString &setName);
    /// Alignment, font, colours and border.
    void addLookProperties();

    /// With the item's place on the page, size and look.
    std::unique_ptr<OROTextBox> createBox(const QPointF &offset, const QString &text) const;

private:
    QVariant value(const char *name) const;
};
