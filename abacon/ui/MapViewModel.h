// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MapModel.h"

#include <memory>

class KXMLGUIClient;
class QAction;
class VyCanvasBase;

namespace Orvanta::Abacon
{
/// The sheets of a workbook as one view has them: it knows the active one, offers all in a menu, and shows its new shapes.
class ABACONCOMMON_EXPORT MapViewModel : public MapModel
{
    Q_OBJECT

public:
    enum Role {
        ActiveRole = MapModel::UserRole,
    };

    /// Canvas and client may be missing: no shapes are shown then, or no menu.
    MapViewModel(Map *map, VyCanvasBase *canvas, KXMLGUIClient *client, QObject *parent);
    ~MapViewModel() override;

    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

    /// On a view: its menu gets the list of sheets when it is shown.
    bool eventFilter(QObject *object, QEvent *event) override;

public Q_SLOTS:
    void setActiveSheet(Orvanta::Abacon::Sheet *sheet); ///< a hidden one is shown, unless the workbook is protected
    void listSheets(); ///< in the menu, anew

Q_SIGNALS:
    void activeSheetChanged(Orvanta::Abacon::Sheet *sheet);

protected:
    void addSheet(Sheet *sheet) override;
    void removeSheet(Sheet *sheet) override;

private:
    void showShapes(Sheet *sheet);
    void activate(QAction *action);

    struct Private;
    const std::unique_ptr<Private> d;
};
}
