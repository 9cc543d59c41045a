// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyCanvasObserverBase.h>
#include <VyDockFactoryBase.h>

#include <QDockWidget>
#include <QPointer>

class QGridLayout;
class QToolButton;
class VyToolProxy;

namespace Orvanta::Abacon
{
class ExternalEditor;
class LocationComboBox;

/// The formula bar: which cells are selected, and what the cursor's cell holds. It works while the cell tool does.
class ABACONCOMMON_EXPORT CellEditorDocker : public QDockWidget, public VyCanvasObserverBase
{
    Q_OBJECT

public:
    CellEditorDocker();
    ~CellEditorDocker() override;

    void setCanvas(VyCanvasBase *canvas) override;
    void unsetCanvas() override;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void toolChanged(const QString &toolId);
    void release();
    void fitHeight();

    LocationComboBox *const m_locationComboBox;
    QToolButton *const m_formulaButton;
    ExternalEditor *const m_editor;
    QGridLayout *m_layout;
    VyCanvasBase *m_canvas = nullptr;
    QPointer<VyToolProxy> m_toolProxy;
    bool m_isCanvasReplaced = false; ///< the former one is still to be unset
};

class ABACONCOMMON_EXPORT CellEditorDockerFactory : public VyDockFactoryBase
{
public:
    QString id() const override { return "OrvantaAbaconCellEditor"; }
    DockPosition defaultDockPosition() const override { return DockTop; }
    QDockWidget *createDockWidget() override;
};
}
