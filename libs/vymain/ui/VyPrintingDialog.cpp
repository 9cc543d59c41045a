// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPrintingDialog.h"

#include <QPainter>
#include <QPointer>
#include <QPrinter>

struct VyPrintingDialog::Private
{
    QPrinter printer{QPrinter::HighResolution};
    std::unique_ptr<QPainter> painter;
    VyShapeManager *shapeManager = nullptr;
};

VyPrintingDialog::VyPrintingDialog(QWidget *parent)
    : VyPrintJob(parent)
    , d(new Private)
{
}

VyPrintingDialog::~VyPrintingDialog() = default;

QPrinter &VyPrintingDialog::printer()
{
    return d->printer;
}

void VyPrintingDialog::startPrinting(RemovePolicy)
{
}

void VyPrintingDialog::preparePaper(int)
{
}

void VyPrintingDialog::printPage(int, QPainter &)
{
}

QList<VyShape *> VyPrintingDialog::pageShapes(int)
{
    return {};
}

QPainter &VyPrintingDialog::painter() const
{
    return *d->painter;
}

VyShapeManager *VyPrintingDialog::shapeManager() const
{
    return d->shapeManager;
}

void VyPrintingDialog::setShapeManager(VyShapeManager *manager)
{
    d->shapeManager = manager;
}
