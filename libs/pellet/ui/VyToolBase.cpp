// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyToolBase.h"

#include "VyCanvasBase.h"

#include <QAction>
#include <QGraphicsItem>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QPointer>
#include <QVariant>
#include <QWidget>
#include <VyViewConverter.h>

struct VyToolBase::Private {
    explicit Private(VyCanvasBase *canvas)
        : canvas(canvas)
    {
    }

    VyCanvasBase *canvas;
    QHash<QString, QPointer<QAction>> actions; // a tool may delete its own
    QList<QPointer<QAction>> popupActions;
    bool isInTextMode = false;
};

VyToolBase::VyToolBase(VyCanvasBase *canvas)
    : d(new Private(canvas))
{
}

VyToolBase::~VyToolBase() = default;

void VyToolBase::repaintDecorations()
{
    if (QWidget *widget = d->canvas->canvasWidget())
        widget->update();
    else if (QGraphicsItem *item = d->canvas->canvasItem())
        item->update();
}

void VyToolBase::mouseDoubleClickEvent(VyPointerEvent *event)
{
    mousePressEvent(event);
}

void VyToolBase::keyPressEvent(QKeyEvent *event)
{
    event->ignore();
}

void VyToolBase::inputMethodEvent(QInputMethodEvent *event)
{
    event->ignore();
}

QVariant VyToolBase::inputMethodQuery(Qt::InputMethodQuery, const VyViewConverter &) const
{
    return QVariant();
}

VyToolSelection *VyToolBase::selection()
{
    return nullptr;
}

void VyToolBase::copy() const
{
}

void VyToolBase::deleteSelection()
{
}

void VyToolBase::cut()
{
}

bool VyToolBase::paste()
{
    return false;
}

bool VyToolBase::canPaste() const
{
    return false;
}

bool VyToolBase::takesDrop(const QMimeData &, const QPointF &) const
{
    return false;
}

bool VyToolBase::drop(const QMimeData &, const QPointF &)
{
    return false;
}

void VyToolBase::deactivate()
{
}

QList<QWidget *> VyToolBase::createOptionWidgets()
{
    return {};
}

void VyToolBase::finishEditing()
{
}

// ---- Actions

void VyToolBase::addAction(const QString &name, QAction *action)
{
    d->actions.insert(name, action);
}

QAction *VyToolBase::action(const QString &name) const
{
    return d->actions.value(name);
}

QHash<QString, QAction *> VyToolBase::actions() const
{
    QHash<QString, QAction *> living;
    for (auto action = d->actions.cbegin(); action != d->actions.cend(); ++action) {
        if (*action)
            living.insert(action.key(), *action);
    }
    return living;
}

QList<QAction *> VyToolBase::popupActionList() const
{
    QList<QAction *> living;
    for (const auto &action : qAsConst(d->popupActions)) {
        if (action)
            living.append(action);
    }
    return living;
}

void VyToolBase::setPopupActionList(const QList<QAction *> &actions)
{
    d->popupActions.clear();
    for (QAction *action : actions)
        d->popupActions.append(action);
}

// ---- For the tools

VyCanvasBase *VyToolBase::canvas() const
{
    return d->canvas;
}

void VyToolBase::useCursor(const QCursor &cursor)
{
    d->canvas->setCursor(cursor);
}

bool VyToolBase::isInTextMode() const
{
    return d->isInTextMode;
}

void VyToolBase::setTextMode(bool textMode)
{
    d->isInTextMode = textMode;
}

void VyToolBase::done()
{
    emit finished();
}
