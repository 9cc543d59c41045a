// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QColor>
#include <QObject>

#include <memory>
#include <vector>

class QDomElement;
class VyReportItemBase;

namespace VyProperty
{
class Property;
class Set;
}

/// A section of a report definition, with its items.
class VYREPORT_EXPORT ZpSectionData : public QObject
{
    Q_OBJECT
public:
    enum Section {
        None = 0,
        PageHeaderFirst = 1,
        PageHeaderOdd,
        PageHeaderEven,
        PageHeaderLast,
        PageHeaderAny,
        ReportHeader,
        ReportFooter,
        PageFooterFirst,
        PageFooterOdd,
        PageFooterEven,
        PageFooterLast,
        PageFooterAny,
        GroupHeader,
        GroupFooter,
        Detail,
    };
    static Section sectionTypeFromString(const QString &name);
    static QString sectionTypeToString(Section type);

    /// An empty one.
    explicit ZpSectionData(QObject *parent = nullptr);
    ZpSectionData(const QDomElement &element, QObject *report);
    ~ZpSectionData() override;

    bool isValid() const { return m_type != None; }
    Section type() const { return m_type; }
    /// The element and the type, "report:section-detail".
    QString name() const;

    /// Both, without the items, as attributes of an element.
    void readLook(const QDomElement &element);
    void writeLook(QDomElement &element) const;
    /// "height", in points, and "background-color".
    VyProperty::Set *propertySet() const { return m_set.get(); }
    qreal height() const;
    void setHeight(qreal points);
    QColor backgroundColor() const;
    void setBackgroundColor(const QColor &color);

    /// From the lowest to the highest.
    QList<VyReportItemBase *> objects() const;

private:
    void readItems(const QDomElement &element);

    const std::unique_ptr<VyProperty::Set> m_set;
    VyProperty::Property *m_height;
    VyProperty::Property *m_backgroundColor;
    Section m_type = None;
    std::vector<std::unique_ptr<VyReportItemBase>> m_items;
};
