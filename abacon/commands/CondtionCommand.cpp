// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CondtionCommand.h"

#include <CellStorage.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

void CondtionCommand::setConditionList(const ConditionalList &conditions)
{
    m_conditions.setConditionList(conditions);
    setText(m_conditions.isEmpty() ? i18nc("(qtundo-format)", "Remove Conditional Formatting") : i18nc("(qtundo-format)", "Add Conditional Formatting"));
}

bool CondtionCommand::mainProcessing()
{
    sheet()->cellStorage()->setConditions(*this, m_conditions);
    return true;
}
