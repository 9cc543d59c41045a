// SPDX-License-Identifier: LGPL-2.0-or-later
#include "InputHelp.h"

#include "Canvas.h"

#include <Cell.h>
#include <Validity.h>

#include <QToolTip>

namespace Orvanta::Abacon
{
// Shows the title and message of a validity rule in a label on the canvas. Each call of follow()
// starts afresh from the cell with the cursor: it hides the label if there is nothing to tell, or
// else sets the text, measures it and finds a place. The size has to be known before the place, as
// it decides between below and above.
constexpr int widest = 300; // pixels
constexpr int distance = 4;

InputHelp::InputHelp(Canvas *canvas)
    : QLabel(canvas)
    , m_canvas(canvas)
{
    setObjectName("inputHelp");
    setPalette(QToolTip::palette());
    setForegroundRole(QPalette::ToolTipText);
    setBackgroundRole(QPalette::ToolTipBase);
    setAutoFillBackground(true);
    setFrameStyle(QFrame::Box);
    setMargin(distance);
    setTextFormat(Qt::RichText);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
}

void InputHelp::follow()
{
    const Cell cell = m_canvas->cellWithCursor();
    const Validity rule = cell.isNull() ? Validity() : cell.validity();
    // Escaping comes first. Done after the replacement, it would turn the line breaks into visible
    // text.
    const QString title = rule.titleInfo().toHtmlEscaped(), message = rule.messageInfo().toHtmlEscaped().replace('\n', "<br>");
    if (!rule.displayValidationInformation() || (title.isEmpty() && message.isEmpty()))
        return hide();
    setText((title.isEmpty() ? QString() : "<b>" + title + "</b><br>") + message);
    // The wrapping left from the cell before would falsify the hint, so the text is measured
    // unwrapped first.
    setWordWrap(false);
    setWordWrap(sizeHint().width() > widest);
    resize(wordWrap() ? QSize(widest, heightForWidth(widest)) : sizeHint());

    const QRect place = m_canvas->placeOf(cell);
    const bool isRoomBelow = place.bottom() + distance + height() <= m_canvas->QWidget::height();
    // With a canvas 500 wide, a label of 300 and a cell at 350, 354 is cut to 200. On a canvas
    // narrower than the label the inner maximum keeps the upper bound from falling below 0.
    const int left = qBound(0, place.left() + distance, qMax(0, m_canvas->QWidget::width() - width()));
    move(left, isRoomBelow ? place.bottom() + distance : place.top() - distance - height());
    setVisible(m_canvas->QWidget::rect().intersects(place));
}
}
