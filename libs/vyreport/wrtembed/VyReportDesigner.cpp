// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportDesigner.h"

#include "ReportLog.h"
#include "ReportProperties.h"
#include "ReportPropertiesButton.h"
#include "ReportScene.h"
#include "ReportSceneView.h"
#include "ReportSection.h"
#include "ReportSectionDetail.h"
#include "SectionEditor.h"
#include "VyReportData.h"
#include "VyReportDesignerItemLine.h"
#include "VyReportPluginInterface.h"
#include "VyReportPluginManager.h"
#include "VyRuler.h"
#include "VyXmlNS.h"
#include "VyZoomHandler.h"

#include <KLocalizedString>
#include <KStandardAction>
#include <KStandardGuiItem>
#include <KToggleAction>

#include <QActionGroup>
#include <QApplication>
#include <QGraphicsSceneContextMenuEvent>
#include <QGridLayout>
#include <QMenu>
#include <QMouseEvent>

#include <algorithm>

namespace
{
// Keeps a report definition editable as widgets and turns it back into XML. Reading fills the
// property set, the array of optional sections indexed by type and the detail section, and writing
// walks the same three. New items come from one template that serves both XML elements and mouse
// clicks; `slotItem` remembers a class name and the next left release uses it up. Clipboard and
// stacking commands work on the active scene, while `changeSet` decides whose properties an editor
// shows. Changes report themselves through `setModified`, so both constructors clear the flag as
// their last step.
QString titleOf(ZpSectionData::Section type)
{
    switch (type) {
    case ZpSectionData::PageHeaderFirst:
        return i18n("Page Header (First)");
    case ZpSectionData::PageHeaderOdd:
        return i18n("Page Header (Odd)");
    case ZpSectionData::PageHeaderEven:
        return i18n("Page Header (Even)");
    case ZpSectionData::PageHeaderLast:
        return i18n("Page Header (Last)");
    case ZpSectionData::PageHeaderAny:
        return i18n("Page Header (Any)");
    case ZpSectionData::ReportHeader:
        return i18n("Report Header");
    case ZpSectionData::ReportFooter:
        return i18n("Report Footer");
    case ZpSectionData::PageFooterFirst:
        return i18n("Page Footer (First)");
    case ZpSectionData::PageFooterOdd:
        return i18n("Page Footer (Odd)");
    case ZpSectionData::PageFooterEven:
        return i18n("Page Footer (Even)");
    case ZpSectionData::PageFooterLast:
        return i18n("Page Footer (Last)");
    case ZpSectionData::PageFooterAny:
        return i18n("Page Footer (Any)");
    default:
        return {};
    }
}
}

VyReportDesigner::VyReportDesigner(QWidget *parent)
    : QWidget(parent)
    , m_properties(new ReportProperties)
    , m_zoomHandler(new VyZoomHandler)
    , m_ruler(new VyRuler(this, Qt::Horizontal, m_zoomHandler.get()))
    , m_propertiesButton(new ReportPropertiesButton(this))
    , m_sectionLayout(new QVBoxLayout)
    , m_detail(new ReportSectionDetail(this))
{
    m_propertiesButton->setFixedSize(m_ruler->height(), m_ruler->height()); // as wide as the sections' rulers
    m_sectionLayout->setSpacing(0);
    // The detail section is in the layout from the start; `insertSection` counts its places
    // relative to it.
    m_sectionLayout->addWidget(m_detail);
    const auto grid = new QGridLayout(this);
    grid->setSpacing(0);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(1, 1);
    // The widget takes its size from the layout alone, so it grows and shrinks with the ruler and
    // the sections, whatever room its parent has.
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->addWidget(m_propertiesButton, 0, 0);
    grid->addWidget(m_ruler, 0, 1);
    grid->addLayout(m_sectionLayout, 1, 0, 1, 2);

    // The unit and the width both come from the property set, so the ruler has to be told again
    // after a change of any property, not just of the page size.
    const auto showPage = [this] {
        m_ruler->setUnit(pageUnit());
        m_ruler->setRulerLength(pageWidthPx());
        emit pagePropertyChanged(*m_properties);
    };
    connect(m_properties.get(), &VyProperty::Set::propertyChanged, this, [this, showPage] {
        setModified(true);
        showPage();
    });
    // Clicking the button may have toggled its check mark. `changeSet` sets the mark before it
    // compares the sets, so the mark is right even if the report's properties were already shown.
    // The script list is fetched again here because the interpreter may have changed since.
    connect(m_propertiesButton, &QCheckBox::released, this, [this] {
        showScripts();
        changeSet(m_properties.get());
    });
    showPage();
    changeSet(m_properties.get());
    m_isModified = false;
}

VyReportDesigner::VyReportDesigner(QWidget *parent, const QDomElement &definition)
    : VyReportDesigner(parent)
{
    // Inserting the sections marks the report as modified, hence the flag is cleared after reading
    // and not before.
    read(definition);
    m_isModified = false;
}

VyReportDesigner::~VyReportDesigner()
{
    // They use what goes with this object.
    for (ReportSection *section : m_sections)
        delete section;
    // As child widgets they would otherwise live until the destructor of QWidget runs, which is
    // after the members with the properties and the zoom handler are gone.
    delete m_detail;
}

// `dirty` is emitted on each call with true, even if the report was modified already; clearing the
// flag is silent.
void VyReportDesigner::setModified(bool modified)
{
    m_isModified = modified;
    if (modified)
        emit dirty();
}

// ---- The definition

QDomElement VyReportDesigner::document() const
{
    QDomDocument document;
    QDomElement root = document.createElement("report:content");
    // Element and attribute names are written as plain strings with their prefix, so the
    // namespaces are declared by hand.
    root.setAttribute("xmlns:report", VyXmlNS::report);
    root.setAttribute("xmlns:fo", VyXmlNS::fo);
    root.setAttribute("xmlns:svg", VyXmlNS::svg);
    root.setAttribute("xmlns:style", VyXmlNS::style);
    document.appendChild(root);
    m_properties->write(document, root);

    QDomElement body = document.createElement("report:body");
    // Relies on the section types being consecutive numbers between these two. The detail section
    // is written behind them all, although it stands in the middle on screen: `readBody` places
    // sections by type, not by their order in the file.
    for (int type = ZpSectionData::PageHeaderFirst; type <= ZpSectionData::PageFooterAny; ++type) {
        // An empty slot is a section that is switched off; leaving out its element is how that is
        // stored.
        if (!m_sections[type])
            continue;
        QDomElement section = document.createElement("report:section");
        section.setAttribute("report:section-type", ZpSectionData::sectionTypeToString(ZpSectionData::Section(type)));
        m_sections[type]->buildXML(document, section);
        body.appendChild(section);
    }
    QDomElement detail = document.createElement("report:detail");
    m_detail->buildXML(document, detail);
    body.appendChild(detail);
    root.appendChild(body);
    return root;
}

void VyReportDesigner::read(const QDomElement &definition)
{
    // A root of another name is logged and then read like the right one.
    if (definition.tagName() != "report:content")
        qCDebug(reportLog) << "root element was not <report:content>";
    for (QDomElement child = definition.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == "report:body")
            readBody(child);
        else
            m_properties->read(child);
    }
}

// The first detail element counts and later ones are passed over. Of several sections with the
// same type the first one stays.
void VyReportDesigner::readBody(const QDomElement &body)
{
    bool hasDetail = false;
    for (QDomElement child = body.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == "report:detail" && !hasDetail) {
            m_detail->initFromXML(child);
            hasDetail = true;
        } else if (child.tagName() == "report:section") {
            const auto type = ZpSectionData::sectionTypeFromString(child.attribute("report:section-type"));
            // The upper bound must be tested before the slot is looked at in the next line, since
            // types behind `PageFooterAny` have no slot in the array.
            const bool isKnown = type != ZpSectionData::None && type < int(m_sections.size());
            if (!isKnown || m_sections[type])
                continue;
            insertSection(type);
            m_sections[type]->initFromXML(child);
        }
    }
}

// This and the next overload differ in what they hand to the constructors. Both pass two lambdas
// to the template below, which runs at most one of them, during the call, so capturing by
// reference is enough.
VyReportItemBase *VyReportDesigner::createItem(const QDomElement &element, QGraphicsScene *scene)
{
    const QString className = element.tagName();
    return createItem(
        className, [&] { return new VyReportDesignerItemLine(element, this, scene); },
        [&](VyReportPluginInterface &plugin) { return plugin.createDesignerInstance(element, this, scene); });
}

VyReportItemBase *VyReportDesigner::createItem(const QString &className, QGraphicsScene *scene, const QPointF &position)
{
    return createItem(
        className, [&] { return new VyReportDesignerItemLine(this, scene, position); },
        [&](VyReportPluginInterface &plugin) { return plugin.createDesignerInstance(this, scene, position); });
}

/// The line is no plug-in's.
template<class CreateLine, class CreateOther>
VyReportItemBase *VyReportDesigner::createItem(const QString &className, CreateLine createLine, CreateOther createOther)
{
    // Stays null if no plug-in knows the class, or if what the plug-in made is not a
    // `VyReportItemBase`. Callers have to check for that.
    VyReportItemBase *item = nullptr;
    if (className == "report:line")
        item = createLine();
    else if (VyReportPluginInterface *const plugin = VyReportPluginManager::instance()->plugin(className))
        item = qobject_cast<VyReportItemBase *>(createOther(*plugin));
    // A new item learns the page unit here, whichever way it was made.
    if (item)
        item->setUnit(pageUnit());
    else
        qCDebug(reportLog) << "unknown kind of item: " << className;
    return item;
}

// ---- Properties

VyProperty::Set *VyReportDesigner::propertySet() const
{
    return m_properties.get();
}

// Shows another set of properties and tells listeners, but stays quiet if that set is shown
// already.
void VyReportDesigner::changeSet(VyProperty::Set *set)
{
    m_propertiesButton->setChecked(set == m_properties.get());
    if (m_itemSet == set)
        return;
    m_itemSet = set;
    // The report's own set needs no watching, as it lives as long as the designer. For others,
    // `m_itemSet` is already null when `destroyed` arrives, provided the dying set is still the
    // one shown; then the report's properties take over. If another set is shown by now, nothing
    // happens. A set shown twice has two connections, and the second finds `m_itemSet` filled
    // again.
    if (set != m_properties.get()) {
        connect(set, &QObject::destroyed, this, [this] {
            if (!m_itemSet)
                changeSet(m_properties.get());
        });
    }
    emit propertySetChanged();
}

QString VyReportDesigner::reportTitle() const
{
    return m_properties->property("Title").value().toString();
}

void VyReportDesigner::setReportTitle(const QString &title)
{
    m_properties->property("Title").setValue(title);
}

void VyReportDesigner::setGridOptions(bool visible, int divisions)
{
    m_properties->property("grid-visible").setValue(visible);
    m_properties->property("grid-divisions").setValue(divisions);
}

VyUnit VyReportDesigner::pageUnit() const
{
    return m_properties->pageUnit();
}

int VyReportDesigner::pageWidthPx() const
{
    return m_properties->pageWidthPx();
}

// ---- Data

void VyReportDesigner::setReportData(VyReportData *data)
{
    // Null leaves the earlier data in place.
    if (!data)
        return;
    m_data = data;
    showScripts();
    setModified(true);
    emit reportDataChanged();
}

// Offers the scripts written for the chosen interpreter, so it has to run again when the data or
// the interpreter changes. Each name serves as both key and caption.
void VyReportDesigner::showScripts()
{
    if (!m_data)
        return;
    const QStringList scripts = m_data->scriptList(m_properties->property("script-interpreter").value().toString());
    m_properties->property("script").setListData(scripts, scripts);
}

QStringList VyReportDesigner::fieldNames() const
{
    // `QStringList(QString())` is a list with one empty string, not an empty list, so there is an
    // entry even without data.
    return QStringList(QString()) + (m_data ? m_data->fieldNames() : QStringList());
}

QStringList VyReportDesigner::fieldKeys() const
{
    return QStringList(QString()) + (m_data ? m_data->fieldKeys() : QStringList());
}

// ---- Sections

ReportSection *VyReportDesigner::section(ZpSectionData::Section type) const
{
    return type < int(m_sections.size()) ? m_sections[type] : nullptr;
}

// Does nothing if the type has no slot here or its section exists already, so the caller need not
// check first.
void VyReportDesigner::insertSection(ZpSectionData::Section type)
{
    if (type == ZpSectionData::None || type >= int(m_sections.size()) || m_sections[type])
        return;
    // The place in the layout is the number of existing sections with a smaller type, plus one for
    // the detail section if the new one belongs behind it. With a page header and a report header
    // present, a report footer gets 2 + 1 = 3, after the headers at 0 and 1 and the detail at 2.
    // This needs the types to be numbered from top to bottom.
    const int sectionsBefore = int(std::count_if(m_sections.begin(), m_sections.begin() + type, [](auto *section) { return section; }));
    const bool isBehindDetail = type > ZpSectionData::ReportHeader;
    const auto section = new ReportSection(this);
    section->setTitle(titleOf(type));
    m_sections[type] = section;
    m_sectionLayout->insertWidget(sectionsBefore + isBehindDetail, section);
    section->show();
    setModified(true);
}

void VyReportDesigner::removeSection(ZpSectionData::Section type)
{
    if (ReportSection *const section = this->section(type)) {
        // The slot is emptied first, because deleting the section can destroy the properties being
        // shown, and whoever listens to `propertySetChanged` must not find a dying section here.
        m_sections[type] = nullptr;
        delete section;
        setModified(true);
    }
}

// From the first page header to the last page footer, then whatever the detail section holds.
// Slots without a section are dropped, so callers get no null from the array.
QList<ReportSection *> VyReportDesigner::allSections() const
{
    QList<ReportSection *> sections(m_sections.begin(), m_sections.end());
    sections.removeAll(nullptr);
    return sections + m_detail->sections();
}

void VyReportDesigner::slotSectionEditor()
{
    // `exec` runs an event loop in which the designer, and the dialog as its child, may be
    // deleted. The pointer is then null and deleting it does nothing. The result is of no
    // interest, since the dialog applies its changes while it is open.
    const QPointer<SectionEditor> editor = new SectionEditor(this, this);
    editor->exec();
    delete editor;
}

// ---- Items

QList<VyReportItemBase *> VyReportDesigner::allItems() const
{
    QList<VyReportItemBase *> items;
    for (const ReportSection *section : allSections())
        items << section->items();
    return items;
}

// `ignore` is for an item that checks a name for itself and would otherwise collide with its own.
bool VyReportDesigner::isEntityNameUnique(const QString &name, const VyReportItemBase *ignore) const
{
    const QList<VyReportItemBase *> items = allItems();
    return std::none_of(items.begin(), items.end(),
                        [&](const VyReportItemBase *item) { return item != ignore && item->entityName() == name; });
}

QString VyReportDesigner::suggestEntityName(const QString &words) const
{
    // Starting at the number of items mostly hits a free name at once: after label0 and field1
    // comes text2. If items were deleted, it may be taken; with just check1 left, counting starts
    // at 1 and ends at check2.
    int number = allItems().size();
    while (!isEntityNameUnique(words + QString::number(number)))
        ++number;
    return words + QString::number(number);
}

QList<QAction *> VyReportDesigner::actions(QActionGroup *group)
{
    // Actions are sorted by the number in their data. The line comes at 9, and from 10 on they
    // stand behind a separator.
    constexpr int lineOrder = 9;
    constexpr int firstForeign = 10;

    QList<QAction *> actions = VyReportPluginManager::instance()->actions();
    const auto line = new KToggleAction(QIcon::fromTheme("draw-line"), i18n("Line"), group);
    line->setObjectName("report:line");
    line->setData(lineOrder);
    actions << line;
    const auto order = [](const QAction *action) { return action->data().toInt(); };
    // Stable, so actions with equal numbers keep the order in which the manager lists them. One
    // without data counts as 0 and moves to the front.
    std::stable_sort(actions.begin(), actions.end(), [&](auto *a, auto *b) { return order(a) < order(b); });

    const auto foreign = std::find_if(actions.begin(), actions.end(), [&](auto *action) { return order(action) >= firstForeign; });
    // No separator at the end of the list if nothing would follow it.
    if (foreign != actions.end()) {
        const auto separator = new QAction(group);
        separator->setSeparator(true);
        actions.insert(foreign, separator);
    }
    for (QAction *action : qAsConst(actions)) {
        // The group becomes the owner of all of them, including those from the plug-ins, and
        // deletes them with itself.
        action->setParent(group);
        group->addAction(action);
    }
    return actions;
}

void VyReportDesigner::slotItem(const QString &className)
{
    m_pendingItem = className;
    const QCursor cross(Qt::CrossCursor);
    setSectionCursor(&cross);
}

// Null gives the sections their usual cursor back.
void VyReportDesigner::setSectionCursor(const QCursor *cursor)
{
    for (ReportSection *section : allSections())
        cursor ? section->setSectionCursor(*cursor) : section->unsetSectionCursor();
}

// Finishes what `slotItem` began. Other buttons, and releases while nothing is to be inserted, are
// accepted without effect.
void VyReportDesigner::sectionMouseReleaseEvent(ReportSceneView *view, QMouseEvent *event)
{
    event->accept();
    const auto scene = qobject_cast<ReportScene *>(view->scene());
    if (event->button() != Qt::LeftButton || !isInserting() || !scene)
        return;
    // Emptied before the item is made, so one choice inserts one item at most, and an unknown
    // class does not leave the designer waiting with a cross as cursor.
    const QString className = std::exchange(m_pendingItem, {});
    setSectionCursor(nullptr);

    // A drag may end outside the view. The point is first brought back to the nearest edge of the
    // viewport and then to the grid.
    const auto pointAt = [&](const QPoint &position) {
        const QRect room = view->viewport()->rect();
        return scene->gridPoint(view->mapToScene(qBound(room.left(), position.x(), room.right()), qBound(room.top(), position.y(), room.bottom())));
    };
    const QPointF from = pointAt(view->pressedPosition());
    VyReportItemBase *const item = createItem(className, view->scene(), from);
    if (!item)
        return;
    if (const auto designerItem = dynamic_cast<VyReportDesignerItemBase *>(item)) {
        // Below the usual drag distance it counts as a click, and the item keeps the size it was
        // made with.
        if ((event->pos() - view->pressedPosition()).manhattanLength() >= QApplication::startDragDistance())
            designerItem->span(from, pointAt(event->pos()));
        // This clears the selection in the scene used before, and the next line the one in this
        // scene, so that the new item ends up as the one selected.
        setActiveScene(scene);
        scene->clearSelection();
        designerItem->select();
    }
    setModified(true);
    emit itemInserted(className);
}

// ---- Editing what is selected

void VyReportDesigner::setActiveScene(QGraphicsScene *scene)
{
    // Selections are kept to one scene at a time: the scene that is left loses its own. It may
    // have been deleted meanwhile, in which case the pointer is null.
    if (m_activeScene == scene)
        return;
    if (m_activeScene)
        m_activeScene->clearSelection();
    m_activeScene = scene;
    emit activeSceneChanged();
}

int VyReportDesigner::selectionCount() const
{
    return m_activeScene ? m_activeScene->selectedItems().size() : 0;
}

void VyReportDesigner::slotEditCopy()
{
    if (selectionCount() == 0)
        return;
    // A fresh document, so nothing of an earlier copy remains. With nothing selected the method
    // has returned before this, and the old content stays.
    m_clipboard = QDomDocument();
    QDomElement items = m_clipboard.createElement("items");
    m_clipboard.appendChild(items);
    for (QGraphicsItem *item : m_activeScene->selectedItems())
        VyReportDesignerItemBase::buildXML(item, m_clipboard, items);
}

void VyReportDesigner::slotEditCut()
{
    if (selectionCount() == 0)
        return;
    // Must come before the deletion, as the XML is built from the living items.
    slotEditCopy();
    qDeleteAll(m_activeScene->selectedItems());
    setModified(true);
}

void VyReportDesigner::slotEditDelete()
{
    if (selectionCount() > 0) {
        qDeleteAll(m_activeScene->selectedItems());
        setModified(true);
    }
    // Unlike cutting, deleting empties the clipboard, even if nothing was selected. A paste
    // afterwards has nothing to insert.
    m_clipboard = QDomDocument();
}

void VyReportDesigner::slotEditPaste()
{
    slotEditPaste(m_activeScene);
}

void VyReportDesigner::slotEditPaste(QGraphicsScene *scene)
{
    const QPointF besideOriginal(10, 10);
    QDomElement element = m_clipboard.documentElement().firstChildElement();
    // Checked before the selection is cleared, so a paste without content changes nothing.
    if (!scene || element.isNull())
        return;
    scene->clearSelection();
    VyReportDesignerItemBase *last = nullptr;
    for (; !element.isNull(); element = element.nextSiblingElement()) {
        VyReportItemBase *const item = createItem(element, scene);
        if (!item)
            continue;
        // The name is made from the tag without its prefix: `report:label` gives "label". The copy
        // is in the scene by now and counts too, so pasting beside a lone label0 starts at 2 and
        // yields label2.
        item->setEntityName(suggestEntityName(element.tagName().section(':', 1)));
        if (const auto designerItem = dynamic_cast<VyReportDesignerItemBase *>(item)) {
            designerItem->move(besideOriginal);
            last = designerItem;
        }
        if (const auto graphicsItem = dynamic_cast<QGraphicsItem *>(item))
            graphicsItem->setSelected(true);
    }
    if (last)
        last->select(); // what is typed next is meant for it, and no longer for the original
    setModified(true);
}

void VyReportDesigner::slotRaiseSelected()
{
    if (const auto scene = qobject_cast<ReportScene *>(m_activeScene.data())) {
        scene->raiseSelected();
        setModified(true);
    }
}

void VyReportDesigner::slotLowerSelected()
{
    if (const auto scene = qobject_cast<ReportScene *>(m_activeScene.data())) {
        scene->lowerSelected();
        setModified(true);
    }
}

void VyReportDesigner::sectionContextMenuEvent(QGraphicsScene *scene, QGraphicsSceneContextMenuEvent *event)
{
    // First of all, because `selectionCount` and the slots behind the menu work on the active
    // scene.
    setActiveScene(scene);
    QMenu menu;
    const auto add = [&menu](QAction *action) {
        // Standard actions bring their usual keys along. In this short-lived menu they would
        // compete with other actions that have the same keys.
        action->setShortcut(QKeySequence());
        menu.addAction(action);
    };
    if (selectionCount() > 0) {
        add(KStandardAction::cut(this, &VyReportDesigner::slotEditCut, &menu));
        add(KStandardAction::copy(this, &VyReportDesigner::slotEditCopy, &menu));
    }
    // The document is null until something is copied or cut, and again after `slotEditDelete`.
    if (!m_clipboard.isNull())
        add(KStandardAction::paste(this, qOverload<>(&VyReportDesigner::slotEditPaste), &menu));
    if (selectionCount() > 0) {
        menu.addSeparator();
        const KGuiItem remove = KStandardGuiItem::del();
        QAction *const action = menu.addAction(remove.icon(), remove.text(), this, &VyReportDesigner::slotEditDelete);
        action->setToolTip(remove.toolTip());
    }
    // With nothing selected and nothing to paste, no menu opens.
    if (!menu.isEmpty())
        menu.exec(event->screenPos());
}
