// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellEditorDocker.h"

#include "CellToolBase.h"
#include "ExternalEditor.h"
#include "LocationComboBox.h"
#include "Selection.h"

#include <VyCanvasBase.h>
#include <VyToolManager.h>
#include <VyToolProxy.h>

#include <KLocalizedString>

#include <QAction>
#include <QGridLayout>
#include <QMainWindow>
#include <QResizeEvent>
#include <QTimer>
#include <QToolButton>

using namespace Orvanta::Abacon;

// Provides the formula bar and ties it to the cell tool of the current canvas. setCanvas() lets go
// of the previous canvas and listens to the new one's tool proxy; toolChanged() then connects the
// text field, the location box and the formula button with the tool, or disables the bar if there
// is no suitable one. On resizing, the text field moves between the buttons' line and a line of
// its own, and its place in the grid is the only record of which it is.
QDockWidget *CellEditorDockerFactory::createDockWidget()
{
    auto *const docker = new CellEditorDocker;
    docker->setObjectName(id());
    return docker;
}

CellEditorDocker::CellEditorDocker()
    : m_locationComboBox(new LocationComboBox)
    , m_formulaButton(new QToolButton)
    , m_editor(new ExternalEditor)
{
    setWindowTitle(i18n("Cell Editor"));
    m_locationComboBox->setMinimumContentsLength(15); // rows as 1048570:1048576, with the button that clears them
    m_locationComboBox->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon); // names may be long
    m_formulaButton->setText(i18n("Formula"));
    m_editor->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::MinimumExpanding);
    auto *const apply = new QToolButton;
    apply->setDefaultAction(m_editor->applyAction());
    auto *const cancel = new QToolButton;
    cancel->setDefaultAction(m_editor->cancelAction());

    auto *const bar = new QWidget;
    m_layout = new QGridLayout(bar);
    m_layout->setObjectName("CellToolOptionWidget::Layout");
    int column = 0;
    for (QWidget *widget : {static_cast<QWidget *>(m_locationComboBox), static_cast<QWidget *>(m_formulaButton), static_cast<QWidget *>(apply), static_cast<QWidget *>(cancel)})
        m_layout->addWidget(widget, 0, column++, Qt::AlignTop);
    m_layout->addWidget(m_editor, 0, column);
    m_layout->setColumnStretch(column, 1);
    setWidget(bar);
    // The bar stays disabled until toolChanged() finds a cell tool.
    setEnabled(false);
}

CellEditorDocker::~CellEditorDocker() = default;

void CellEditorDocker::setCanvas(VyCanvasBase *canvas)
{
    // Has to be read before release() clears m_canvas. If there was a canvas, the next
    // unsetCanvas() must leave the new one alone.
    m_isCanvasReplaced = m_canvas;
    release();
    m_canvas = canvas;
    m_toolProxy = canvas ? canvas->toolProxy() : nullptr;
    if (m_toolProxy) // it tells the present tool, too
        connect(m_toolProxy, &VyToolProxy::toolChanged, this, &CellEditorDocker::toolChanged);
}

void CellEditorDocker::unsetCanvas()
{
    if (!m_isCanvasReplaced)
        release();
    // The flag holds for one call only; the next one releases the canvas.
    m_isCanvasReplaced = false;
}

void CellEditorDocker::release()
{
    if (m_toolProxy)
        disconnect(m_toolProxy, nullptr, this, nullptr);
    m_toolProxy = nullptr;
    m_canvas = nullptr;
    // As m_canvas is null by now, this takes the way without a tool: the bar is disabled and the
    // editor loses its tool.
    toolChanged(QString());
    // toolChanged() returns before it gets to the location box when there is no tool, so the box
    // is cleared here.
    m_locationComboBox->setSelection(nullptr);
}

void CellEditorDocker::toolChanged(const QString &toolId)
{
    // Tables in other documents have a cell tool as well, and no formula bar.
    const bool isOwn = m_canvas && toolId == "TabrixCellToolId";
    // The cast gives null for a tool of another type, which is then treated like no tool.
    auto *const tool = isOwn ? dynamic_cast<CellToolBase *>(VyToolManager::instance()->toolById(m_canvas, toolId)) : nullptr;
    setEnabled(tool);
    m_editor->setCellTool(tool);
    if (!tool)
        return;
    m_locationComboBox->setSelection(tool->cellSelection());
    m_formulaButton->setDefaultAction(tool->action("insertFormula"));
}

/// In a narrow window the text gets a line of its own.
void CellEditorDocker::resizeEvent(QResizeEvent *event)
{
    const bool wasBelow = m_layout->itemAtPosition(1, 0);
    // The text field comes behind the four other widgets: with 5 items in the layout this is
    // column 4.
    const int last = m_layout->count() - 1;
    // The width of all but the text field. On a single line the layout's minimum includes the
    // field, so its share is taken off.
    const int others = m_layout->contentsMargins().left() + m_layout->minimumSize().width() - (wasBelow ? 0 : m_editor->minimumSizeHint().width());
    // The field gets its own line unless more than half of the width is left for it: if the others
    // need 300, that is up to a width of 600.
    const bool isBelow = event->size().width() <= 2 * others;
    if (isBelow != wasBelow) {
        m_layout->removeWidget(m_editor);
        if (isBelow)
            m_layout->addWidget(m_editor, 1, 0, 1, -1);
        else
            m_layout->addWidget(m_editor, 0, last);
        // Spare height goes to the line with the text field.
        m_layout->setRowStretch(0, isBelow ? 0 : 1);
        m_layout->setRowStretch(1, isBelow ? 1 : 0);
        // The delay of 0 lets this resize finish first, so that fitHeight() asks for the height of
        // the new arrangement.
        if (!isBelow) // the second line is of no more use
            QTimer::singleShot(0, this, &CellEditorDocker::fitHeight);
    }
    QDockWidget::resizeEvent(event);
}

void CellEditorDocker::fitHeight()
{
    auto *const window = qobject_cast<QMainWindow *>(parentWidget());
    // A floating docker has no place in the main window that could be resized.
    if (window && !isFloating())
        window->resizeDocks({this}, {minimumSizeHint().height()}, Qt::Vertical);
}
