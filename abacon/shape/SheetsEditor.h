// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Map.h>

#include <QPointer>
#include <QWidget>

#include <functional>

class QListWidget;
class QListWidgetItem;
class QPushButton;

namespace Orvanta::Abacon
{
class Sheet;

/// Calls `relist` whenever sheets come, go, are hidden or get another name, also by undo.
void followSheets(const Map *map, QObject *receiver, const std::function<void()> &relist);

/// Lists the sheets of a workbook; those with a mark are shown.
class SheetsEditor : public QWidget
{
    Q_OBJECT
public:
    explicit SheetsEditor(Map *map, QWidget *parent = nullptr);

private:
    void addItem(const Sheet *sheet);
    void selectionChanged();
    void itemChanged(QListWidgetItem *item);
    void renameClicked();
    void addClicked();
    void removeClicked();
    Sheet *currentSheet() const;
    void relist();

    const QPointer<Map> m_map;
    QListWidget *const m_list;
    QPushButton *m_rename = nullptr;
    QPushButton *m_remove = nullptr;
};
}
