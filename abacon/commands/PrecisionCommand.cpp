// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrecisionCommand.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <CellStorage.h>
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
    const int lastUsed = sheet()->usedArea(true).right();
    QHash<int, int> shown; // by column
    for (const QRect &rect : rects()) {
        QVector<QPair<QRect, Style>> looks;
        const auto add = [&](const QRect &part, Style look, int decimals) {
            look.setPrecision(std::clamp(decimals + (isReverse() ? -1 : 1), 0, PrecisionStep::most));
            looks.append({part, look});
        };
        const auto former = sheet()->styleStorage()->looks(rect);
        for (const auto &[part, look] : former) {
            const int decimals = sheet()->cellStorage()->style(part.left(), part.top()).precision();
            QRect rest = part;
            for (int column = part.left(); decimals == PrecisionStep::unset && column <= std::min(part.right(), lastUsed); ++column) {
                if (!shown.contains(column))
                    shown.insert(column, shownDecimals(column));
                add(QRect(column, part.top(), 1, part.height()), look, shown.value(column));
                rest.setLeft(column + 1);
            }
            if (rest.isValid())
                add(rest, look, std::max(0, decimals));
        }
        sheet()->cellStorage()->replaceLooks(rect, looks);
    }
    return true;
}

/// The most that a number has there whose cell says nothing of decimals.
int PrecisionCommand::shownDecimals(int column) const
{
    const CellStorage *const cells = sheet()->cellStorage();
    const QString symbol = sheet()->map()->calculationSettings()->locale()->decimalSymbol();
    const QRegularExpression fraction(QRegularExpression::escape(symbol) + "([0-9]+)");
    int most = 0;
    const auto look = [&](const Cell &cell) {
        const Value::Format kind = cell.value().format();
        const bool isAmount = kind == Value::Format::Number || kind == Value::Format::Percent || kind == Value::Format::Money;
        if (isAmount && cell.style().precision() == PrecisionStep::unset)
            most = std::max(most, fraction.match(cell.displayText()).capturedLength(1));
    };
    for (const QRect &rect : rects()) {
        if (column < rect.left() || column > rect.right())
            continue;
        for (Cell cell = cells->nextInColumn(column, rect.top() - 1); !cell.isNull() && cell.row() <= rect.bottom(); cell = cells->nextInColumn(column, cell.row()))
            look(cell);
    }
    return most;
}
