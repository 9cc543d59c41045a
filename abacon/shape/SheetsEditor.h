// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Map.h>

#include <QPointer>
#include <QWidget>

class QListWidget;
class QListWidgetItem;
class QPushButton;

namespace Orvanta::Abacon
{
class Sheet;

/// Lists the sheets of a workbook; those with a mark are shown.
class SheetsEditor : public QWidget
{
    Q_OBJECT
public:
    explicit SheetsEditor(Map *map, QWidget *parent = nullptr);

private:
    void addItem(const Sheet *sheet);
    void handleDamages(const QList<Damage *> &damages);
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
