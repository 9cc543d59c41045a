// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Context.h"

#include "fileformat.h"
#include "mndview.h"
#include "tarvoDbg.h"

#include <kdebug.h>

namespace Mondrel
{
Context::~Context() = default;

bool Context::load(const VyXmlDocument &document)
{
    m_document = document;
    const VyXmlElement root = m_document.documentElement();
    const QString type = root.attribute(QStringLiteral("mime"));
    if (type.isEmpty()) {
        kError(tarvoDbg()) << "No mime type specified!";
        return false;
    }
    if (type != QLatin1String(plannerMimeType) && type != QLatin1String(formerMimeType)) {
        kError(tarvoDbg()) << "Unknown mime type " << type;
        return false;
    }
    for (VyXmlElement child = root.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == QLatin1String("context")) {
            m_context = child;
            m_loaded = true;
        }
    }
    return true;
}

QDomDocument Context::save(const View *view) const
{
    QDomDocument document = newXmlDocument(QStringLiteral("tarvo.context"));
    QDomElement root = appendRoot(document, QStringLiteral("context"), plannerMimeType, QStringLiteral("0"));
    QDomElement context = document.createElement(QStringLiteral("context"));
    root.appendChild(context);
    view->saveContext(context);
    return document;
}
}
