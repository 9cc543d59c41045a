// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FileCollector.h"

#include <QFileInfo>

/// A page, and beside it its pictures and end notes, which replace nobody else's files.
class HtmlFile : public FileCollector
{
public:
    /// They are called after the page: "book.html", "bookphoto.png". `destination` is where it will stand.
    HtmlFile(const QString &fileName, const QString &destination);

    QString endnotesId() const override { return m_endnotesId; }
    bool isTaken(const QString &name, const QByteArray &contents) const override;
    VyFilter::ConversionStatus writeHtml() const;

private:
    QString freeEndnotesId() const;

    QString m_fileName;
    QFileInfo m_destination;
    QString m_endnotesId;
};
