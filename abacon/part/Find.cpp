// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Find.h"

#include "SheetView.h"

#include <Sheet.h>
#include <Value.h>
#include <ValueStorage.h>

#include <KLocalizedString>
#include <VyFindOptionSet.h>

namespace Orvanta::Abacon
{
static QPoint placeOf(const VyFindMatch &match)
{
    return match.location().value<Cell>().cellPosition();
}

Find::Find(QObject *parent)
    : VyFindBase(parent)
{
    auto *options = new VyFindOptionSet;
    options->addOption("caseSensitive", i18n("Case Sensitive"), i18n("Match cases when searching"), false);
    setOptions(options);
    connect(this, &VyFindBase::matchFound, this, &Find::setActiveMatch);
}

Find::~Find() = default;

void Find::setCurrentSheet(Sheet *sheet, SheetView *sheetView)
{
    finished();
    m_sheet = sheet;
    m_sheetView = sheetView;
}

void Find::findImplementation(const QString &pattern, QList<VyFindMatch> &matches)
{
    if (!m_sheet || !m_sheetView)
        return;
    const Qt::CaseSensitivity sensitivity = options()->option("caseSensitive")->value().toBool() ? Qt::CaseSensitive : Qt::CaseInsensitive;
    const ValueStorage values = *m_sheet->valueStorage();
    for (int i = 0; i < values.count(); ++i) {
        const Value value = values.data(i);
        if (!value.isString() || !value.asString().contains(pattern, sensitivity))
            continue;
        const Cell cell(m_sheet, values.col(i), values.row(i));
        matches.append(VyFindMatch(QVariant::fromValue(m_sheet.data()), QVariant::fromValue(cell)));
        m_sheetView->setHighlighted(cell.cellPosition(), true);
    }
}

void Find::replaceImplementation(const VyFindMatch &, const QVariant &)
{
}

void Find::clearMatches()
{
    if (!m_sheetView)
        return;
    const QList<VyFindMatch> known = matches();
    for (const VyFindMatch &match : known)
        m_sheetView->setHighlighted(placeOf(match), false);
}

void Find::setActiveMatch(const VyFindMatch &match)
{
    if (m_sheetView)
        m_sheetView->setActiveHighlight(placeOf(match));
}
}
