// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVariantList>
#include <VyFilter.h>

/// Turns a text document into a web page with its pictures beside it.
class HtmlWriter : public VyFilter
{
    Q_OBJECT
public:
    explicit HtmlWriter(QObject *parent = nullptr, const QVariantList & = {});

    ConversionStatus convert(const QByteArray &from, const QByteArray &to) override;
};
