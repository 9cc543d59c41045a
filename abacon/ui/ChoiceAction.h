// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <KSelectAction>
#include <SelectAllOnClick.h>

#include <QComboBox>
#include <QTimer>

#include <functional>

namespace Orvanta::Abacon
{
/**
 * A list from which something is chosen for cells, in a menu or as a field in a tool bar.
 *
 * Its base is silent when somebody chooses in the field what it shows already. Here every choice counts: other cells may be marked now.
 */
template<typename Base>
class ChoiceAction : public Base
{
public:
    template<typename Receiver, typename Slot>
    ChoiceAction(const QString &text, Receiver *receiver, Slot slot)
        : Base(text, receiver)
        , m_choose([=](const QString &choice) { (receiver->*slot)(choice); })
    {
        QObject::connect(this, qOverload<const QString &>(&KSelectAction::textTriggered), this, [this](const QString &choice) {
            m_isTold = true;
            QTimer::singleShot(0, this, [this] { m_isTold = false; });
            m_choose(choice);
        });
    }

protected:
    QWidget *createWidget(QWidget *parent) override
    {
        QWidget *const field = Base::createWidget(parent);
        if (auto *const list = qobject_cast<QComboBox *>(field)) {
            if (list->isEditable())
                selectAllOnClick(list);
            QObject::connect(list, qOverload<int>(&QComboBox::activated), this, [this, list](int index) {
                if (!m_isTold)
                    m_choose(list->itemText(index));
            });
        }
        return field;
    }

private:
    const std::function<void(const QString &)> m_choose;
    bool m_isTold = false; ///< by the base
};
}
