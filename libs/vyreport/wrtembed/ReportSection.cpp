// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportSection.h"

#include "ReportResizeBar.h"
#include "ReportScene.h"
#include "ReportSceneView.h"
#include "ReportSectionTitle.h"
#include "ScreenConverter.h"
#include "Set.h"
#include "VyReportDesigner.h"
#include "VyReportDesignerItemBase.h"
#include "VyReportItemBase.h"
#include "VyRuler.h"
#include "VyZoomHandler.h"
#include "ZpSectionData.h"

#include <KLocalizedString>

#include <QDomElement>
#include <QGraphicsItem>
#include <QGridLayout>

// Ties the data of a section to the widgets that show it. The height lives in m_data, in points;
// dragging the bar writes it there, and the handler of propertyChanged passes it on to scene,
// ruler and view through showHeight(). Changed page options take the same last step by way of
// showPageOptions(). A click into the scene makes the section the active one and brings its
// properties up in the designer.
ReportSection::ReportSection(VyReportDesigner *designer)
    : QWidget(designer)
    , m_designer(designer)
    , m_data(new ZpSectionData(this))
    , m_title(new ReportSectionTitle(this))
    , m_ruler(new VyRuler(this, Qt::Vertical, designer->zoomHandler()))
    , m_scene(new ReportScene(designer->pageWidthPx(), 0, designer))
    , m_view(new ReportSceneView(designer, m_scene, this))
    , m_resizeBar(new ReportResizeBar(this))
{
    constexpr qreal inch = 72;
    // Set before propertyChanged is connected, so this default does not run the handler that marks
    // the report as modified.
    m_data->setHeight(inch);
    m_title->setText(i18n("Detail"));
    // The scene was created as a child of the designer; now it is deleted together with the
    // section.
    m_scene->setParent(this);

    const auto grid = new QGridLayout(this);
    grid->setSpacing(0);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(1, 1);
    // Keeps the widget at its size hint, so that it grows and shrinks with the view.
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->addWidget(m_title, 0, 0, 1, 2);
    grid->addWidget(m_ruler, 1, 0);
    grid->addWidget(m_view, 1, 1);
    grid->addWidget(m_resizeBar, 2, 0, 1, 2);

    // Whichever property has changed, colour and height are both applied again.
    connect(m_data->propertySet(), &VyProperty::Set::propertyChanged, this, [this] {
        m_scene->setBackgroundBrush(m_data->backgroundColor());
        showHeight();
        m_designer->setModified(true);
    });
    connect(m_resizeBar, &ReportResizeBar::barDragged, this, &ReportSection::dragHeight);
    connect(designer, &VyReportDesigner::pagePropertyChanged, this, &ReportSection::showPageOptions);
    connect(designer, &VyReportDesigner::activeSceneChanged, this, &ReportSection::showActivity);
    connect(m_scene, &ReportScene::clicked, this, [this] {
        m_designer->setActiveScene(m_scene);
        m_designer->changeSet(m_data->propertySet());
    });
    // Until here the scene has height 0 and the ruler no page unit.
    showPageOptions();
}

ReportSection::~ReportSection() = default;

void ReportSection::setTitle(const QString &title)
{
    m_title->setText(title);
}

void ReportSection::setSectionCursor(const QCursor &cursor)
{
    m_view->viewport()->setCursor(cursor);
}

void ReportSection::unsetSectionCursor()
{
    m_view->viewport()->unsetCursor();
}

QList<VyReportItemBase *> ReportSection::items() const
{
    QList<VyReportItemBase *> items;
    // The scene may also hold graphics items that are no report items; the cast leaves them out.
    for (QGraphicsItem *item : m_scene->items()) {
        if (const auto reportItem = dynamic_cast<VyReportItemBase *>(item))
            items << reportItem;
    }
    return items;
}

void ReportSection::initFromXML(const QDomElement &element)
{
    m_data->readLook(element);
    // In document order, which is from the lowest item to the highest if buildXML() wrote the
    // element.
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        m_designer->createItem(child, m_scene);
}

void ReportSection::buildXML(QDomDocument &document, QDomElement &element) const
{
    m_data->writeLook(element);
    for (QGraphicsItem *item : m_scene->items(Qt::AscendingOrder)) // what lies below others is written before them
        VyReportDesignerItemBase::buildXML(item, document, element);
}

void ReportSection::dragHeight(int delta)
{
    // On a page of labels the height cannot be dragged.
    const bool isFixed = m_designer->propertySet()->property("page-size").value().toString() == "Labels";
    if (delta == 0 || isFixed)
        return;
    // The limit is needed before and after snapping: from height 30, a delta of -40 gives 1, a
    // grid of 10 pixels rounds that to 0, and the second limit makes it 1 again.
    const qreal height = m_scene->gridPoint(QPointF(0, qMax(1.0, m_scene->height() + delta))).y();
    m_data->setHeight(screenConverter().viewToDocumentY(qMax(1.0, height)));
}

void ReportSection::showHeight()
{
    const qreal height = screenConverter().documentToViewY(m_data->height());
    // Must come before the view is resized, as its sizeHint() reads the size of the scene.
    m_scene->setSceneRect(0, 0, m_designer->pageWidthPx(), height);
    m_ruler->setRulerLength(height);
    m_view->resizeContents(m_view->sizeHint());
    m_view->viewport()->update(); // the grid may be another
}

void ReportSection::showPageOptions()
{
    const VyUnit unit = m_designer->pageUnit();
    // Just the unit of display changes; the stored height remains in points.
    m_data->propertySet()->property("height").setOption("unit", unit.symbol());
    for (VyReportItemBase *item : items())
        item->setUnit(unit);
    m_ruler->setUnit(unit);
    m_title->setMinimumWidth(m_ruler->width() + m_designer->pageWidthPx());
    showHeight();
}

void ReportSection::showActivity()
{
    // Every section gets the signal and compares for itself, so the one that was active before
    // turns itself off.
    m_title->setActive(m_designer->activeScene() == m_scene);
}
