// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCsvImportDialog.h"

struct VyCsvImportDialog::Private
{
};

VyCsvImportDialog::VyCsvImportDialog(QWidget *parent)
    : KPageDialog(parent)
    , d(new Private)
{
}

VyCsvImportDialog::~VyCsvImportDialog() = default;
void VyCsvImportDialog::setData(const QByteArray &) {}
void VyCsvImportDialog::setDataWidgetEnabled(bool) {}
void VyCsvImportDialog::enableButtonOk(bool) {}
int VyCsvImportDialog::rows() const { return 0; }
int VyCsvImportDialog::cols() const { return 0; }
QString VyCsvImportDialog::text(int, int) const { return {}; }
VyCsvImportDialog::DataType VyCsvImportDialog::dataType(int) const { return Generic; }
void VyCsvImportDialog::setDataType(int, DataType) {}
QString VyCsvImportDialog::delimiter() const { return {}; }
void VyCsvImportDialog::setDelimiter(const QString &) {}
QString VyCsvImportDialog::decimalSymbol() const { return {}; }
void VyCsvImportDialog::setDecimalSymbol(const QString &) {}
QString VyCsvImportDialog::thousandsSeparator() const { return {}; }
void VyCsvImportDialog::setThousandsSeparator(const QString &) {}
