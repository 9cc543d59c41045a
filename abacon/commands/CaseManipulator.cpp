// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CaseManipulator.h"

#include "AbstractDataManipulator.h"

#include <Cell.h>
#include <CellContents.h>
#include <CellStorage.h>
#include <Map.h>
#include <RichText.h>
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

bool CaseManipulator::process(const Element &element)
{
    const QRect cells = element.rect() & sheet()->printedArea();
    for (int column = cells.left(); column <= cells.right(); ++column) {
        if (!sheet()->map()->mayGoOn(column - cells.left(), cells.width()))
            return false;
        const QRect part(column, cells.top(), 1, cells.height());
        const bool isPlain = sheet()->cellStorage()->hasPlainContent(part) && sheet()->formulaStorage()->isEmpty(part);
        isPlain ? changeAtOnce(part) : changeEach(part);
    }
    return true;
}

/// Columns without such texts stay as they are, and so do those who calculate with them.
void CaseManipulator::changeAtOnce(const QRect &cells)
{
    CellContents contents = sheet()->cellStorage()->contents().part({cells});
    UserInputStorage changedInputs;
    int visited = 0;
    contents.values.change([&](int column, int row, Value &value) {
        sheet()->map()->mayGoOn(visited++, contents.values.count());
        const QString text = value.isString() ? changed(value.asString()) : QString();
        if (!value.isString() || text == value.asString())
            return;
        value = Value(text);
        changedInputs.insert(column, row, AbstractDataManipulator::inputFor(value, sheet()->map()));
    });
    if (changedInputs.count() == 0)
        return;
    contents.inputs.insert(changedInputs);
    sheet()->cellStorage()->replaceContents(cells, std::move(contents));
}

void CaseManipulator::changeEach(const QRect &cells)
{
    sheet()->cellStorage()->visitContent(cells, [this](Cell cell) {
        const Value value = cell.value();
        if (!value.isString() || cell.isFormula() || cell.isPartOfMerged() || changed(value.asString()) == value.asString())
            return;
        const QSharedPointer<QTextDocument> text = cell.richText();
        AbstractDataManipulator::write(cell, Value(changed(value.asString())));
        if (text)
            cell.setRichText(RichText::corrected(*text, changed(value.asString())));
    });
}
