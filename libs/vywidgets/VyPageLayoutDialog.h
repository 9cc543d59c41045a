// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyPageLayout.h"
#include "VyUnit.h"
#include "vywidgets_export.h"

#include <KPageDialog>

#include <memory>

/// Paper and margins of a document. Programs add pages of their own.
class VYWIDGETS_EXPORT VyPageLayoutDialog : public KPageDialog
{
    Q_OBJECT
public:
    VyPageLayoutDialog(QWidget *parent, const VyPageLayout &layout);
    ~VyPageLayoutDialog() override;

    /// As the user wants it.
    VyPageLayout pageLayout() const;
    /// Whether it is meant for the whole document.
    bool applyToDocument() const;

    /// `VyPageLayout` knows no pages that face each other, so there is nothing to show so far.
    void showPageSpread(bool) { }
    void setUnit(const VyUnit &unit);

private:
    struct Private;
    const std::unique_ptr<Private> d;
};
