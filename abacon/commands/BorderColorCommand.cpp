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
    for (const QRect &rect : rects()) {
        QVector<QPair<QRect, Style>> looks = sheet()->styleStorage()->looks(rect);
        for (auto &[cells, look] : looks) {
            for (const SharedSubStyle &border : look.subStyles()) {
                if (border->type() < Style::LeftPen || border->type() > Style::GoUpDiagonalPen)
                    continue;
                QPen pen = border.value<QPen>();
                pen.setColor(m_color);
                look.setPen(border->type(), pen);
            }
        }
        sheet()->cellStorage()->replaceLooks(rect, looks);
    }
    return true;
}
