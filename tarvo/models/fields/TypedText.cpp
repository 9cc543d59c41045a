// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TypedText.h"

#include <KColorScheme>
#include <QAbstractSpinBox>
#include <QLineEdit>
#include <QRegularExpression>
#include <QTabWidget>
#include <QTimer>
#include <QToolTip>

#include <cmath>

namespace Mondrel
{
// Holds what the typed fields share: reading a number, marking a field whose text makes no sense,
// and checking a window before its contents are used. A mark lasts until the next change of the
// text. finishTyping() first takes the keyboard from the current field, so that its last input is
// taken in, and then looks for a line without acceptable input.
std::optional<double> typedNumber(const QString &text, const QLocale &locale)
{
    static const QRegularExpression signs(QStringLiteral("[\\s%\\p{Sc}]"));
    QString number = text;
    number.remove(signs);
    bool isNumber = false;
    double value = locale.toDouble(number, &isNumber);
    // In a German locale "1,5" and "1.500" are read above as 1.5 and 1500; "1.5" fails there and
    // gets its 1.5 here.
    if (!isNumber)
        value = number.replace(QLatin1Char(','), QLatin1Char('.')).toDouble(&isNumber);
    // "inf" and "nan" can pass as numbers, too.
    return isNumber && std::isfinite(value) ? std::optional<double>(value) : std::nullopt;
}

void markUnreadable(QWidget &field, const QString &hint)
{
    const KColorScheme colors(QPalette::Active, KColorScheme::View);
    QPalette marked;
    marked.setBrush(QPalette::Base, colors.background(KColorScheme::NegativeBackground));
    marked.setBrush(QPalette::Text, colors.foreground(KColorScheme::NegativeText));
    field.setPalette(marked);
    // A field may lose the keyboard in the middle of a change of windows, when no window can be opened.
    QTimer::singleShot(0, &field, [&field, hint] {
        if (field.isVisible() && field.isActiveWindow())
            QToolTip::showText(field.mapToGlobal(field.rect().bottomLeft()), hint, &field);
    });

    const auto *line = qobject_cast<const QLineEdit *>(&field);
    // The connection lives as long as this object, so deleting it after the first change ends the
    // connection as well.
    auto *mark = new QObject(&field);
    QObject::connect(line ? line : field.findChild<QLineEdit *>(), &QLineEdit::textChanged, mark, [mark, &field] {
        field.setPalette(QPalette());
        mark->deleteLater();
    });
}

bool isReadable(const QWidget &field)
{
    if (const auto *box = qobject_cast<const QAbstractSpinBox *>(&field))
        return box->hasAcceptableInput();
    const auto *line = qobject_cast<const QLineEdit *>(&field);
    return !line || line->hasAcceptableInput();
}

bool finishTyping(QWidget &window)
{
    if (QWidget *field = window.focusWidget())
        field->clearFocus();
    const auto lines = window.findChildren<QLineEdit *>();
    for (QLineEdit *line : lines) {
        if (!line->isEnabled() || line->hasAcceptableInput())
            continue;
        for (QWidget *page = line; page != &window; page = page->parentWidget()) {
            // A page lies in the stack inside its tab widget, hence two parents up. Climbing on to
            // the window also opens the outer pages of nested tabs.
            auto *pages = qobject_cast<QTabWidget *>(page->parentWidget()->parentWidget());
            if (pages && pages->indexOf(page) >= 0)
                pages->setCurrentWidget(page);
        }
        line->setFocus();
        return false;
    }
    return true;
}
}
