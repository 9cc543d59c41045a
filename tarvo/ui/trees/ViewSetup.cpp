// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ViewSetup.h"

#include "ColumnSelector.h"
#include "ViewBase.h"

#include <KDialog>
#include <KLocalizedString>
#include <QListWidget>
#include <VyPageLayoutDialog.h>

#include <memory>

namespace Mondrel
{
// Gives a column dialog its buttons and connects them with the selectors and, if there is a view,
// with its page layout. Ok is disabled until something changes, and it applies the selectors
// before the page layout, in the order of connection. The list of selectors must not be empty; the
// view may be null, and then the layout button is left out.
void prepareViewSetup(KDialog *dialog, ViewBase *view, const QList<ColumnSelector *> &selectors)
{
    dialog->setButtons(KDialog::Ok | KDialog::Cancel | KDialog::Default | (view ? KDialog::User1 : KDialog::ButtonCode(0)));
    dialog->setButtonText(KDialog::User1, i18n("Page Layout..."));
    dialog->enableButtonOk(false);
    selectors.first()->availableListWidget()->setFocus(); // or Cancel would have it
    const auto changed = [dialog] { dialog->enableButtonOk(true); };
    for (ColumnSelector *selector : selectors) {
        QObject::connect(selector, &ColumnSelector::changed, dialog, changed);
        QObject::connect(dialog, &KDialog::defaultClicked, selector, &ColumnSelector::showDefaults);
        QObject::connect(dialog, &KDialog::okClicked, selector, &ColumnSelector::apply);
    }
    if (!view)
        return;
    // Both lambdas share this copy, so a layout accepted in the inner dialog waits here until Ok
    // hands it to the view.
    const auto paper = std::make_shared<VyPageLayout>(view->pageLayout());
    QObject::connect(dialog, &KDialog::user1Clicked, view, [dialog, paper] {
        VyPageLayoutDialog page(dialog, *paper);
        if (page.exec() != QDialog::Accepted)
            return;
        *paper = page.pageLayout();
        dialog->enableButtonOk(true); // or all can still be given up
    });
    QObject::connect(dialog, &KDialog::okClicked, view, [view, paper] {
        view->setPageLayout(*paper);
        Q_EMIT view->optionsModified();
    });
}
}
