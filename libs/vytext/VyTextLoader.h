// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vytext_export.h"

#include <memory>
#include <QString>

class QTextCursor;
class VyShape;
class VyShapeLoadingContext;
class VyXmlElement;

/// Reads rich text from OpenDocument.
class VYTEXT_EXPORT VyTextLoader
{
public:
    explicit VyTextLoader(VyShapeLoadingContext &context, VyShape *shape = nullptr);
    ~VyTextLoader();

    /// Reads the paragraphs, headings and lists directly below `parent` and passes over everything else.
    void loadBody(const VyXmlElement &parent, QTextCursor &cursor);

    /// One blank for each run of white space; none at the very start if a `leadingSpace` was there before.
    static QString normalizeWhitespace(const QString &text, bool leadingSpace);
    /// The same where a line of the file ends. Elsewhere blanks stay, as spreadsheet programs write and read them in formatted cells.
    static QString cellText(const QString &text, bool leadingSpace);

private:
    struct Private;
    std::unique_ptr<Private> d;
};
