// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyTextDocument.h"

#include "VyStyleManager.h"
#include "VyTextRangeManager.h"

#include <QPointer>
#include <QTextDocument>
#include <QVariant>

namespace
{
// Ties managers to a QTextDocument through dynamic properties, so the wrapper holds nothing but
// the document pointer. Setter and getter must agree on both the property name and the QPointer
// type. A property that was never set, or whose manager has been deleted, reads as null.
constexpr const char *styleManagerProperty = "VyStyleManager";
constexpr const char *textRangeManagerProperty = "VyTextRangeManager";
}

Q_DECLARE_METATYPE(QPointer<VyStyleManager>)
Q_DECLARE_METATYPE(QPointer<VyTextRangeManager>)

VyTextDocument::VyTextDocument(QTextDocument *document)
    : m_document(document)
{
}

VyStyleManager *VyTextDocument::styleManager() const
{
    return m_document->property(styleManagerProperty).value<QPointer<VyStyleManager>>();
}

void VyTextDocument::setStyleManager(VyStyleManager *manager)
{
    m_document->setProperty(styleManagerProperty, QVariant::fromValue(QPointer<VyStyleManager>(manager)));
}

VyTextRangeManager *VyTextDocument::textRangeManager() const
{
    return m_document->property(textRangeManagerProperty).value<QPointer<VyTextRangeManager>>();
}

void VyTextDocument::setTextRangeManager(VyTextRangeManager *manager)
{
    m_document->setProperty(textRangeManagerProperty, QVariant::fromValue(QPointer<VyTextRangeManager>(manager)));
    // Null only clears the property: the former manager remains a child of the document.
    if (manager)
        manager->setParent(m_document);
}
