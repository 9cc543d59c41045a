// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeConfigWidgetBase.h"

VyShapeConfigWidgetBase::VyShapeConfigWidgetBase(QWidget *parent)
    : QWidget(parent)
{
}

void VyShapeConfigWidgetBase::setUnit(const VyUnit &)
{
}

bool VyShapeConfigWidgetBase::shownOnShapeCreation()
{
    return false;
}

bool VyShapeConfigWidgetBase::showOnShapeSelect()
{
    return false;
}

VyUndoCommand *VyShapeConfigWidgetBase::createCommand()
{
    return nullptr;
}

VyCanvasResourceManager *VyShapeConfigWidgetBase::canvasResourceManager() const
{
    return m_canvasResourceManager;
}

void VyShapeConfigWidgetBase::setCanvasResourceManager(VyCanvasResourceManager *manager)
{
    m_canvasResourceManager = manager;
}
