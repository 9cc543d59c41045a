// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DependencyEditor.h"

#include "NetworkView.h"
#include "NodePopup.h"
#include "PrintingDialog.h"
#include "Project.h"
#include "Relation.h"

#include <KLocalizedString>
#include <QAction>
#include <QPainter>
#include <QPrinter>
#include <QVBoxLayout>

namespace Mondrel
{
namespace
{
/// The whole network on one sheet, or on several if its names could not be read there.
class NetworkPrintingDialog : public PrintingDialog
{
public:
    NetworkPrintingDialog(ViewBase *view, NetworkView &network)
        : PrintingDialog(view)
        , m_network(network)
    {
    }

    int lastPage() const override { return sheetsFor(m_network.sceneRect().width(), paper().width()) * sheetsFor(m_network.sceneRect().height(), paper().height()); }

protected:
    void printPage(int page, QPainter &painter) override
    {
        const QRectF network = m_network.sceneRect();
        const int across = sheetsFor(network.width(), paper().width());
        QRectF part(network.topLeft(), paper().size() / scale());
        part.translate((page - 1) % across * part.width(), (page - 1) / across * part.height());
        QFont font = m_network.font();
        font.setPixelSize(QFontInfo(font).pixelSize()); // points would follow the printer's resolution
        painter.setFont(font);
        m_network.scene()->render(&painter, paper(), part);
    }

private:
    double scale() const
    {
        const double pixel = const_cast<NetworkPrintingDialog *>(this)->printer().resolution() / 96.0;
        const QSizeF network = m_network.sceneRect().size();
        return qBound(0.6 * pixel, qMin(paper().width() / network.width(), paper().height() / network.height()), pixel);
    }
    int sheetsFor(double length, double paper) const { return qMax(1, int(std::ceil(length * scale() / paper - 0.001))); }

    NetworkView &m_network;
};
}

DependencyEditor::DependencyEditor(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
    , m_network(new NetworkView(this))
{
    setWidePaper();
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_network);

    m_alwaysPossible << addViewAction(i18n("Add Task"), QStringLiteral("view-task-add"), [this] { Q_EMIT addTask(); });
    m_needOneTask << addViewAction(i18n("Add Sub-Task"), QStringLiteral("view-task-child-add"), [this] { Q_EMIT addSubtask(); });
    m_alwaysPossible << addViewAction(i18n("Add Milestone"), QStringLiteral("milestone"), [this] { Q_EMIT addMilestone(); });
    m_needOneTask << addViewAction(i18n("Add Sub-Milestone"), QStringLiteral("milestone"), [this] { Q_EMIT addSubMilestone(); });
    m_delete = addViewAction(i18n("Delete Task"), QStringLiteral("edit-delete"), [this] { Q_EMIT deleteTaskList(m_network->selectedNodes()); });

    connect(m_network->scene(), &QGraphicsScene::selectionChanged, this, &DependencyEditor::updateActions);
    connect(m_network, &NetworkView::linked, this, &DependencyEditor::addRelation);
    connect(m_network, &NetworkView::nodeActivated, this, &DependencyEditor::editNode);
    connect(m_network, &NetworkView::relationActivated, this, QOverload<Relation *>::of(&DependencyEditor::modifyRelation));
    connect(m_network, &NetworkView::nodeMenuRequested, this, [this](const Node *node, const QPoint &position) {
        Q_EMIT requestPopupMenu(popupMenuForNode(node), position);
    });
    connect(m_network, &NetworkView::relationMenuRequested, this, [this](Relation *, const QPoint &position) {
        Q_EMIT requestPopupMenu(QStringLiteral("relation_popup"), position);
    });
    updateActions();
}

Node *DependencyEditor::currentNode() const
{
    const auto nodes = m_network->selectedNodes();
    return nodes.count() == 1 ? nodes.first() : nullptr;
}

Relation *DependencyEditor::currentRelation() const
{
    return m_network->selectedRelation();
}

void DependencyEditor::updateModels()
{
    m_network->setProject(project());
    updateActions();
}

void DependencyEditor::updateReadWrite(bool readWrite)
{
    ViewBase::updateReadWrite(readWrite);
    m_network->setReadWrite(readWrite);
    updateActions();
}

void DependencyEditor::updateActions()
{
    const bool canWrite = project() && isReadWrite();
    for (QAction *action : qAsConst(m_alwaysPossible))
        action->setEnabled(canWrite);
    for (QAction *action : qAsConst(m_needOneTask))
        action->setEnabled(canWrite && currentNode());
    m_delete->setEnabled(canWrite && !m_network->selectedNodes().isEmpty());
}

VyPrintJob *DependencyEditor::createPrintJob()
{
    return new NetworkPrintingDialog(this, *m_network);
}
}
