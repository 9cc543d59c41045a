// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QWidget>

class QDomDocument;
class QDomElement;
class ReportResizeBar;
class ReportScene;
class ReportSceneView;
class ReportSectionTitle;
class VyReportDesigner;
class VyReportItemBase;
class VyRuler;
class ZpSectionData;

/// A section in the designer: its title, a ruler, the scene with its items, and the bar that resizes it.
class VYREPORT_EXPORT ReportSection : public QWidget
{
    Q_OBJECT
public:
    explicit ReportSection(VyReportDesigner *designer);
    ~ReportSection() override;

    void setTitle(const QString &title);
    void setSectionCursor(const QCursor &cursor);
    void unsetSectionCursor();

    ReportScene *scene() const { return m_scene; }
    QList<VyReportItemBase *> items() const;

    /// Both are about what stands in the `report:section` element, but its type.
    void initFromXML(const QDomElement &element);
    void buildXML(QDomDocument &document, QDomElement &element) const;

private:
    void dragHeight(int delta);
    void showHeight();
    void showPageOptions();
    void showActivity();

    VyReportDesigner *m_designer;
    ZpSectionData *m_data;
    ReportSectionTitle *m_title;
    VyRuler *m_ruler;
    ReportScene *m_scene;
    ReportSceneView *m_view;
    ReportResizeBar *m_resizeBar;
};
