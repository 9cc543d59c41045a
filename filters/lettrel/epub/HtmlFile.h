// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FileCollector.h"

/// Pages and pictures that stand in a folder beside each other.
class HtmlFile : public FileCollector
{
public:
    /// The files are called after the one that is asked for: "book.html", "bookphoto.png".
    explicit HtmlFile(const QString &fileName);

    VyFilter::ConversionStatus writeHtml() const;

private:
    QString m_fileName;
};
