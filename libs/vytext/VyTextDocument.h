// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vytext_export.h"

class QTextDocument;
class VyStyleManager;
class VyTextRangeManager;

/**
 * Finds what belongs to a text document. Make one wherever it is needed.
 *
 * The managers are kept as guarded pointers in properties of the document, so
 * later wrappers find them and clones of the document do not inherit them.
 */
class VYTEXT_EXPORT VyTextDocument
{
public:
    explicit VyTextDocument(QTextDocument *document);

    VyStyleManager *styleManager() const;
    void setStyleManager(VyStyleManager *manager); ///< Null unbinds.
    VyTextRangeManager *textRangeManager() const;
    void setTextRangeManager(VyTextRangeManager *manager); ///< Becomes a child of the document.

private:
    QTextDocument *m_document;
};
