// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MondrelXmlLoader.h"

#include "Package.h"
#include "Project.h"
#include "Task.h"
#include "XMLLoaderObject.h"
#include "fileformat.h"

#include <KLocalizedString>
#include <VyAsk.h>
#include <VyXmlElement.h>

namespace Mondrel
{
bool mayLoseInformation(const QString &caption, const QString &text)
{
    VyAsk::Question question{VyAsk::ContinueCancel};
    question.caption = caption;
    question.text = text;
    question.okText = i18n("Continue");
    return VyAsk::ask(question).button == VyAsk::Continue;
}

QString readPackageHeader(const VyXmlElement &header, Package &package)
{
    package.ownerId = header.attribute(QStringLiteral("owner-id"));
    package.ownerName = header.attribute(QStringLiteral("owner"));
    const VyXmlElement settings = header.firstChildElement(QStringLiteral("settings"));
    if (!settings.isNull())
        package.settings.loadXML(settings);
    return header.attribute(QStringLiteral("time-tag"));
}

void takeTaskOfProject(Package &package)
{
    package.task = qobject_cast<Task *>(package.project->childNode(0));
    if (package.task && package.task->workPackage().ownerId().isEmpty()) {
        package.task->workPackage().setOwnerId(package.ownerId);
        package.task->workPackage().setOwnerName(package.ownerName);
    }
}

MondrelXmlLoader::MondrelXmlLoader(XMLLoaderObject &loader, Project *project)
    : m_loader(loader)
    , m_project(project)
{
}

bool MondrelXmlLoader::load(const VyXmlElement &root)
{
    const QString version = root.attribute(QStringLiteral("version"));
    m_loader.setVersion(version);
    bool goesOn = true;
    if (version.isEmpty()) {
        goesOn = mayLoseInformation(i18n("File-Format Error"), i18n("This document has no syntax version.\nOpening it in Tarvo may lose information."));
        m_loader.setVersion(QLatin1String(formerFileVersion));
    } else if (version > QLatin1String(formerFileVersion)) {
        goesOn = mayLoseInformation(i18n("File-Format Mismatch"),
                                    i18n("This document was created with a newer version of Mondrel than Tarvo can load.\n"
                                         "Syntax version: %1\nOpening it in this version of Tarvo may lose some information.",
                                         version));
    }
    if (!goesOn) {
        m_errorMessage = QStringLiteral("USER_CANCELED");
        return false;
    }

    m_loader.startLoad();
    bool loaded = false;
    for (VyXmlElement child = root.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() != QLatin1String("project"))
            continue;
        m_loader.setProject(m_project);
        loaded = load(m_project, child, m_loader);
        if (!loaded) {
            m_loader.addMsg(XMLLoaderObject::Errors, QStringLiteral("Loading of project failed"));
        } else if (m_project->id().isEmpty()) {
            m_project->setId(m_project->uniqueNodeId(1));
        }
    }
    m_loader.stopLoad();
    if (!loaded)
        m_errorMessage = i18n("Loading of project failed");
    return loaded;
}

bool MondrelXmlLoader::loadWorkpackage(const VyXmlElement &root)
{
    if (m_loader.workVersion() > QLatin1String(formerFileVersion)
        && !mayLoseInformation(i18n("File-Format Mismatch"),
                               i18n("This document was created with a newer version of MondrelWork (syntax version: %1)\n"
                                    "Opening it in this version of TarvoWork will lose some information.",
                                    m_loader.workVersion()))) {
        m_errorMessage = QStringLiteral("USER_CANCELED");
        return false;
    }

    m_loader.startLoad();
    auto package = std::make_unique<Package>();
    package->project = new Project;
    bool loaded = false;
    for (VyXmlElement child = root.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == QLatin1String("project")) {
            m_loader.setProject(package->project);
            loaded = load(package->project, child, m_loader);
            if (!loaded)
                m_loader.addMsg(XMLLoaderObject::Errors, QStringLiteral("Loading of work package failed"));
        } else if (child.tagName() == QLatin1String("workpackage")) {
            m_timeTag = readPackageHeader(child, *package);
        }
    }
    takeTaskOfProject(*package);
    if (!loaded) {
        package->project->deref();
        m_errorMessage = i18n("Loading of work package failed");
        return false;
    }
    m_package = package.release();
    return true;
}
}
