// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyFilter.h>

#include <QVariantList>

/// Fills a spreadsheet document from an XLS file.
class ExcelImport : public VyFilter
{
    Q_OBJECT
public:
    explicit ExcelImport(QObject *parent = nullptr, const QVariantList & = QVariantList());

    ConversionStatus convert(const QByteArray &from, const QByteArray &to) override;
};
