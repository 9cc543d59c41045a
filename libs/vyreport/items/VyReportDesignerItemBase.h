// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QString>

class QDomDocument;
class QDomElement;
class QGraphicsItem;
class QPointF;
class VyReportDesigner;
class VyReportItemBase;
class ZpPos;
class ZpSize;
struct ZpLineStyleData;
struct ZpTextStyleData;

/// What every item has in the designer, beside being an item of a report.
class VYREPORT_EXPORT VyReportDesignerItemBase
{
public:
    virtual ~VyReportDesignerItemBase();

    /// Appends the item's element, which the item can be made from again.
    virtual void buildXML(QDomDocument &document, QDomElement &parent) = 0;
    /// A new item, in no scene.
    virtual VyReportDesignerItemBase *clone() = 0;
    virtual void move(const QPointF &offset) = 0;
    /// From one point of its scene to another, as a mouse drew it.
    virtual void span(const QPointF &from, const QPointF &to) = 0;
    /// Shows its handles, and its properties in the designer.
    virtual void select() = 0;

    VyReportDesigner *designer() const { return m_designer; }
    void setDesigner(VyReportDesigner *designer) { m_designer = designer; }

    /// Nothing happens if the graphics item is none of a report.
    static void buildXML(QGraphicsItem *item, QDomDocument &document, QDomElement &parent);

    // They write what `VyReportItemBase` reads.
    static void buildXMLRect(QDomDocument &document, QDomElement &element, const ZpPos *position, const ZpSize *size);
    static void buildXMLTextStyle(QDomDocument &document, QDomElement &element, const ZpTextStyleData &style);
    static void buildXMLLineStyle(QDomDocument &document, QDomElement &element, const ZpLineStyleData &style);
    static void setPointAttribute(QDomElement &element, const QString &name, qreal points);

protected:
    explicit VyReportDesignerItemBase(VyReportDesigner *designer);

    /// Refuses names that another item has, and tells the designer of every change.
    void watchName(VyReportItemBase *item);

    /// What a box shows in the designer in place of its data.
    static QString dataSourceAndObjectTypeName(const QString &dataSource, const QString &objectTypeName);

private:
    VyReportDesigner *m_designer;
};
