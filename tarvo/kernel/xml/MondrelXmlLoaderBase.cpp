// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MondrelXmlLoaderBase.h"

#include "Project.h"

#include <QDomDocument>
#include <VyXml.h>
#include <VyXmlDocument.h>

namespace Mondrel
{
bool MondrelXmlLoaderBase::load(Project *project, const VyXmlElement &element, XMLLoaderObject &context)
{
    QDomDocument copy = VyXml::toDom(element);
    const QDomNodeList managers = copy.elementsByTagName(QStringLiteral("mondrel"));
    QList<QDomElement> renamed; // the list follows the document
    for (int i = 0; i < managers.count(); ++i)
        renamed << managers.at(i).toElement();
    for (QDomElement &manager : renamed)
        manager.setTagName(QStringLiteral("tarvo"));

    VyXmlDocument document;
    document.setContent(copy);
    return project->load(document.documentElement(), context);
}
}
