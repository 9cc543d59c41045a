// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <FileCollector.h>
#include <QHash>

/// A MOBI book: one text, and the pictures it names by number.
class MobiFile : public FileCollector
{
public:
    void setText(const QByteArray &html) { m_text = html; }

    VyFilter::ConversionStatus writeMobiFile(const QString &fileName, const QHash<QString, QString> &metadata) const;

private:
    QByteArray m_text;
};
