// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVariantList>
#include <VyFilter.h>

/// Turns a text document into an EPUB 2 book.
class EpubWriter : public VyFilter
{
    Q_OBJECT
public:
    explicit EpubWriter(QObject *parent = nullptr, const QVariantList & = {});

    ConversionStatus convert(const QByteArray &from, const QByteArray &to) override;
};
