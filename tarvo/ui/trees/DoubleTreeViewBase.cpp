// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DoubleTreeViewBase.h"

#include "ItemModelBase.h"

#include <KLocalizedString>
#include <QAction>
#include <QDomElement>
#include <QHeaderView>
#include <QScrollBar>
#include <VyXmlElement.h>

namespace Mondrel
{
DoubleTreeViewBase::DoubleTreeViewBase(QWidget *parent)
    : QSplitter(parent)
    , m_master(new TreeViewBase(this))
    , m_slave(new TreeViewBase(this))
    , m_splitAction(new QAction(QIcon::fromTheme(QStringLiteral("view-split-left-right")), i18n("Split View"), this))
{
    setChildrenCollapsible(false);
    setStretchFactor(1, 1);
    m_master->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_slave->setRootIsDecorated(false);
    m_slave->setIndentation(0);
    // With a bar below both, both show the same number of rows.
    for (TreeViewBase *view : {m_master, m_slave}) {
        view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
        view->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
        view->setFrameShape(QFrame::NoFrame);
    }
    join(m_master, m_slave);
    join(m_slave, m_master);
    m_slave->setLeftHalf(m_master);
    connect(m_master->header(), &QHeaderView::sectionResized, this, &DoubleTreeViewBase::fitMaster);

    m_splitAction->setCheckable(true);
    connect(m_splitAction, &QAction::toggled, this, &DoubleTreeViewBase::setViewSplitMode);
    setViewSplitMode(false);
}

void DoubleTreeViewBase::join(TreeViewBase *view, TreeViewBase *other)
{
    connect(view, &QTreeView::expanded, other, &QTreeView::expand);
    connect(view, &QTreeView::collapsed, other, &QTreeView::collapse);
    connect(view->verticalScrollBar(), &QScrollBar::valueChanged, other->verticalScrollBar(), &QScrollBar::setValue);
    connect(view, &TreeViewBase::contextMenuRequested, this, &DoubleTreeViewBase::contextMenuRequested);
    connect(view, &TreeViewBase::headerContextMenuRequested, this, &DoubleTreeViewBase::headerContextMenuRequested);
    connect(view, &TreeViewBase::columnsDragged, this, &DoubleTreeViewBase::columnsDragged);
}

void DoubleTreeViewBase::setModel(QAbstractItemModel *model)
{
    m_master->setModel(model);
    m_slave->setModel(model);
    QItemSelectionModel *const own = m_slave->selectionModel();
    m_slave->setSelectionModel(m_master->selectionModel());
    delete own;
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { Q_EMIT selectionChanged(selectionModel()->selectedIndexes()); });
}

void DoubleTreeViewBase::setSelectionMode(QAbstractItemView::SelectionMode mode)
{
    m_master->setSelectionMode(mode);
    m_slave->setSelectionMode(mode);
}

void DoubleTreeViewBase::setStretchLastSection(bool stretch)
{
    m_slave->header()->setStretchLastSection(stretch);
}

void DoubleTreeViewBase::createItemDelegates(ItemModelBase *model)
{
    m_master->createItemDelegates(model);
    m_slave->createItemDelegates(model);
}

void DoubleTreeViewBase::hideColumns(const QList<int> &master, const QList<int> &slave)
{
    m_master->hideColumns(master);
    m_slave->hideColumns(slave);
    fitMaster();
}

void DoubleTreeViewBase::setReadWrite(bool readWrite)
{
    m_master->setReadWrite(readWrite);
    m_slave->setReadWrite(readWrite);
}

// Side by side

void DoubleTreeViewBase::setViewSplitMode(bool split)
{
    m_split = split;
    m_splitAction->setChecked(split);
    setHandleWidth(split ? -1 : 0);
    m_master->header()->setStretchLastSection(split);
    fitMaster();
}

void DoubleTreeViewBase::fitMaster()
{
    if (m_split) {
        m_master->setMinimumWidth(0);
        m_master->setMaximumWidth(QWIDGETSIZE_MAX);
        return;
    }
    const int most = width() > 0 ? width() * 2 / 3 : QWIDGETSIZE_MAX;
    const int columns = qBound(40, m_master->header()->length(), qMax(40, most));
    m_master->setFixedWidth(columns);
    setSizes({columns, qMax(0, width() - columns)});
}

void DoubleTreeViewBase::resizeEvent(QResizeEvent *event)
{
    fitMaster();
    QSplitter::resizeEvent(event);
}

// Settings

bool DoubleTreeViewBase::loadContext(const QMetaEnum &columns, const VyXmlElement &settings)
{
    const VyXmlElement master = settings.firstChildElement("master");
    const VyXmlElement slave = settings.firstChildElement("slave");
    setViewSplitMode(settings.attribute("split") == QLatin1String("1"));
    const bool loaded = m_master->loadContext(columns, master) && m_slave->loadContext(columns, slave);
    fitMaster();
    const QStringList sizes = settings.attribute("sizes").split(QLatin1Char(','));
    if (m_split && sizes.count() == 2)
        setSizes({sizes.at(0).toInt(), sizes.at(1).toInt()});
    return loaded;
}

void DoubleTreeViewBase::saveContext(const QMetaEnum &columns, QDomElement &settings) const
{
    const auto save = [&](const QString &name, const TreeViewBase *view) {
        QDomElement element = settings.ownerDocument().createElement(name);
        settings.appendChild(element);
        view->saveContext(columns, element);
    };
    settings.setAttribute(QStringLiteral("split"), int(m_split));
    if (m_split)
        settings.setAttribute(QStringLiteral("sizes"), QStringLiteral("%1,%2").arg(sizes().at(0)).arg(sizes().at(1)));
    save(QStringLiteral("master"), m_master);
    save(QStringLiteral("slave"), m_slave);
}

QString DoubleTreeViewBase::selectedText() const
{
    const QStringList left = m_master->selectedText().split(QLatin1Char('\n'));
    const QStringList right = m_slave->selectedText().split(QLatin1Char('\n'));
    QStringList lines;
    for (int i = 0; i < left.count(); ++i)
        lines << left.at(i) + QLatin1Char('\t') + right.value(i);
    return lines.join(QLatin1Char('\n'));
}
}
