// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVariantList>
#include <VyFilter.h>

/// Turns a text document into a MOBI book.
class MobiWriter : public VyFilter
{
    Q_OBJECT
public:
    explicit MobiWriter(QObject *parent = nullptr, const QVariantList & = {});

    ConversionStatus convert(const QByteArray &from, const QByteArray &to) override;
};
