// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ViewBase.h"

class QAbstractItemModel;
class QMenu;

namespace Mondrel
{
class GanttViewBase;

/// A view that is one chart over one model.
class MONDRELUI_EXPORT ChartPage : public ViewBase
{
    Q_OBJECT
public:
    ChartPage(VyPart *part, VyDocument *document, QWidget *parent);

    GanttViewBase *chart() const { return m_chart; }

    void updateReadWrite(bool readWrite) override;
    VyPrintJob *createPrintJob() override;
    using ViewBase::loadContext;
    bool loadContext(const VyXmlElement &settings) override;
    void saveContext(QDomElement &settings) const override;

protected:
    /// Called by the constructor of a derived view. The model that the chart shows may be a proxy of the other.
    void showChart(GanttViewBase *chart, ItemModelBase *model, QAbstractItemModel *rows, const QList<int> &columns);

    void updateModels() override;
    virtual QString popupMenuFor(const QModelIndex &index) const; ///< Its name; empty for none.

private:
    void showProjectTimes();
    QMenu *createSwitches();
    void zoom(double factor);

    GanttViewBase *m_chart = nullptr;
    ItemModelBase *m_model = nullptr;
    bool m_fitted = false; ///< The time scale, by settings, the user or the first schedule.
};
}
