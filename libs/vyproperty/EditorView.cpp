// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EditorView.h"

#include "Set.h"

namespace VyProperty
{
EditorView::EditorView(QWidget *parent)
    : QTreeWidget(parent)
{
}

void EditorView::setPropertySet(Set *set)
{
    m_set = set;
}
}
