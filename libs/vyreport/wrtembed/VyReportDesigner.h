// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Set.h"
#include "VyUnit.h"
#include "ZpSectionData.h"
#include "vyreport_export.h"

#include <QDomDocument>
#include <QGraphicsScene>
#include <QPointer>
#include <QWidget>

#include <array>
#include <memory>

class QAction;
class QActionGroup;
class QGraphicsSceneContextMenuEvent;
class QMouseEvent;
class QVBoxLayout;
class ReportProperties;
class ReportPropertiesButton;
class ReportSceneView;
class ReportSection;
class ReportSectionDetail;
class VyReportData;
class VyRuler;
class VyZoomHandler;

/// Edits a report definition: its sections stand one below the other, and the mouse puts items into them.
class VYREPORT_EXPORT VyReportDesigner : public QWidget
{
    Q_OBJECT
public:
    explicit VyReportDesigner(QWidget *parent);
    /// With the definition in a `report:content` element.
    VyReportDesigner(QWidget *parent, const QDomElement &definition);
    ~VyReportDesigner() override;

    /// The definition as it is now, with a document of its own.
    QDomElement document() const;
    bool isModified() const { return m_isModified; }
    void setModified(bool modified);

    QString reportTitle() const;
    void setReportTitle(const QString &title);
    void setGridOptions(bool visible, int divisions);
    VyUnit pageUnit() const;
    /// Between the margins.
    int pageWidthPx() const;
    VyZoomHandler *zoomHandler() const { return m_zoomHandler.get(); }

    /// Says what fields and scripts there are; remains the caller's, who keeps it as long as the designer.
    void setReportData(VyReportData *data);
    VyReportData *reportData() const { return m_data; }
    /// Both begin with an empty entry, for no field.
    QStringList fieldNames() const;
    QStringList fieldKeys() const;

    /// The report's own properties.
    VyProperty::Set *propertySet() const;
    /// What an editor should show: the properties of the report, of a section or of an item.
    VyProperty::Set *itemPropertySet() const { return m_itemSet; }
    void changeSet(VyProperty::Set *set);

    /// Only the sections of pages and of the report itself; null if there is none.
    ReportSection *section(ZpSectionData::Section type) const;
    void insertSection(ZpSectionData::Section type);
    void removeSection(ZpSectionData::Section type);
    ReportSectionDetail *detailSection() const { return m_detail; }

    QGraphicsScene *activeScene() const { return m_activeScene; }
    void setActiveScene(QGraphicsScene *scene);
    int selectionCount() const;

    bool isEntityNameUnique(const QString &name, const VyReportItemBase *ignore = nullptr) const;
    /// The first free one that consists of these words and a number.
    QString suggestEntityName(const QString &words) const;
    /// Both put it into the scene; null for an unknown kind.
    VyReportItemBase *createItem(const QDomElement &element, QGraphicsScene *scene);
    VyReportItemBase *createItem(const QString &className, QGraphicsScene *scene, const QPointF &position);

    /// For inserting items; whoever shows them connects them to `slotItem` with their object names.
    static QList<QAction *> actions(QActionGroup *group);

    // For scenes and views.
    bool isInserting() const { return !m_pendingItem.isEmpty(); }
    void sectionMouseReleaseEvent(ReportSceneView *view, QMouseEvent *event);
    void sectionContextMenuEvent(QGraphicsScene *scene, QGraphicsSceneContextMenuEvent *event);

public Q_SLOTS:
    void slotEditDelete();
    void slotEditCut();
    void slotEditCopy();
    void slotEditPaste();
    void slotEditPaste(QGraphicsScene *scene);
    void slotRaiseSelected();
    void slotLowerSelected();
    /// The mouse inserts an item of this class next: a click puts it there, and dragging gives it its size.
    void slotItem(const QString &className);
    void slotSectionEditor();

Q_SIGNALS:
    void pagePropertyChanged(VyProperty::Set &);
    void propertySetChanged();
    void activeSceneChanged();
    void dirty();
    void reportDataChanged();
    void itemInserted(const QString &className);

private:
    void read(const QDomElement &definition);
    void readBody(const QDomElement &body);
    void showScripts();
    void setSectionCursor(const QCursor *cursor);
    template<class CreateLine, class CreateOther>
    VyReportItemBase *createItem(const QString &className, CreateLine createLine, CreateOther createOther);
    QList<ReportSection *> allSections() const;
    QList<VyReportItemBase *> allItems() const;

    const std::unique_ptr<ReportProperties> m_properties;
    const std::unique_ptr<VyZoomHandler> m_zoomHandler;
    VyReportData *m_data = nullptr;
    bool m_isModified = false;

    VyRuler *m_ruler;
    ReportPropertiesButton *m_propertiesButton;
    QVBoxLayout *m_sectionLayout;
    std::array<ReportSection *, ZpSectionData::PageFooterAny + 1> m_sections{}; // by type
    ReportSectionDetail *m_detail;

    QPointer<QGraphicsScene> m_activeScene;
    QPointer<VyProperty::Set> m_itemSet;
    QString m_pendingItem; // what the mouse inserts next
    QDomDocument m_clipboard; // the elements of the items
};
