// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyFilter.h>

/// Turns binary Word documents into OpenDocument texts.
class DocBinImport : public VyFilter
{
    Q_OBJECT
public:
    explicit DocBinImport(QObject *parent = nullptr, const QVariantList &arguments = QVariantList());

    ConversionStatus convert(const QByteArray &from, const QByteArray &to) override;
};
