// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FunctionCompletion.h"

#include "CellEditor.h"

#include <FunctionDescription.h>
#include <FunctionRepository.h>

#include <QCoreApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QListWidget>
#include <QScreen>
#include <QScrollBar>
#include <QToolTip>

using namespace Orvanta::Abacon;

FunctionCompletion::FunctionCompletion(CellEditor *editor)
    : QObject(editor)
    , m_editor(editor)
    , m_list(new QListWidget(editor))
    , m_hint(new QLabel(editor, Qt::ToolTip))
{
    m_list->setWindowFlags(Qt::Popup);
    m_list->setFrameStyle(QFrame::Box | QFrame::Plain);
    m_list->setLineWidth(1);
    m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_list->installEventFilter(this);
    connect(m_list, &QListWidget::currentRowChanged, this, &FunctionCompletion::itemSelected);
    connect(m_list, &QListWidget::itemActivated, this, &FunctionCompletion::doneCompletion);
    connect(m_list, &QListWidget::itemClicked, this, &FunctionCompletion::doneCompletion);

    m_hint->setFrameStyle(QFrame::Box | QFrame::Plain);
    m_hint->setPalette(QToolTip::palette());
    m_hint->setTextFormat(Qt::PlainText);
    m_hint->setWordWrap(true);
}

void FunctionCompletion::showCompletion(const QStringList &choices)
{
    if (choices.isEmpty())
        return;
    m_list->clear();
    m_list->addItems(choices);
    m_list->setCurrentItem(nullptr);
    const int frame = 2 * m_list->frameWidth();
    const int rows = std::min(choices.size(), 8);
    m_list->resize(m_list->sizeHintForColumn(0) + m_list->verticalScrollBar()->sizeHint().width() + frame, rows * m_list->sizeHintForRow(0) + frame);

    // Under the text cursor, or above the field where the screen ends.
    const QRect screen = m_editor->screen()->availableGeometry();
    QPoint corner = m_editor->viewport()->mapToGlobal(m_editor->cursorRect().bottomLeft());
    if (corner.y() + m_list->height() > screen.bottom())
        corner.setY(m_editor->mapToGlobal(QPoint(0, 0)).y() - m_list->height());
    corner.setX(std::min(corner.x(), screen.right() - m_list->width() + 1));
    m_list->move(corner);
    m_list->show();
    m_list->setFocus(Qt::OtherFocusReason);
}

void FunctionCompletion::close()
{
    m_list->close();
    m_editor->setFocus(Qt::OtherFocusReason);
}

void FunctionCompletion::doneCompletion()
{
    const QListWidgetItem *const item = m_list->currentItem();
    const QString name = item ? item->text() : QString();
    close();
    emit selectedCompletion(name);
}

void FunctionCompletion::itemSelected()
{
    const QListWidgetItem *const item = m_list->currentItem();
    const FunctionDescription *const description = item ? FunctionRepository::self()->functionInfo(item->text()) : nullptr;
    const QString help = description ? description->helpText().value(0) : QString();
    m_hint->setVisible(!help.isEmpty());
    if (help.isEmpty())
        return;
    m_hint->setText(help);
    m_hint->adjustSize();
    m_hint->move(m_editor->mapToGlobal(QPoint(m_editor->width(), -m_hint->height() - 1)));
    m_hint->raise();
}

bool FunctionCompletion::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::Hide)
        m_hint->hide();
    if (event->type() == QEvent::FocusIn)
        return true; // the list would make its first item the current one, and Return choose what nobody has pointed at
    if (event->type() != QEvent::KeyPress)
        return QObject::eventFilter(object, event);
    switch (static_cast<QKeyEvent *>(event)->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        doneCompletion();
        return true;
    case Qt::Key_Home:
    case Qt::Key_End:
    case Qt::Key_Left:
    case Qt::Key_Up:
    case Qt::Key_Right:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        return false;
    default: // goes on in the formula
        close();
        QCoreApplication::sendEvent(m_editor, event);
        return true;
    }
}
