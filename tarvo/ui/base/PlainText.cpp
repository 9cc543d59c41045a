// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PlainText.h"

#include <QAbstractItemView>
#include <QHelpEvent>
#include <QLabel>
#include <QTextDocument>
#include <QToolTip>

namespace Mondrel
{
// Makes labels and tool tips show text literally, even where Qt would take it for markup.
QLabel *plainLabel(const QString &text)
{
    auto *label = new QLabel;
    label->setTextFormat(Qt::PlainText);
    label->setText(text);
    return label;
}

QString plainToolTip(const QString &text)
{
    // Escaped text alone might count as plain and show its entities; the span makes Qt read it as
    // markup and decode them.
    return Qt::mightBeRichText(text) ? QStringLiteral("<span>%1</span>").arg(text.toHtmlEscaped()) : text;
}

bool showPlainToolTip(QAbstractItemView &view, const QEvent &event)
{
    if (event.type() != QEvent::ToolTip)
        return false;
    const auto &help = static_cast<const QHelpEvent &>(event);
    const QModelIndex index = view.indexAt(help.pos());
    const QString text = index.data(Qt::ToolTipRole).toString();
    // False leaves the event to the caller, as it does with no cell under the mouse, where both
    // texts are empty.
    if (text != index.data().toString() || !Qt::mightBeRichText(text)) // our own explanations are markup
        return false;
    QToolTip::showText(help.globalPos(), plainToolTip(text), &view);
    return true;
}
}
