// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdfSettingsMerge.h"

#include <VyOdfWriteStore.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <QBuffer>

#include <memory>

namespace Orvanta::Abacon
{
namespace
{
/// The name of a set or an item. Programs don't agree on a prefix ("ooo:view-settings").
QString settingName(const VyXmlElement &setting)
{
    const QString name = setting.attributeNS(VyXmlNS::config, "name");
    return name.mid(name.indexOf(':') + 1);
}

/// The child of `parent` that stands for the same setting, called `name` there; of entries without a name, the first.
VyXmlElement counterpart(const VyXmlElement &setting, const QString &name, const VyXmlElement &parent)
{
    VyXmlElement child = parent.firstChildElement();
    while (!child.isNull() && !(child.localName() == setting.localName() && settingName(child) == name))
        child = child.nextSiblingElement();
    return child;
}

void writeMerged(VyXmlWriter &writer, const VyXmlElement &written, const VyXmlElement &loaded, const QHash<QString, QString> &loadedNames)
{
    writer.startElement(written.nodeName().toLatin1());
    for (const char *name : {"config:name", "config:type"}) {
        if (written.hasAttribute(name))
            writer.addAttribute(name, written.attribute(name));
    }
    if (written.localName() == "config-item")
        writer.addTextNode(written.text());
    // Every sheet has its entry; one that only the file had belongs to a sheet that is gone.
    const bool areSheets = settingName(written) == "Tables";
    for (VyXmlElement child = written.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        const QString name = settingName(child);
        writeMerged(writer, child, counterpart(child, areSheets ? loadedNames.value(name) : name, loaded), loadedNames);
    }
    for (VyXmlElement child = loaded.firstChildElement(); !child.isNull() && !areSheets; child = child.nextSiblingElement()) {
        if (counterpart(child, settingName(child), written).isNull())
            writer.addCompleteElement(VyXml::toXml(child));
    }
    writer.endElement();
}
}

QByteArray withLoadedSettings(const QByteArray &written, const VyXmlDocument &loaded, const QHash<QString, QString> &loadedNames)
{
    VyXmlDocument document;
    if (loaded.isNull() || !document.setContent(written))
        return written;

    QByteArray merged;
    QBuffer buffer(&merged);
    const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-settings"));
    const VyXmlElement settings = document.documentElement().firstChildElement();
    writeMerged(*writer, settings, VyXml::namedItemNS(loaded.documentElement(), VyXmlNS::office, "settings"), loadedNames);
    writer->endElement();
    writer->endDocument();
    return merged;
}
}
