// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocumentCommands.h"

#include "Documents.h"

namespace Mondrel
{
DocumentAddCmd::DocumentAddCmd(Documents &documents, Document *document, const QString &text)
    : ObjectCmd(document, Adds, text)
    , m_documents(documents)
{
}

bool DocumentAddCmd::insert()
{
    m_documents.addDocument(m_object);
    return true;
}

bool DocumentAddCmd::take()
{
    return m_documents.takeDocument(m_object);
}

DocumentRemoveCmd::DocumentRemoveCmd(Documents &documents, Document *document, const QString &text)
    : ObjectCmd(document, Removes, text)
    , m_documents(documents)
{
}

bool DocumentRemoveCmd::insert()
{
    m_documents.addDocument(m_object, m_index);
    return true;
}

bool DocumentRemoveCmd::take()
{
    m_index = m_documents.indexOf(m_object);
    return m_documents.takeDocument(m_object);
}
}
