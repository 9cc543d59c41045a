// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DependencyEditor.h"

#include "NetworkView.h"
#include "NodePopup.h"
#include "PrintingDialog.h"
#include "Project.h"
#include "Relation.h"

#include <KLocalizedString>
#include <PaperColors.h>
#include <QAction>
#include <QPainter>
#include <QPrinter>
#include <QVBoxLayout>
#include <set>

namespace Mondrel
{
namespace
{
/**
 * The whole network on one sheet, or on several if its names could not be read there.
 *
 * Long chains run from corner to corner: sheets beside them, with nothing on them, are left out.
 */
class NetworkPrintingDialog : public PrintingDialog
{
public:
    NetworkPrintingDialog(ViewBase *view, NetworkView &network)
        : PrintingDialog(view)
        , m_network(network)
    {
    }

    // Lays the sheets out anew at each call, so that the count fits the paper and resolution of
    // the moment. printPage() reads the same list, with pages counted from 1.
    int lastPage() const override
    {
        m_sheets = sheets();
        return m_sheets.count();
    }

protected:
    void printPage(int page, QPainter &painter) override
    {
        QFont font = m_network.font();
        font.setPixelSize(QFontInfo(font).pixelSize()); // points would follow the printer's resolution
        painter.setFont(font);
        // The items paint with the palette of their scene, so it is exchanged for the time of
        // rendering and must be put back, or the window would go on in paper colours.
        m_network.scene()->setPalette(paperColors());
        m_network.scene()->render(&painter, paper(), m_sheets.at(page - 1));
        m_network.scene()->setPalette(QPalette()); // that of the window
    }

private:
    // Printer dots per unit of the scene, between 60 % and 100 % of the size on a screen of 96
    // dpi. At 600 dpi that is 3.75 to 6.25: on paper 4500 dots wide, a network of 900 units fits
    // at 5, but one of 3000 would need 1.5, gets 3.75 and is spread over sheets of 1200 units
    // each.
    double scale() const
    {
        const double pixel = const_cast<NetworkPrintingDialog *>(this)->printer().resolution() / 96.0;
        const QSizeF network = m_network.sceneRect().size();
        return qBound(0.6 * pixel, qMin(paper().width() / network.width(), paper().height() / network.height()), pixel);
    }

    /// The part of the network on each sheet, row by row.
    QVector<QRectF> sheets() const
    {
        const QSizeF size = paper().size() / scale();
        const QRectF network = m_network.sceneRect();
        // A set, because many areas fall on the same sheet; its order by row, then column, is the
        // order of the pages.
        std::set<std::pair<int, int>> places; // row and column
        const auto areas = m_network.drawnAreas();
        for (const QRectF &area : areas) {
            // Counted from the corner of the network, so that the divisions below don't meet
            // negative numbers, which int() would round towards zero.
            const QRectF place = area.translated(-network.topLeft());
            // An area across a border counts for both sheets: with sheets 1000 high, one from 950
            // to 1020 gives rows 0 and 1. One that ends at exactly 1000 stays in row 0.
            for (int row = int(place.top() / size.height()); row * size.height() < place.bottom(); ++row) {
                for (int column = int(place.left() / size.width()); column * size.width() < place.right(); ++column)
                    places.emplace(row, column);
            }
        }
        // With nothing drawn there is still one sheet, though an empty one.
        if (places.empty())
            places.emplace(0, 0);
        QVector<QRectF> sheets;
        for (const auto &[row, column] : places)
            sheets << QRectF(network.topLeft() + QPointF(column * size.width(), row * size.height()), size);
        return sheets;
    }

    mutable QVector<QRectF> m_sheets; ///< As they were when somebody asked for the last page, which each print does first.
    NetworkView &m_network;
};
}

// The view draws the network and handles the mouse; the editor only passes its signals on as its
// own, for others to change the project. The actions are sorted by what they need, which is how
// updateActions() knows when to enable them.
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
    m_delete = addViewAction(i18n("Delete Task"), QStringLiteral("edit-delete"), [this] { Q_EMIT deleteTaskList(selectedNodes()); });

    connect(m_network->scene(), &QGraphicsScene::selectionChanged, this, &DependencyEditor::updateActions);
    connect(m_network, &NetworkView::linked, this, &DependencyEditor::addRelation);
    connect(m_network, &NetworkView::nodeActivated, this, &DependencyEditor::editNode);
    connect(m_network, &NetworkView::relationActivated, this, QOverload<Relation *>::of(&DependencyEditor::modifyRelation));
    connect(m_network, &NetworkView::nodeMenuRequested, this, [this](const Node *node, const QPoint &position) {
        Q_EMIT requestPopupMenu(popupMenuForNode(node), position);
    });
    // The relation isn't passed on with the menu: the view has selected it before, and
    // currentRelation() finds it as long as nothing else is selected too.
    connect(m_network, &NetworkView::relationMenuRequested, this, [this](Relation *, const QPoint &position) {
        Q_EMIT requestPopupMenu(QStringLiteral("relation_popup"), position);
    });
    updateActions();
}

QList<Node *> DependencyEditor::selectedNodes() const
{
    return m_network->selectedNodes();
}

Relation *DependencyEditor::currentRelation() const
{
    return m_network->selectedRelation();
}

// May be called again for the same project, as the view then keeps its scene.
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

// Runs after each change of selection, project or write mode. Deleting works with several nodes,
// so it asks for a selection that isn't empty instead of a current node.
void DependencyEditor::updateActions()
{
    const bool canWrite = project() && isReadWrite();
    for (QAction *action : qAsConst(m_alwaysPossible))
        action->setEnabled(canWrite);
    for (QAction *action : qAsConst(m_needOneTask))
        action->setEnabled(canWrite && currentNode());
    m_delete->setEnabled(canWrite && !selectedNodes().isEmpty());
}

VyPrintJob *DependencyEditor::createPrintJob()
{
    return new NetworkPrintingDialog(this, *m_network);
}
}
