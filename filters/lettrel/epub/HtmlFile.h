// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FileCollector.h"

/// A page, and beside it a folder with its pictures and end notes.
class HtmlFile : public FileCollector
{
public:
    /// The folder is called after the page: "book.html", "book.html.files/photo.png".
    explicit HtmlFile(const QString &fileName);

    VyFilter::ConversionStatus writeHtml() const;

private:
    QString m_fileName;
};
