// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrecisionCommand.h"

#include <CellStorage.h>
#include <Sheet.h>
#include <Style.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

PrecisionCommand::PrecisionCommand()
{
    setReverse(false);
}

void PrecisionCommand::setReverse(bool reverse)
{
    AbstractRegionCommand::setReverse(reverse);
    setText(reverse ? i18nc("(qtundo-format)", "Decrease Precision") : i18nc("(qtundo-format)", "Increase Precision"));
}

bool PrecisionCommand::mainProcessing()
{
    Style style;
    style.setPrecision(isReverse() ? -1 : 1);
    sheet()->cellStorage()->setStyle(*this, style);
    return true;
}
