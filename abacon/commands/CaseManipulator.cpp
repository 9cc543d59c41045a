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

#include <algorithm>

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

/// The parts of a column, of which a filter may leave many.
static QVector<QRect> partsOf(const QVector<QRect> &ranges, const QRect &column)
{
    QVector<QRect> parts;
    for (const QRect &range : ranges) {
        if (range.intersects(column))
            parts.append(range & column);
    }
    return parts;
}

bool CaseManipulator::mainProcessing()
{
    const QVector<QRect> ranges = rects();
    const QRect cells = boundingRect() & sheet()->printedArea();
    for (int column = cells.left(); column <= cells.right(); ++column) {
        if (!sheet()->map()->mayGoOn(column - cells.left(), cells.width()))
            return false;
        const QRect all(column, cells.top(), 1, cells.height());
        const QVector<QRect> parts = partsOf(ranges, all);
        if (sheet()->cellStorage()->hasPlainContent(all) && sheet()->formulaStorage()->isEmpty(all))
            changeAtOnce(parts);
        else
            std::for_each(parts.begin(), parts.end(), [this](const QRect &part) { changeEach(part); });
    }
    return true;
}

/// Columns without such texts stay as they are, and so do those who calculate with them.
void CaseManipulator::changeAtOnce(const QVector<QRect> &parts)
{
    CellContents contents = sheet()->cellStorage()->contents().part(parts);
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
    sheet()->cellStorage()->replaceContents(parts, std::move(contents));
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
