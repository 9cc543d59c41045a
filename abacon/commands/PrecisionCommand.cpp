// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrecisionCommand.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <CellStorage.h>
#include <Limits.h>
#include <Map.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleSteps.h>
#include <StyleStorage.h>
#include <Value.h>

#include <KLocalizedString>

#include <QRegularExpression>

#include <algorithm>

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
    const QVector<QPair<QRect, int>> shown = shownDecimals();
    for (const QRect &rect : rects()) {
        QVector<QPair<QRect, Style>> looks;
        const auto add = [&](const QRect &part, Style look, int decimals) {
            look.setPrecision(std::clamp(decimals + (isReverse() ? -1 : 1), 0, PrecisionStep::most));
            looks.append({part, look});
        };
        const auto former = sheet()->styleStorage()->looks(rect);
        for (const auto &[part, look] : former) {
            const int decimals = sheet()->cellStorage()->style(part.left(), part.top()).precision();
            if (decimals != PrecisionStep::unset) {
                add(part, look, decimals);
                continue;
            }
            for (const auto &[columns, shownThere] : shown) {
                if (columns.intersects(part))
                    add(columns & part, look, shownThere);
            }
        }
        sheet()->cellStorage()->replaceLooks(rect, looks);
    }
    return true;
}

/// Those of whole columns; neighbours with the same number are one.
QVector<QPair<QRect, int>> PrecisionCommand::shownDecimals() const
{
    QVector<QPair<QRect, int>> shown;
    const int lastUsed = sheet()->usedArea(true).right();
    for (int column = 1; column <= std::min(lastUsed + 1, lastColumn); ++column) {
        const int decimals = column > lastUsed ? 0 : shownDecimals(column);
        if (shown.isEmpty() || shown.constLast().second != decimals)
            shown.append({QRect(column, 1, 1, lastRow), decimals});
        shown.last().first.setRight(column);
    }
    shown.last().first.setRight(lastColumn);
    return shown;
}

/// The most that a number has there whose cell says nothing of decimals.
int PrecisionCommand::shownDecimals(int column) const
{
    const CellStorage *const cells = sheet()->cellStorage();
    const QString symbol = sheet()->map()->calculationSettings()->locale()->decimalSymbol();
    const QRegularExpression fraction(QRegularExpression::escape(symbol) + "([0-9]+)");
    int most = 0, left = 10000; // the next ones are mostly alike
    const auto look = [&](const Cell &cell) {
        const Value::Format kind = cell.value().format();
        const bool isAmount = kind == Value::Format::Number || kind == Value::Format::Percent || Value::isMoney(kind);
        if (isAmount && cell.style().precision() == PrecisionStep::unset)
            most = std::max(most, fraction.match(cell.displayText()).capturedLength(1));
    };
    for (const QRect &rect : rects()) {
        if (column < rect.left() || column > rect.right())
            continue;
        for (Cell cell = cells->nextInColumn(column, rect.top() - 1); !cell.isNull() && cell.row() <= rect.bottom() && left > 0; cell = cells->nextInColumn(column, cell.row())) {
            look(cell);
            --left;
        }
    }
    return most;
}
