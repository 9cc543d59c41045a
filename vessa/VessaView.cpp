// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VessaView.h"

#include "VessaDocument.h"

#include <KActionCollection>
#include <KLocalizedString>
#include <QAction>

VessaView::VessaView(VyPart *part, VessaDocument *document, QWidget *parent)
    : VyPAView(part, document, parent)
{
    setXMLFile(":/kxmlgui5/vessa/vessa.rc");
    actionCollection()->action("configure")->setText(i18n("Configure Vessa..."));
    connect(document, &VessaDocument::updateGui, this, &VessaView::updateGui);
}

void VessaView::updateGui()
{
    selectionChanged();
}
