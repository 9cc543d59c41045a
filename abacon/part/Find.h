// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Cell.h>
#include <VyFindBase.h>

#include <QPointer>

namespace Orvanta::Abacon
{
class Sheet;
class SheetView;

/// Searches the texts of one sheet for a program that embeds the spreadsheet, and marks in a view what was found.
class ABACONCOMMON_EXPORT Find : public VyFindBase
{
    Q_OBJECT
public:
    explicit Find(QObject *parent = nullptr);
    ~Find() override;

public Q_SLOTS:
    /// What was found before is forgotten.
    void setCurrentSheet(Orvanta::Abacon::Sheet *sheet, Orvanta::Abacon::SheetView *sheetView);

protected:
    void findImplementation(const QString &pattern, QList<VyFindMatch> &matches) override;
    void replaceImplementation(const VyFindMatch &match, const QVariant &value) override;
    void clearMatches() override;

private:
    void setActiveMatch(const VyFindMatch &match);

    QPointer<Sheet> m_sheet;
    QPointer<SheetView> m_sheetView; // canvases replace theirs now and then
};
}
Q_DECLARE_METATYPE(Orvanta::Abacon::Cell)
