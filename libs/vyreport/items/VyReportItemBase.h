// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ZpLineStyleData.h"
#include "ZpPos.h"
#include "ZpSize.h"
#include "ZpTextStyleData.h"
#include "vyreport_export.h"

#include <QObject>
#include <QVector>

#include <memory>

class OROPage;
class OROPrimitive;
class OROSection;
class QDomElement;
class VyReportData;
class ZpScriptHandler;

namespace VyProperty
{
class Set;
}

/**
 * Something that stands in a section of a report definition.
 *
 * What the user can set of it are properties in its set. It renders itself into
 * primitives: one on the page, and a copy in the section for those who make tables.
 */
class VYREPORT_EXPORT VyReportItemBase : public QObject
{
    Q_OBJECT
public:
    ~VyReportItemBase() override;

    /// The name of its element in a definition.
    virtual QString typeName() const = 0;

    /**
     * Both return how far down, in pixels from the section's top, the item needs its section; 0 if it doesn't care.
     *
     * The offset is the section's place on the page. Page and section may be null; without both,
     * only the height is wanted, and nothing is evaluated that can't change it.
     */
    virtual int render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script);
    /// For items that read records of their own, see `supportsSubQuery`.
    virtual int render(OROPage *page, OROSection *section, const QPointF &offset, VyReportData *data, ZpScriptHandler *script);
    /// The field whose value `render` gets; also an expression behind "=" or a fixed text behind "$".
    virtual QString itemDataSource() const;
    virtual bool supportsSubQuery() const;

    /// What the item is in a definition. A derived class reads and writes what it adds.
    virtual void read(const QDomElement &element);
    virtual void write(QDomElement &element) const;

    virtual void setUnit(const VyUnit &unit);

    VyProperty::Set *propertySet() const { return m_set.get(); }
    ZpPos &position() { return m_position; }
    const ZpPos &position() const { return m_position; }
    ZpSize &size() { return m_size; }
    const ZpSize &size() const { return m_size; }

    QString entityName() const;
    void setEntityName(const QString &name);

    /// Of the line that it is or of its border.
    ZpLineStyleData lineStyle() const;
    void setLineStyle(const ZpLineStyleData &style);

    /// Items with higher values lie above the others.
    qreal zIndex() const { return m_zIndex; }
    void setZIndex(qreal z) { m_zIndex = z; }

    // What is missing has its default; false means that nothing was taken over, or only a part.
    static bool parseReportRect(const QDomElement &element, ZpPos *position, ZpSize *size);
    static bool parseReportTextStyleData(const QDomElement &element, ZpTextStyleData &style);
    static bool parseReportLineStyleData(const QDomElement &element, ZpLineStyleData &style);

    static void addPropertyAsAttribute(QDomElement &element, const VyProperty::Property &property);

protected:
    /// With the name as its only property.
    explicit VyReportItemBase(const QString &setName);

    /// Makes a property that belongs to the set.
    template<class... Arguments> VyProperty::Property *addProperty(Arguments &&...arguments);
    /**
     * The same for one that stands in definitions as an attribute, "report:" and its name in lower case.
     *
     * Its value may be a text, a whole or decimal number, yes or no, a colour, or a choice from a list. When it was read, it is a
     * text, which `QVariant` converts: "1" and "0" for yes and no. `missing` is that text for definitions without the attribute.
     */
    template<class... Arguments> VyProperty::Property *addStored(const QString &missing, Arguments &&...arguments);
    void addGeometry(ZpPos &position) { take(position.property()); }
    /// Place and size; a line has two ends instead.
    void addPlace();
    /// Weight, colour and style of a line.
    void addLine(Qt::PenStyle style);

    /// The page may be null.
    static void addToPage(OROPage *page, std::unique_ptr<OROPrimitive> primitive);
    /// Adds a copy that stands where the item does. The section may be null.
    void addToSection(OROSection *section, const OROPrimitive &primitive) const;

private:
    void take(VyProperty::Property *property);

    struct StoredProperty {
        VyProperty::Property *property;
        QString missing;
    };
    QVector<StoredProperty> m_stored;
    // Before the geometry, whose properties leave the set when they go.
    const std::unique_ptr<VyProperty::Set> m_set;
    VyProperty::Property *m_name;
    ZpPos m_position;
    ZpSize m_size;
    qreal m_zIndex = 0;
    bool m_hasPlace = false;
    bool m_hasLine = false;
};

template<class... Arguments> VyProperty::Property *VyReportItemBase::addProperty(Arguments &&...arguments)
{
    const auto property = new VyProperty::Property(std::forward<Arguments>(arguments)...);
    take(property);
    return property;
}

template<class... Arguments> VyProperty::Property *VyReportItemBase::addStored(const QString &missing, Arguments &&...arguments)
{
    VyProperty::Property *const property = addProperty(std::forward<Arguments>(arguments)...);
    m_stored.append({property, missing});
    return property;
}
