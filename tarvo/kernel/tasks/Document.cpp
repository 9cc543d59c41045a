// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Document.h"

#include "Choice.h"
#include "Documents.h"
#include "Project.h"
#include "assign.h"

namespace Mondrel
{
namespace
{
const Choice (&documentTypes())[3]
{
    static const Choice types[] = {{"None", ki18n("None")}, {"Product", ki18n("Product")}, {"Reference", ki18n("Reference")}};
    return types;
}
}

Document::Document(const QUrl &url, int type, int sendAs)
    : m_url(url)
    , m_type(type)
    , m_sendAs(sendAs)
{
}

Document::Document(const Document &other)
    : m_url(other.m_url)
    , m_name(other.m_name)
    , m_type(other.m_type)
    , m_sendAs(other.m_sendAs)
    , m_status(other.m_status)
{
}

void Document::changed()
{
    Node *const node = m_list ? m_list->node() : nullptr;
    if (!node || !node->isInProject())
        return;
    Project *const project = node->projectNode();
    Q_EMIT project->documentChanged(node, this, m_list->indexOf(this));
    project->touch();
}

void Document::setUrl(const QUrl &url)
{
    if (assign(m_url, url))
        changed();
}

void Document::setName(const QString &name)
{
    if (assign(m_name, name))
        changed();
}

void Document::setType(int type)
{
    if (type >= Type_None && type <= Type_Reference && assign(m_type, type))
        changed();
}

void Document::setSendAs(int sendAs)
{
    if (sendAs >= SendAs_None && sendAs <= SendAs_Reference && assign(m_sendAs, sendAs))
        changed();
}

void Document::setStatus(const QString &status)
{
    if (assign(m_status, status))
        changed();
}

QString Document::typeToString(int type, bool translated)
{
    return choiceToString(documentTypes(), type, translated);
}

QStringList Document::typeList(bool translated)
{
    return choiceList(documentTypes(), translated);
}

QStringList Document::sendAsList(bool translated)
{
    static const Choice ways[] = {{"None", ki18n("None")}, {"Copy", ki18n("Copy")}, {"Reference", ki18n("Reference")}};
    return choiceList(ways, translated);
}
}
