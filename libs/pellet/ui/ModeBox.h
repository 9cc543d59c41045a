// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyCanvasObserverBase.h"

#include <QDockWidget>
#include <QPointer>

class CanvasTools;
class QHBoxLayout;
class QScrollArea;

/// The tool box of a window: a button for each tool, and below them what the active tool offers.
class ModeBox : public QDockWidget, public VyCanvasObserverBase
{
    Q_OBJECT
public:
    ModeBox(const QString &application, const QString &title);
    ~ModeBox() override;

    void setCanvas(VyCanvasBase *canvas) override;
    void unsetCanvas() override;

private:
    void showTools();
    void showOptions();
    void makeRoomFor(const QWidget &page);
    void makeRoomForAllTools();
    void clear();

    QString m_application;
    VyCanvasBase *m_canvas = nullptr;
    bool m_isReplaced = false; // the old canvas is still to be announced as gone
    QPointer<CanvasTools> m_tools;
    QHBoxLayout *m_buttons;
    QScrollArea *m_options;
};
