// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ModeBox.h"

#include "CanvasTools.h"
#include "VyCanvasBase.h"
#include "VyToolFactoryBase.h"
#include "VyToolProxy.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyle>
#include <QToolButton>

namespace
{
/// What a tool offers, below each other.
QWidget *optionPage(VyToolBase *tool)
{
    auto *page = new QWidget;
    auto *layout = new QVBoxLayout(page);
    layout->setContentsMargins(0, 0, 0, 0);
    // Without a tool the page holds nothing but its stretch, which showOptions() tells from the
    // item count.
    const QList<QWidget *> options = tool ? tool->createOptionWidgets() : QList<QWidget *>();
    for (QWidget *option : options) {
        if (!option->windowTitle().isEmpty())
            layout->addWidget(new QLabel(option->windowTitle()));
        layout->addWidget(option);
    }
    layout->addStretch();
    return page;
}

void deleteItems(QLayout *layout)
{
    // takeAt() gives up only the layout's item. The widget would stay a child of the box, so it
    // has to go separately; a stretch has none.
    while (QLayoutItem *item = layout->takeAt(0)) {
        if (item->widget())
            item->widget()->deleteLater(); // it may be the one that was clicked
        delete item;
    }
}
}

ModeBox::ModeBox(const QString &application, const QString &title)
    : QDockWidget(title)
    , m_application(application)
    , m_buttons(new QHBoxLayout)
    , m_options(new QScrollArea)
{
    m_options->setWidgetResizable(true);
    m_options->setFrameShape(QFrame::NoFrame);
    m_options->setFocusPolicy(Qt::NoFocus); // whoever clicks a button there goes on typing
    auto *page = new QWidget;
    const int titleButtons = 3 * style()->pixelMetric(QStyle::PM_SmallIconSize);
    page->setMinimumWidth(fontMetrics().horizontalAdvance(title) + titleButtons); // or the title is cut off
    auto *layout = new QVBoxLayout(page);
    layout->addLayout(m_buttons);
    layout->addWidget(m_options, 1);
    // Gets no height while the options are shown, as they have the stretch factor. Once they are
    // hidden, it keeps the buttons at the top.
    layout->addStretch();
    setWidget(page);
}

ModeBox::~ModeBox() = default;

// ---- The canvas

void ModeBox::setCanvas(VyCanvasBase *canvas)
{
    if (canvas == m_canvas)
        return;
    // Has to be read before clear() forgets the old canvas. After a change from A to B it is true,
    // so the next unsetCanvas() is taken to mean A and leaves B in place; the one after that
    // empties the box.
    m_isReplaced = m_canvas;
    clear();
    m_canvas = canvas;
    m_tools = canvas && canvas->toolProxy() ? canvas->toolProxy()->tools() : nullptr;
    if (!m_tools)
        return;
    connect(m_tools, &CanvasTools::added, this, &ModeBox::showTools);
    connect(m_tools, &CanvasTools::added, this, &ModeBox::makeRoomForAllTools);
    connect(m_tools, &CanvasTools::switched, this, &ModeBox::showTools);
    connect(m_tools, &CanvasTools::switched, this, &ModeBox::showOptions);
    showTools();
    showOptions();
    makeRoomForAllTools();
}

void ModeBox::unsetCanvas()
{
    if (!std::exchange(m_isReplaced, false))
        clear();
}

void ModeBox::clear()
{
    // The pointer turns null by itself if the tools are destroyed first. Otherwise their signals
    // would still reach showTools(), which needs m_tools.
    if (m_tools)
        disconnect(m_tools, nullptr, this, nullptr);
    m_tools = nullptr;
    m_canvas = nullptr;
    deleteItems(m_buttons);
    delete m_options->takeWidget();
}

// ---- What it shows

void ModeBox::showTools()
{
    deleteItems(m_buttons);
    for (const CanvasTools::Kind &kind : m_tools->kinds()) {
        // A kind whose first part is the dynamic type gets a button only if m_application is among
        // the parts, or while it is the active one. Other kinds always get one.
        const QStringList type = kind.toolType.split(',');
        const bool isActive = kind.id == m_tools->activeId();
        if (type.first() == VyToolFactoryBase::dynamicToolType() && !type.contains(m_application) && !isActive)
            continue;
        auto *button = new QToolButton;
        button->setIcon(QIcon::fromTheme(kind.iconName));
        button->setToolTip(kind.toolTip);
        button->setAccessibleName(kind.toolTip);
        button->setAutoRaise(true);
        button->setCheckable(true);
        button->setChecked(isActive);
        // With m_tools as context the connection ends with the tools. The button is checked before
        // switchTo(), since a switch leads back to showTools(), which discards this button.
        connect(button, &QToolButton::clicked, m_tools, [this, button, id = kind.id] {
            button->setChecked(true); // also if it was the active one
            m_tools->switchTo(id);
        });
        m_buttons->addWidget(button);
    }
    m_buttons->addStretch();
}

void ModeBox::showOptions()
{
    QWidget *page = optionPage(m_tools->activeTool());
    // Taken out first, because setWidget() would delete the old page at once, perhaps while one of
    // its widgets is still sending a signal.
    if (QWidget *old = m_options->takeWidget())
        old->deleteLater();
    m_options->setWidget(page);
    // The stretch from optionPage() is one item, so only a count above one means that there are
    // options.
    m_options->setVisible(page->layout()->count() > 1);
    makeRoomFor(*page);
}

/// All options side by side can be seen; what lies below can be scrolled to.
void ModeBox::makeRoomFor(const QWidget &page)
{
    const QMargins margins = widget()->layout()->contentsMargins();
    // The scroll bar is counted even while it is hidden, so that its appearance covers no option.
    const int room = m_options->verticalScrollBar()->sizeHint().width() + margins.left() + margins.right();
    // The minimum only grows: a narrower page later does not shrink the box again.
    setMinimumWidth(std::max(minimumWidth(), page.minimumSizeHint().width() + room));
}

/// Before anybody uses them: a box that widens would push the document aside, under the pointer.
void ModeBox::makeRoomForAllTools()
{
    for (const CanvasTools::Kind &kind : m_tools->kinds())
        makeRoomFor(*std::unique_ptr<QWidget>(optionPage(m_tools->tool(kind.id))));
}
