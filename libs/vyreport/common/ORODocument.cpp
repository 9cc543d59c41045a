// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ORODocument.h"

#include "OROPage.h"
#include "OROSection.h"

// Holds a report's title, pages and sections, deletes both with itself and passes page changes on
// as a signal.
ORODocument::ORODocument(const QString &title)
    : m_title(title)
{
}

ORODocument::~ORODocument()
{
    // Each takes itself off the list.
    while (!m_pages.isEmpty())
        delete m_pages.first();
    while (!m_sections.isEmpty())
        delete m_sections.first();
}

void ORODocument::addPage(OROPage *page)
{
    if (!page)
        return;
    // Through this the page finds the list it must leave when it is deleted.
    page->m_document = this;
    m_pages.append(page);
}

void ORODocument::addSection(OROSection *section)
{
    if (!section)
        return;
    section->m_document = this;
    m_sections.append(section);
}

void ORODocument::notifyChange(int pageNo)
{
    emit updated(pageNo);
}
