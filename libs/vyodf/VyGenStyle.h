// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QByteArray>
#include <QSharedDataPointer>
#include <QString>

template<class Key, class T> class QMap;
class VyGenStyleData;

/**
 * A style on its way into a document.
 *
 * Two styles are equal when the document could not tell them apart; see
 * VyGenStyles, which gives them names and writes each once.
 */
class VYODF_EXPORT VyGenStyle
{
public:
    /// Odd types are common styles, even ones automatic, up to 26.
    enum Type {
        PageLayoutStyle = 0,
        TextStyle = 1,
        TextAutoStyle = 2,
        ParagraphStyle = 3,
        ParagraphAutoStyle = 4,
        SectionStyle = 5,
        SectionAutoStyle = 6,
        TableStyle = 9,
        TableAutoStyle = 10,
        TableColumnStyle = 11,
        TableColumnAutoStyle = 12,
        TableRowStyle = 13,
        TableRowAutoStyle = 14,
        TableCellStyle = 15,
        TableCellAutoStyle = 16,
        GraphicStyle = 17,
        GraphicAutoStyle = 18,
        PresentationStyle = 19,
        PresentationAutoStyle = 20,
        DrawingPageStyle = 21,
        DrawingPageAutoStyle = 22,
        ChartStyle = 23,
        ChartAutoStyle = 24,
        ListStyle = 25,
        ListAutoStyle = 26,
        NumberStyle = 27,
        DateStyle = 28,
        TimeStyle = 29,
        FractionStyle = 30,
        PercentageStyle = 31,
        ScientificStyle = 32,
        CurrencyStyle = 33,
        TextDataStyle = 34,
        HatchStyle = 35,
        StrokeDashStyle = 36,
        GradientStyle = 37,
        LinearGradientStyle = 38,
        RadialGradientStyle = 39,
        FillImageStyle = 41,
        BooleanStyle = 42,
        OpacityStyle = 43,
        MarkerStyle = 44,
        PresentationPageLayoutStyle = 45,
        MasterPageStyle = 47
    };

    /// DefaultType stands for the properties that belong to the type of the style.
    enum PropertyType {
        DefaultType = 0,
        TextType = 1,
        ParagraphType = 2,
        GraphicType = 3,
        SectionType = 4,
        PageLayoutType = 5,
        TableType = 6,
        TableColumnType = 7,
        TableRowType = 8,
        TableCellType = 9,
        ChartType = 10,
        DrawingPageType = 11,
        ChildElement = 14 ///< The value is markup.
    };

    /// Without a family the style has that of its type.
    explicit VyGenStyle(Type type = PageLayoutStyle, const char *family = nullptr, const QString &parentName = QString());
    ~VyGenStyle();
    VyGenStyle(const VyGenStyle &other);
    VyGenStyle(VyGenStyle &&other) noexcept;
    VyGenStyle &operator=(const VyGenStyle &other);
    VyGenStyle &operator=(VyGenStyle &&other) noexcept;

    Type type() const;
    QByteArray family() const;
    QString parentName() const;
    void setParentName(const QString &name);
    bool isDefaultStyle() const;
    void setDefaultStyle(bool on);
    /// Whether an automatic style belongs to the headers, footers and master pages of styles.xml.
    bool autoStyleInStylesDotXml() const;
    void setAutoStyleInStylesDotXml(bool on);

    /// Replaces a property of the same name.
    void addProperty(const char *name, const QString &value, PropertyType type = DefaultType);
    void addProperty(const char *name, const char *value, PropertyType type = DefaultType);
    void addProperty(const char *name, const QByteArray &value, PropertyType type = DefaultType);
    void addProperty(const char *name, bool value, PropertyType type = DefaultType);
    void addProperty(const char *name, int value, PropertyType type = DefaultType);
    void addProperty(const char *name, unsigned value, PropertyType type = DefaultType);
    void addProperty(const char *name, long value, PropertyType type = DefaultType);
    void addProperty(const char *name, unsigned long value, PropertyType type = DefaultType);
    void addProperty(const char *name, long long value, PropertyType type = DefaultType);
    void addProperty(const char *name, unsigned long long value, PropertyType type = DefaultType);
    void addProperty(const char *name, double value, PropertyType type = DefaultType);
    void addPropertyPt(const char *name, qreal points, PropertyType type = DefaultType);
    /// The same "font-size", "font-weight" … for Western, East Asian and complex scripts: ODF has a font for each.
    void addFontProperty(const QString &name, const QString &value);
    QString property(const char *name, PropertyType type = DefaultType) const; ///< Empty when absent.
    QString property(const QString &name, PropertyType type = DefaultType) const;
    void removeProperty(const char *name, PropertyType type = DefaultType);
    void removeAllProperties(PropertyType type = DefaultType);
    /// Where both have a property, that of the source wins.
    static void copyPropertiesFromStyle(const VyGenStyle &source, VyGenStyle &target, PropertyType type = DefaultType);

    /// Replaces an attribute of the same name.
    void addAttribute(const char *name, const QString &value);
    void addAttribute(const char *name, const char *value);
    void addAttribute(const char *name, const QByteArray &value);
    void addAttribute(const char *name, bool value);
    void addAttribute(const char *name, int value);
    void addAttribute(const char *name, unsigned value);
    void addAttribute(const char *name, long value);
    void addAttribute(const char *name, unsigned long value);
    void addAttribute(const char *name, long long value);
    void addAttribute(const char *name, unsigned long long value);
    void addAttribute(const char *name, double value);
    void addAttributePt(const char *name, qreal points);
    QString attribute(const char *name) const;
    QString attribute(const QString &name) const;

    /// Markup inside the properties of the style, ordered by key; numbers in keys count as numbers.
    void addChildElement(const QString &key, const QString &markup);
    /// The same, directly inside the style.
    void addStyleChildElement(const QString &key, const QString &markup);
    /// One `style:map`.
    void addStyleMap(const QMap<QString, QString> &attributes);

    /// No attribute, property, child or map; a parent does not count.
    bool isEmpty() const;
    bool operator==(const VyGenStyle &other) const;
    bool operator!=(const VyGenStyle &other) const { return !(*this == other); }

private:
    friend class VyGenStyles;
    friend uint qHash(const VyGenStyle &style, uint seed);
    QSharedDataPointer<VyGenStyleData> d;
};

VYODF_EXPORT uint qHash(const VyGenStyle &style, uint seed = 0);
