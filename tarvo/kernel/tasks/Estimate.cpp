// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Estimate.h"

#include "Choice.h"
#include "Project.h"
#include "StandardWorktime.h"
#include "assign.h"

namespace Mondrel
{
namespace
{
const QList<double> elapsedScales = {365.0 / 30, 30.0 / 7, 7, 24, 60, 60, 1000};

/// How many milliseconds one of the unit has. Scales count from the smallest unit: lists may lack the large ones.
double unitLength(int unit, const QList<double> &scales)
{
    double length = 1;
    for (int i = Duration::Unit_Millisecond - 1; i >= qMax(unit, 0); --i) {
        const int missing = elapsedScales.count() - scales.count();
        length *= i < missing ? elapsedScales.at(i) : scales.at(i - missing);
    }
    return length;
}

const Choice (&estimateTypes())[2]
{
    static const Choice types[] = {{"effort", ki18n("Effort")}, {"duration", ki18n("Duration")}};
    return types;
}
}

Estimate::Estimate(Node *node)
    : m_node(node)
{
}

Estimate::Estimate(const Estimate &other)
    : m_node(nullptr)
{
    *this = other;
}

Estimate &Estimate::operator=(const Estimate &other)
{
    m_type = other.m_type;
    m_unit = other.m_unit;
    m_expected = other.m_expected;
    m_optimisticRatio = other.m_optimisticRatio;
    m_pessimisticRatio = other.m_pessimisticRatio;
    m_calendar = other.m_calendar;
    changed();
    return *this;
}

void Estimate::changed()
{
    if (m_node)
        m_node->changed();
}

void Estimate::setType(int type)
{
    if (type >= Type_Effort && type <= Type_Duration && assign(m_type, type))
        changed();
}

QString Estimate::typeToString(bool translated) const
{
    return choiceToString(estimateTypes(), m_type, translated);
}

QStringList Estimate::typeList(bool translated)
{
    return choiceList(estimateTypes(), translated);
}

void Estimate::setUnit(int unit)
{
    if (unit >= Duration::Unit_Year && unit <= Duration::Unit_Millisecond && assign(m_unit, unit))
        changed();
}

void Estimate::setExpectedEstimate(double amount)
{
    if (amount >= 0 && assign(m_expected, amount))
        changed();
}

void Estimate::setOptimisticRatio(int ratio)
{
    if (assign(m_optimisticRatio, ratio))
        changed();
}

void Estimate::setPessimisticRatio(int ratio)
{
    if (assign(m_pessimisticRatio, ratio))
        changed();
}

void Estimate::setCalendar(Calendar *calendar)
{
    if (assign(m_calendar, calendar))
        changed();
}

void Estimate::clear()
{
    setExpectedEstimate(0);
}

Duration Estimate::value(int use, bool pert) const
{
    const double optimistic = m_expected * (1 + m_optimisticRatio / 100.0);
    const double pessimistic = m_expected * (1 + m_pessimisticRatio / 100.0);
    double amount = m_expected;
    if (use == Use_Optimistic)
        amount = optimistic;
    else if (use == Use_Pessimistic)
        amount = pessimistic;
    else if (pert)
        amount = (optimistic + 4 * m_expected + pessimistic) / 6;
    return Duration(qMax(0.0, amount) * unitLength(m_unit, scales()), Duration::Unit_Millisecond);
}

QList<double> Estimate::scales() const
{
    if (m_type == Type_Duration && !m_calendar)
        return elapsedScales;
    const Project *project = m_node ? m_node->projectNode() : nullptr;
    return project ? project->standardWorktime()->scales() : StandardWorktime().scales();
}

double Estimate::scale(const Duration &duration, int unit, const QList<double> &scales)
{
    return duration.milliseconds() / unitLength(unit, scales);
}
}
