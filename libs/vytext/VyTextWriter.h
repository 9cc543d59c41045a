// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vytext_export.h"

class QTextDocument;
class VyShapeSavingContext;

/// Writes rich text as OpenDocument.
class VYTEXT_EXPORT VyTextWriter
{
public:
    explicit VyTextWriter(VyShapeSavingContext &context);

    /// The characters from `from` to before `to`; up to the end if `to` is negative.
    void write(const QTextDocument *document, int from, int to = -1);

private:
    VyShapeSavingContext &m_context;
};
