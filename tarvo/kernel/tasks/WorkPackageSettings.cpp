// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkPackageSettings.h"

#include <QDomDocument>
#include <VyXmlElement.h>

namespace Mondrel
{
bool WorkPackageSettings::operator==(const WorkPackageSettings &other) const
{
    return usedEffort == other.usedEffort && progress == other.progress && documents == other.documents;
}

void WorkPackageSettings::saveXML(QDomElement &workpackage) const
{
    QDomElement settings = workpackage.ownerDocument().createElement(QStringLiteral("settings"));
    settings.setAttribute(QStringLiteral("used-effort"), int(usedEffort));
    settings.setAttribute(QStringLiteral("progress"), int(progress));
    settings.setAttribute(QStringLiteral("documents"), int(documents));
    workpackage.appendChild(settings);
}

bool WorkPackageSettings::loadXML(const VyXmlElement &settings)
{
    usedEffort = settings.attribute("used-effort").toInt();
    progress = settings.attribute("progress").toInt();
    documents = settings.attribute("documents").toInt();
    return !settings.isNull();
}
}
