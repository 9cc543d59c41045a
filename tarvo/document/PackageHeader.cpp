// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PackageHeader.h"

#include "DateTime.h"

#include <QDomDocument>
#include <VyXmlElement.h>

namespace Mondrel
{
namespace
{
struct Attribute {
    const char *name;
    QString PackageHeader::*value;
};
constexpr Attribute attributes[] = {
    {"owner", &PackageHeader::owner},
    {"owner-id", &PackageHeader::ownerId},
    {"time-tag", &PackageHeader::timeTag},
};
}

PackageHeader PackageHeader::forOwner(const QString &name, const QString &id)
{
    return {name, id, DateTime(QDateTime::currentDateTime()).toXml(), {}};
}

PackageHeader PackageHeader::read(const VyXmlElement &root)
{
    PackageHeader header;
    const VyXmlElement element = root.firstChildElement("workpackage");
    for (const Attribute &attribute : attributes)
        header.*attribute.value = element.attribute(attribute.name);
    const VyXmlElement settings = element.firstChildElement("settings");
    if (!settings.isNull())
        header.settings.emplace().loadXML(settings);
    return header;
}

void PackageHeader::write(QDomElement &root) const
{
    QDomElement element = root.ownerDocument().createElement(QStringLiteral("workpackage"));
    for (const Attribute &attribute : attributes) {
        if (!(this->*attribute.value).isEmpty())
            element.setAttribute(QLatin1String(attribute.name), this->*attribute.value);
    }
    if (settings)
        settings->saveXML(element);
    root.appendChild(element);
}
}
