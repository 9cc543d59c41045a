// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPageLayoutDialog.h"

struct VyPageLayoutDialog::Private
{
    VyPageLayout layout;
};

VyPageLayoutDialog::VyPageLayoutDialog(QWidget *parent, const VyPageLayout &layout)
    : KPageDialog(parent)
    , d(new Private{layout})
{
}

VyPageLayoutDialog::~VyPageLayoutDialog() = default;

VyPageLayout VyPageLayoutDialog::pageLayout() const
{
    return d->layout;
}

bool VyPageLayoutDialog::applyToDocument() const
{
    return false;
}

void VyPageLayoutDialog::showPageSpread(bool)
{
}

void VyPageLayoutDialog::setUnit(const VyUnit &)
{
}

void VyPageLayoutDialog::accept()
{
    KPageDialog::accept();
}
