// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CaseManipulator.h"

#include "AbstractDataManipulator.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Sheet.h>
#include <Value.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

CaseManipulator::CaseManipulator()
{
    setCheckLock(true);
    setText(i18nc("(qtundo-format)", "Change Case"));
}

QString CaseManipulator::changed(const QString &text) const
{
    switch (m_mode) {
    case ToUpper:
        return text.toUpper();
    case ToLower:
        return text.toLower();
    case FirstLetterUpper:
        break;
    }
    return text.left(1).toUpper() + text.mid(1);
}

bool CaseManipulator::process(Element *element)
{
    sheet()->cellStorage()->visitContent(element->rect(), [this](Cell cell) {
        if (cell.value().isString() && !cell.isFormula() && !cell.isPartOfMerged())
            AbstractDataManipulator::write(cell, Value(changed(cell.value().asString())));
    });
    return true;
}
