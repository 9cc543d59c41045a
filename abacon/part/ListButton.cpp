// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ListButton.h"

#include "Canvas.h"
#include "View.h"

#include <Cell.h>
#include <Map.h>
#include <Sheet.h>
#include <Style.h>
#include <Validity.h>

#include <KActionCollection>
#include <KLocalizedString>

#include <algorithm>

namespace Orvanta::Abacon
{
// Places a small arrow button at the cell with the cursor if its rule offers a list that may be
// used there. follow() decides and moves the button; a click only triggers an action of the view,
// which does the rest.
constexpr int largest = 18; // pixels

ListButton::ListButton(Canvas *canvas)
    : QToolButton(canvas)
    , m_canvas(canvas)
{
    setObjectName("listButton");
    setArrowType(Qt::DownArrow);
    // A click must not take the keyboard focus away from where the user is typing.
    setFocusPolicy(Qt::NoFocus);
    setCursor(Qt::ArrowCursor);
    setToolTip(i18n("Selection List..."));
    // The action is looked up at the click, so it needn't exist yet when the button is made.
    connect(this, &QToolButton::clicked, canvas, [canvas] { canvas->view()->actionCollection()->action("listChoose")->trigger(); });
    hide();
}

static bool offersList(const Cell &cell)
{
    const Validity rule = cell.validity();
    if (rule.restriction() != Validity::List || rule.displayList() == "none" || !cell.sheet()->map()->isReadWrite())
        return false;
    // On a protected sheet only cells whose style exempts them get the button.
    return !cell.sheet()->isProtected() || cell.effectiveStyle().notProtected();
}

void ListButton::follow()
{
    const Cell cell = m_canvas->cellWithCursor();
    // The null test has to come first, as offersList() goes through the sheet of the cell.
    if (cell.isNull() || !offersList(cell))
        return hide();
    const QRect place = m_canvas->placeOf(cell);
    const QRect canvas = m_canvas->QWidget::rect();
    const int extent = std::min(largest, place.height());
    resize(extent, extent);
    // Behind the end of the cell, whose text it would hide otherwise
    const int left = cell.sheet()->layoutDirection() == Qt::RightToLeft ? place.left() - extent : place.right() + 1;
    // The lower edges meet: a cell from 100 to 119 and an extent of 18 give 119 + 1 - 18 = 102. At
    // the edge of the canvas the button is pushed back over the cell.
    move(qBound(0, left, std::max(0, canvas.width() - extent)), place.bottom() + 1 - extent);
    setVisible(canvas.intersects(place) && !place.isEmpty());
}
}
