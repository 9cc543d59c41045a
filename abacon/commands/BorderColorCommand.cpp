// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BorderColorCommand.h"

#include <CellStorage.h>
#include <Sheet.h>
#include <StyleStorage.h>

#include <KLocalizedString>

#include <QPen>

using namespace Orvanta::Abacon;

BorderColorCommand::BorderColorCommand()
{
    setText(i18nc("(qtundo-format)", "Change Border Color"));
}

bool BorderColorCommand::mainProcessing()
{
    for (const auto &[rect, subStyle] : sheet()->styleStorage()->undoData(*this)) {
        if (subStyle->type() < Style::LeftPen || subStyle->type() > Style::GoUpDiagonalPen)
            continue;
        QPen pen = subStyle.value<QPen>();
        pen.setColor(m_color);
        Style style;
        style.insertSubStyle(Style::createSubStyle(subStyle->type(), QVariant::fromValue(pen)));
        sheet()->cellStorage()->setStyle(Region(rect, sheet()), style);
    }
    return true;
}
