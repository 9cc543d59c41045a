#include "Project.h"
namespace Mondrel
{
void Project::calculate(ScheduleManager &) {}
void Project::initiateCalculation(MainSchedule *) {}
void Project::initiateCalculationLists(MainSchedule *) {}
void Project::calcCriticalPathList(MainSchedule *, const Duration &) {}
void Project::finishCalculation(ScheduleManager *) {}
}
