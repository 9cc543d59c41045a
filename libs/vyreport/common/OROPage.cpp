// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OROPage.h"

#include "ORODocument.h"
#include "OROPrimitive.h"

// Keeps the stacking order of primitives and ties each to one page at a time; making a page does
// not yet add it to the document.
OROPage::OROPage(ORODocument *document)
    : m_document(document)
{
}

OROPage::~OROPage()
{
    if (m_document)
        m_document->m_pages.removeOne(this);
    // Each primitive removes itself from its page's list when deleted, so that list is emptied
    // first and a separate one is walked.
    const QList<OROPrimitive *> primitives = std::exchange(m_primitives, {});
    qDeleteAll(primitives);
}

int OROPage::page() const
{
    return m_document ? m_document->m_pages.indexOf(const_cast<OROPage *>(this)) : -1;
}

void OROPage::addPrimitive(OROPrimitive *primitive, bool atBeginning, bool notify)
{
    if (!primitive)
        return;
    // Also done if it is this page, so that the primitive is not listed twice.
    if (primitive->m_page)
        primitive->m_page->m_primitives.removeOne(primitive);
    primitive->m_page = this;
    m_primitives.insert(atBeginning ? 0 : m_primitives.size(), primitive);
    if (notify && m_document)
        m_document->notifyChange(page());
}
