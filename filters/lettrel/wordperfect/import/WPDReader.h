// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVariantList>
#include <VyFilter.h>

/// Turns a WordPerfect document into an ODF text. Without an output file it goes to the standard output, in one piece.
class WPDReader : public VyFilter
{
    Q_OBJECT
public:
    explicit WPDReader(QObject *parent = nullptr, const QVariantList & = {});

    ConversionStatus convert(const QByteArray &from, const QByteArray &to) override;

private:
    ConversionStatus failed(const QString &message);
};
