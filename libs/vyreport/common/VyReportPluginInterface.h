// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportPluginInfo.h"
#include "vyreport_export.h"

#include <QObject>
#include <QVariantList>

#include <memory>

class QDomNode;
class QGraphicsScene;
class QPointF;
class VyReportDesigner;
class VyReportItemBase;

/// Makes the items of one kind: for reports, for the designer and for scripts. Whatever it returns is the caller's.
class VYREPORT_EXPORT VyReportPluginInterface : public QObject
{
    Q_OBJECT
public:
    explicit VyReportPluginInterface(QObject *parent, const QVariantList &args = {});
    ~VyReportPluginInterface() override;

    virtual QObject *createDesignerInstance(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene) = 0;
    virtual QObject *createDesignerInstance(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position) = 0;
    virtual QObject *createRendererInstance(const QDomNode &element) = 0;
    /// Null for an item of another kind.
    virtual QObject *createScriptInstance(VyReportItemBase *item) = 0;

    /// Null until the plug-in has set it, which it does in its constructor.
    VyReportPluginInfo *info() const { return m_info.get(); }
    void setInfo(VyReportPluginInfo *info) { m_info.reset(info); }

private:
    std::unique_ptr<VyReportPluginInfo> m_info;
};
