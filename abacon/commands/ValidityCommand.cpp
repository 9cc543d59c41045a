// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValidityCommand.h"

#include <CellStorage.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

void ValidityCommand::setValidity(const Validity &validity)
{
    m_validity = validity;
    setText(validity.isEmpty() ? i18nc("(qtundo-format)", "Remove Validity Check") : i18nc("(qtundo-format)", "Add Validity Check"));
}

bool ValidityCommand::mainProcessing()
{
    sheet()->cellStorage()->setValidity(*this, m_validity);
    return true;
}
