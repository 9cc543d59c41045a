// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EnumDelegate.h"

#include "ItemModelBase.h"

#include <QComboBox>
#include <QKeyEvent>
#include <QScopedValueRollback>

namespace Mondrel
{
namespace
{
/// Knows whether somebody goes through the choices with the keyboard or the wheel, and may go on to the next one.
class ChoiceBox : public QComboBox
{
public:
    using QComboBox::QComboBox;

    bool isPassing() const { return m_isPassing; }

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab)
            return event->ignore(); // Ctrl+Tab turns the page around it, and is no letter to search for
        const QScopedValueRollback<bool> passing(m_isPassing, true);
        QComboBox::keyPressEvent(event);
    }

    void wheelEvent(QWheelEvent *event) override
    {
        const QScopedValueRollback<bool> passing(m_isPassing, true);
        QComboBox::wheelEvent(event);
    }

private:
    bool m_isPassing = false;
};

/// Where the cell's value stands; -1 if it is a text that isn't there.
int placeOf(const QVariant &value, const QComboBox &box)
{
    if (value.type() != QVariant::String)
        return value.toInt();
    return value.toString().isEmpty() ? 0 : box.findText(value.toString(), Qt::MatchExactly | Qt::MatchCaseSensitive);
}
}

QWidget *EnumDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const
{
    auto *box = new ChoiceBox(parent);
    box->addItems(index.data(Role::EnumList).toStringList());
    // A choice from the open list is made with one click; the cell needs no other to take it.
    connect(box, QOverload<int>::of(&QComboBox::activated), this, [this, box] {
        if (box->isPassing())
            return;
        auto *self = const_cast<EnumDelegate *>(this);
        Q_EMIT self->commitData(box);
        Q_EMIT self->closeEditor(box);
    });
    return box;
}

void EnumDelegate::setEditorData(QWidget *editor, const QModelIndex &index) const
{
    auto *box = static_cast<QComboBox *>(editor);
    const QVariant value = index.data(Qt::EditRole);
    if (placeOf(value, *box) < 0)
        box->addItem(value.toString()); // of another system, or a former one
    box->setCurrentIndex(placeOf(value, *box));
}

/// Wide enough to read each choice, however narrow the column is.
void EnumDelegate::updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    QStyledItemDelegate::updateEditorGeometry(editor, option, index);
    editor->resize(qMax(editor->width(), editor->sizeHint().width()), editor->height());
}

void EnumDelegate::setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const
{
    const auto *box = static_cast<const QComboBox *>(editor);
    if (box->currentIndex() != placeOf(index.data(Qt::EditRole), *box)) // else somebody has only looked
        model->setData(index, box->currentIndex(), Qt::EditRole);
}
}
