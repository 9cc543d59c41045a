// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SelectAllOnClick.h"

#include <QComboBox>
#include <QFocusEvent>
#include <QLineEdit>

#include <utility>

namespace
{
/// Waits for the release: the press has put the text cursor somewhere, and may begin to select a part.
class FirstClick : public QObject
{
public:
    explicit FirstClick(QComboBox *box)
        : QObject(box)
        , m_field(box->lineEdit())
    {
        box->installEventFilter(this); // it has the focus for its field
        m_field->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::FocusIn)
            m_isNext = static_cast<QFocusEvent *>(event)->reason() == Qt::MouseFocusReason;
        else if (event->type() == QEvent::MouseButtonRelease && std::exchange(m_isNext, false) && !m_field->hasSelectedText())
            m_field->selectAll();
        return false;
    }

private:
    QLineEdit *const m_field;
    bool m_isNext = false;
};
}

void selectAllOnClick(QComboBox *box)
{
    new FirstClick(box);
}
