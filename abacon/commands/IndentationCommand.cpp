// SPDX-License-Identifier: LGPL-2.0-or-later
#include "IndentationCommand.h"

#include <ApplicationSettings.h>
#include <CellStorage.h>
#include <Map.h>
#include <Sheet.h>
#include <Style.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

IndentationCommand::IndentationCommand()
{
    setReverse(false);
}

void IndentationCommand::setReverse(bool reverse)
{
    AbstractRegionCommand::setReverse(reverse);
    setText(reverse ? i18nc("(qtundo-format)", "Decrease Indentation") : i18nc("(qtundo-format)", "Increase Indentation"));
}

bool IndentationCommand::mainProcessing()
{
    const double step = sheet()->map()->settings()->indentValue();
    Style style;
    style.setIndentation(isReverse() ? -step : step);
    sheet()->cellStorage()->setStyle(*this, style);
    return true;
}
