// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TreeViewBase.h"

#include "ItemModelBase.h"
#include "PlainText.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QDomElement>
#include <QHeaderView>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <VyXmlElement.h>

namespace Mondrel
{
// Shows a tree whose columns can be chosen, moved, fitted and stored, and whose cells are walked
// and edited as in a table. setLeftHalf() joins two such views into one; selection, cursor and
// editing then pass to the half that has the column, which relies on both using the same model and
// selection. A column is a number of the model, a place is a position in the header, and the
// header translates between them. m_hasWidths, set by a drag or by loaded widths, stops
// fitColumns() and lets saveContext() store widths.
TreeViewBase::TreeViewBase(QWidget *parent)
    : TypingView(parent)
{
    setUniformRowHeights(true);
    setAlternatingRowColors(true);
    setSelectionMode(ExtendedSelection);
    setHorizontalScrollMode(ScrollPerPixel);
    setReadWrite(false);
    header()->setContextMenuPolicy(Qt::CustomContextMenu);
    header()->setStretchLastSection(true);
    // This also limits how many rows sizeHintForColumn() measures for fitColumns(), so in a longer
    // tree a wide text far from the visible rows may not count.
    header()->setResizeContentsPrecision(1000);
    connect(header(), &QWidget::customContextMenuRequested, this, [this](const QPoint &position) {
        Q_EMIT headerContextMenuRequested(header()->viewport()->mapToGlobal(position));
    });
    connect(header(), &QHeaderView::sectionResized, this, [this] {
        // The signal also comes from setColumnWidth() and from stretching the last section.
        // Without this test the first fitColumns() could set m_hasWidths and block the later ones.
        if (QApplication::mouseButtons() == Qt::NoButton || !header()->isVisible() || !header()->underMouse())
            return;
        m_hasWidths = true;
        Q_EMIT columnsDragged();
    });
    connect(header(), &QHeaderView::sectionMoved, this, [this] {
        if (!m_isArranging) // a dragged column moves when the button is released
            Q_EMIT columnsDragged();
    });
}

// Columns

void TreeViewBase::setDefaultColumns(const QList<int> &columns)
{
    m_defaultColumns = columns;
    showColumns(columns);
}

// Moves the listed columns to the front and hides the rest. With columns 0 to 4 and {3, 1} the
// header order becomes 3, 1, 0, 2, 4, of which the last three are hidden. Numbers the header
// doesn't have take up no place.
void TreeViewBase::showColumns(const QList<int> &columns)
{
    // moveSection() emits sectionMoved, which must not be reported as columnsDragged() here.
    const QScopedValueRollback<bool> arranging(m_isArranging, true);
    for (int column = 0; column < header()->count(); ++column)
        setColumnHidden(column, !columns.contains(column));
    int place = 0;
    for (int column : columns) {
        if (column >= 0 && column < header()->count())
            header()->moveSection(header()->visualIndex(column), place++);
    }
}

QList<int> TreeViewBase::shownColumns() const
{
    QList<int> columns;
    for (int place = 0; place < header()->count(); ++place) {
        const int column = header()->logicalIndex(place);
        if (!isColumnHidden(column))
            columns << column;
    }
    return columns;
}

// Shows again whatever isn't named, even if it was hidden before. {2, 5} hides two columns, {2,
// -1} hides 2 and those after it by model number, and an empty list shows all.
void TreeViewBase::hideColumns(const QList<int> &columns)
{
    const bool toTheLast = columns.count() == 2 && columns.last() == -1;
    for (int column = 0; column < header()->count(); ++column)
        setColumnHidden(column, toTheLast ? column >= columns.first() : columns.contains(column));
}

void TreeViewBase::createItemDelegates(ItemModelBase *model)
{
    // Columns that the model gets later have no delegate from here until this is called again.
    for (int column = 0; column < model->columnCount(); ++column)
        setItemDelegateForColumn(column, model->createDelegate(column, this));
}

void TreeViewBase::setReadWrite(bool readWrite)
{
    setEditTriggers(readWrite ? DoubleClicked | EditKeyPressed | AnyKeyPressed | SelectedClicked : EditTriggers(NoEditTriggers));
}

/// The other half of a double tree makes columns current that are hidden here.
void TreeViewBase::scrollTo(const QModelIndex &index, ScrollHint hint)
{
    // The base class may scroll sideways towards a column that isn't visible here. Its vertical
    // move is kept, so the row still comes into sight.
    const int shown = horizontalScrollBar()->value();
    QTreeView::scrollTo(index, hint);
    if (isColumnHidden(index.column()))
        horizontalScrollBar()->setValue(shown);
}

/// For texts that people are still to type.
int TreeViewBase::roomToCome(int column) const
{
    // The first top-level row stands for the whole column. In an empty model this index is
    // invalid, and the result is 0 except for column 0.
    const QModelIndex first = model()->index(0, column);
    const bool isEmptyText = first.data(Qt::EditRole).type() == QVariant::String && first.data().toString().isEmpty();
    return column == 0 ? 200 : (isEmptyText && first.flags() & Qt::ItemIsEditable ? 120 : 0);
}

void TreeViewBase::fitColumns()
{
    if (m_hasWidths)
        return;
    constexpr int most = 300;
    const auto shown = shownColumns();
    for (int column : shown) {
        // Until the first fit a column may shrink; from then on its present width is the lower
        // limit.
        const int least = qMax(roomToCome(column), m_isFitted ? columnWidth(column) : 0);
        const int content = qMax(sizeHintForColumn(column), header()->sectionSizeHint(column)); // the last column may be wider now
        // Content of 120 gives 128 and content of 500 gives 300. If the content later falls to 60,
        // a column of 128 stays so. The outer qMax lets a least width above 300 win.
        setColumnWidth(column, qMax(least, qMin(content + 8, most)));
    }
    m_isFitted = true;
}

// The order of the elements becomes the order of the columns. The model must be set before, since
// columns beyond the header's count are skipped. If none is known, nothing is changed and the
// result is false.
bool TreeViewBase::loadContext(const QMetaEnum &columns, const VyXmlElement &settings)
{
    QList<int> shown;
    for (VyXmlElement element = settings.firstChildElement("column"); !element.isNull(); element = element.nextSiblingElement("column")) {
        const int column = columns.keyToValue(element.attribute("name").toLatin1().constData());
        if (column < 0 || column >= header()->count())
            continue; // of another version
        shown << column;
        const int width = element.attribute("width").toInt();
        // A missing or unreadable width gives 0. The column then keeps its width, and fitColumns()
        // may still fit it.
        if (width > 0) {
            setColumnWidth(column, width);
            m_hasWidths = true;
        }
    }
    if (shown.isEmpty())
        return false;
    showColumns(shown);
    return true;
}

void TreeViewBase::saveContext(const QMetaEnum &columns, QDomElement &settings) const
{
    const auto shown = shownColumns();
    for (int column : shown) {
        if (!columns.valueToKey(column))
            continue; // one of a changing number, such as the days of a plan
        QDomElement element = settings.ownerDocument().createElement(QStringLiteral("column"));
        element.setAttribute(QStringLiteral("name"), QLatin1String(columns.valueToKey(column)));
        if (m_hasWidths) // else they follow what the columns hold
            element.setAttribute(QStringLiteral("width"), columnWidth(column));
        settings.appendChild(element);
    }
}

// Rows

/// Both halves share what is selected; the right one has no place for column 0, by which the base class knows rows.
void TreeViewBase::selectAll()
{
    m_isRightHalf ? m_otherHalf->selectAll() : QTreeView::selectAll();
}

QModelIndexList TreeViewBase::selectedRows() const
{
    if (m_isRightHalf)
        return m_otherHalf->selectedRows();
    QModelIndexList rows = selectionModel() ? selectionModel()->selectedRows() : QModelIndexList();
    // Row numbers start again at 0 under each parent and can't give the order in the tree, so the
    // positions in the view are compared.
    std::sort(rows.begin(), rows.end(), [this](const QModelIndex &a, const QModelIndex &b) { return visualRect(a).top() < visualRect(b).top(); });
    return rows;
}

// In a double tree the rows come from the left half, but the columns are those of the half that is
// asked.
QString TreeViewBase::selectedText() const
{
    QStringList lines;
    const auto columns = shownColumns();
    const auto rows = selectedRows();
    for (const QModelIndex &row : rows) {
        QStringList cells;
        for (int column : columns)
            cells << row.sibling(row.row(), column).data().toString();
        lines << cells.join(QLatin1Char('\t'));
    }
    return lines.join(QLatin1Char('\n'));
}

bool TreeViewBase::viewportEvent(QEvent *event)
{
    return showPlainToolTip(*this, *event) || QTreeView::viewportEvent(event);
}

void TreeViewBase::contextMenuEvent(QContextMenuEvent *event)
{
    const bool byKey = event->reason() == QContextMenuEvent::Keyboard;
    const QModelIndex index = byKey ? currentIndex() : indexAt(event->pos());
    // Below the last row the index is invalid, and the signal is sent all the same, so receivers
    // must expect that.
    Q_EMIT contextMenuRequested(index, byKey ? viewport()->mapToGlobal(visualRect(index).center()) : event->globalPos());
}

namespace
{
bool isFoldingKey(const QEvent &event)
{
    constexpr int keys[] = {Qt::Key_Asterisk, Qt::Key_Plus, Qt::Key_Minus};
    return event.type() == QEvent::KeyPress && std::count(std::begin(keys), std::end(keys), static_cast<const QKeyEvent &>(event).key());
}
}

/// Some keys open and close branches, wherever there may be some. But a number to enter may begin with its sign.
bool TreeViewBase::folds(const QEvent *event, const QModelIndex &cell) const
{
    // An editable cell aligned to the right is taken for a number: there a minus begins an entry
    // such as -5, while on a name it closes the branch.
    const bool takesNumber = cell.flags() & Qt::ItemIsEditable && cell.data(Qt::TextAlignmentRole).toInt() & Qt::AlignRight;
    return event && isFoldingKey(*event) && (rootIsDecorated() || m_isRightHalf) && !takesNumber;
}

void TreeViewBase::keyPressEvent(QKeyEvent *event)
{
    if (isFoldingKey(*event) && !folds(event, currentIndex()))
        QAbstractItemView::keyPressEvent(event);
    else
        TypingView::keyPressEvent(event);
}

/// Left and Right go from cell to cell. Only in the first one of a branch they open and close it.
QModelIndex TreeViewBase::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers)
{
    const int step = action == MoveRight ? 1 : (action == MoveLeft ? -1 : 0);
    const QModelIndex current = currentIndex();
    if (!step || !current.isValid())
        return QTreeView::moveCursor(action, modifiers);
    QList<int> columns = shownColumns();
    // With 0 and 2 shown on the left and 3 and 5 on the right, the list is 0, 2, 3, 5 in both
    // halves. Right on 2 leads to 3, which is hidden on the left, so the right half gets the
    // focus.
    if (m_otherHalf)
        columns = m_isRightHalf ? m_otherHalf->shownColumns() + columns : columns + m_otherHalf->shownColumns();
    const int place = columns.indexOf(current.column());
    if (place <= 0 && (step < 0 || model()->hasChildren(current.sibling(current.row(), 0))))
        return QTreeView::moveCursor(action, modifiers);
    // Beyond either end value() falls back to the current column, so the cursor stays.
    const int column = columns.value(place + step, current.column());
    if (m_otherHalf && isColumnHidden(column))
        m_otherHalf->setFocus();
    return current.sibling(current.row(), column);
}

/// Rows are selected as a whole; a frame says which of their cells F2 would open.
void TreeViewBase::drawRow(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    QTreeView::drawRow(painter, option, index);
    const QModelIndex current = currentIndex();
    if (!hasFocus() || current.siblingAtColumn(0) != index.siblingAtColumn(0) || isColumnHidden(current.column()))
        return;
    // On a selected row a frame in the Highlight colour would vanish against the background.
    painter->setPen(palette().color(selectionModel()->isSelected(current) ? QPalette::HighlightedText : QPalette::Highlight));
    painter->drawRect(visualRect(current).adjusted(0, 0, -1, -1));
}

/// A cell that is edited is shown whole, in the half that has its column.
bool TreeViewBase::edit(const QModelIndex &index, EditTrigger trigger, QEvent *event)
{
    if (trigger == CurrentChanged || (trigger == AnyKeyPressed && folds(event, index))) // a view also chooses a row when it is shown
        return false;
    // The other half must have the column. If it were hidden in both, they would hand the call to
    // each other without end.
    if (m_otherHalf && isColumnHidden(index.column()) && !m_otherHalf->isColumnHidden(index.column())) {
        m_otherHalf->setFocus();
        return m_otherHalf->edit(index, trigger, event);
    }
    const bool isHandled = QTreeView::edit(index, trigger, event);
    if (isHandled && state() == EditingState)
        scrollTo(index);
    return isHandled;
}

// With Tab one goes from cell to cell of a row, as in a table to fill in.
void TreeViewBase::closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint)
{
    const int step = hint == QAbstractItemDelegate::EditNextItem ? 1 : (hint == QAbstractItemDelegate::EditPreviousItem ? -1 : 0);
    // Asked before the base class closes the editor. The base class gets no hint for a step, as it
    // knows nothing of the other half and would choose a cell itself.
    const bool isDone = isReadable(*editor);
    TypingView::closeEditor(editor, step ? QAbstractItemDelegate::NoHint : hint);
    if (step && isDone)
        editNext(step);
    // Queued, so that the editor takes the focus back after the event that gave it to the other
    // half is over.
    if (!isDone && m_otherHalf && m_otherHalf->hasFocus())
        QMetaObject::invokeMethod(editor, QOverload<>::of(&QWidget::setFocus), Qt::QueuedConnection);
}

void TreeViewBase::editNext(int step)
{
    TreeViewBase *half = this;
    QModelIndex row = currentIndex();
    QModelIndex cell = editableIn(row, header()->visualIndex(row.column()), step);
    while (!cell.isValid() && row.isValid()) {
        // Forward the order is left half, right half, then the left half of the row below;
        // backward it is the reverse. The row therefore changes on leaving the right half forward
        // or the left half backward.
        if (!m_otherHalf || half->m_isRightHalf == (step > 0))
            row = step > 0 ? indexBelow(row) : indexAbove(row);
        if (m_otherHalf)
            half = half->m_otherHalf;
        // -1 and count() lie just outside the header, because editableIn() takes a step before it
        // looks at a cell.
        cell = half->editableIn(row, step > 0 ? -1 : half->header()->count(), step);
    }
    if (!cell.isValid())
        return;
    half->setFocus();
    half->setCurrentIndex(cell);
    half->edit(cell);
}

QModelIndex TreeViewBase::editableIn(const QModelIndex &row, int place, int step) const
{
    for (place += step; row.isValid() && place >= 0 && place < header()->count(); place += step) {
        const int column = header()->logicalIndex(place);
        const QModelIndex cell = row.sibling(row.row(), column);
        if (!isColumnHidden(column) && cell.flags() & Qt::ItemIsEditable)
            return cell;
    }
    return QModelIndex();
}

// Called on the right half, it links both ways. The pointers are plain ones, so neither half may
// be used after the other is gone.
void TreeViewBase::setLeftHalf(TreeViewBase *left)
{
    m_otherHalf = left;
    m_isRightHalf = true;
    left->m_otherHalf = this;
}
}
