// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportDefinition.h"

namespace Report
{
// Reads a report's definition from XML and writes it back. An element of another name, or a null
// one, leaves the defaults, as does a missing data-source for the source alone.
ReportDefinition::ReportDefinition(const QDomElement &definition)
{
    if (definition.tagName() != "tarvoreportdefinition")
        return;
    source = definition.firstChildElement("data-source").attribute("select-from", source);
    content = definition.firstChildElement("report:content");
}

QDomDocument ReportDefinition::toXml() const
{
    QDomDocument document;
    QDomElement root = document.createElement("tarvoreportdefinition");
    root.setAttribute("version", "1.0");
    root.setAttribute("mime", "application/x-vnd.kde.tarvo.report.definition");
    root.setAttribute("editor", "Tarvo");
    document.appendChild(root);
    QDomElement dataSource = document.createElement("data-source");
    dataSource.setAttribute("select-from", source);
    root.appendChild(dataSource);
    // The content belongs to another document, so a deep copy goes in and the member stays whole.
    root.appendChild(document.importNode(content, true));
    return document;
}
}
