// SPDX-License-Identifier: LGPL-2.0-or-later
// Fields whose text is read as a whole. What can't be read stays as it was typed, and is marked.
#pragma once

#include "mondrelmodels_export.h"

#include <QAbstractItemView>

#include <optional>

namespace Mondrel
{
/// As people write numbers here, or else with the other decimal sign. Signs of percent and of money say nothing new.
MONDRELMODELS_EXPORT std::optional<double> typedNumber(const QString &text, const QLocale &locale = QLocale());

/// Until the text is changed. Says beside the field what could be read there.
MONDRELMODELS_EXPORT void markUnreadable(QWidget &field, const QString &hint);

MONDRELMODELS_EXPORT bool isReadable(const QWidget &field);

/// Reads what was typed last. If something in the window can't be read, it gets the keyboard, and the answer is false.
MONDRELMODELS_EXPORT bool finishTyping(QWidget &window);

/// A view whose cell stays open with what can't be read, until that is mended or given up.
template<class View>
class TypingView : public View
{
public:
    using View::View;

protected:
    void commitData(QWidget *editor) override
    {
        if (isReadable(*editor))
            View::commitData(editor);
    }

    void closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint) override
    {
        if (hint == QAbstractItemDelegate::RevertModelCache || isReadable(*editor))
            View::closeEditor(editor, hint);
        else if (this->hasFocus()) // after the click that brought it there
            QMetaObject::invokeMethod(editor, QOverload<>::of(&QWidget::setFocus), Qt::QueuedConnection);
    }
};
}
