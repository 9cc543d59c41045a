// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"

#include "CellStorage.h"
#include "Comment.h"
#include "Condition.h"
#include "Formula.h"
#include "Region.h"
#include "Sheet.h"
#include "Style.h"
#include "Validity.h"
#include "Value.h"

using namespace Orvanta::Abacon;

void Cell::copyFormat(const Cell &source)
{
    Value value = this->value();
    value.setFormat(source.value().format());
    setValue(value);
    if (!style().isDefault() || !source.style().isDefault())
        setStyle(source.style());
    if (!conditions().isEmpty() || !source.conditions().isEmpty())
        setConditions(source.conditions());
}

void Cell::copyContent(const Cell &source)
{
    setFormula(source.isFormula() ? source.formula().copiedTo(*this) : Formula::empty());
    m_sheet->cellStorage()->setUserInput(m_column, m_row, source.isFormula() ? QString() : source.userInput());
    setValue(source.value());
}

void Cell::copyAll(const Cell &source)
{
    copyFormat(source);
    copyContent(source);
    if (!comment().isEmpty() || !source.comment().isEmpty())
        m_sheet->cellStorage()->setComment(Region(cellPosition(), m_sheet), source.sheet()->cellStorage()->framedComment(source.column(), source.row()));
    if (!validity().isEmpty() || !source.validity().isEmpty())
        setValidity(source.validity());
}

bool Cell::compareData(const Cell &other) const
{
    return value() == other.value() && formula() == other.formula() && link() == other.link()
        && mergedXCells() == other.mergedXCells() && mergedYCells() == other.mergedYCells() && style() == other.style()
        && comment() == other.comment() && conditions() == other.conditions() && validity() == other.validity();
}
