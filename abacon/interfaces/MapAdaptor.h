// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ScriptAdaptor.h"

#include <QStringList>

namespace Orvanta::Abacon
{
class Map;

/// The workbook for scripts. Sheets are told by the last part of their bus paths.
class ABACONCOMMON_EXPORT MapAdaptor : public ScriptAdaptor
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.orvanta.spreadsheet.map")
public:
    explicit MapAdaptor(Map *map);

public Q_SLOTS:
    QString sheet(const QString &name);
    QString sheetByIndex(int index);
    int sheetCount();
    QStringList sheetNames();
    QStringList sheets();
    QString insertSheet(const QString &name);

private:
    Map *const m_map;
};
}
