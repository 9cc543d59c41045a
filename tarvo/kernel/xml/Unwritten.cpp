// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MainSchedule.h"
#include "MondrelXmlLoaderBase.h"
#include "Project.h"
#include "ProjectWriter.h"
#include "ScheduleManager.h"

#include <VyXmlElement.h>

namespace Mondrel
{
bool Project::load(const VyXmlElement &, XMLLoaderObject &) { return false; }
void Project::save(QDomElement &, long) const {}
void Project::save(VyXmlWriter &, long) const {}
void Project::saveWorkPackageXML(QDomElement &, const Node *, long) const {}
QByteArray projectSnapshot(const Project &, const ScheduleManager &, long) { return {}; }
bool NodeSchedule::loadXML(const VyXmlElement &, XMLLoaderObject &) { return false; }
void NodeSchedule::saveXML(QDomElement &) const {}
bool ScheduleManager::loadXML(const VyXmlElement &, XMLLoaderObject &) { return false; }
void ScheduleManager::saveXML(QDomElement &) const {}
bool MondrelXmlLoaderBase::load(Project *, const VyXmlElement &, XMLLoaderObject &) { return false; }
void Project::calculate(ScheduleManager &) {}
void Project::initiateCalculation(MainSchedule *) {}
void Project::initiateCalculationLists(MainSchedule *) {}
void Project::calcCriticalPathList(MainSchedule *, const Duration &) {}
void Project::finishCalculation(ScheduleManager *) {}
}
