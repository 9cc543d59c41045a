// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyGenStyle.h"

#include <QMap>
#include <QSharedData>

#include <vector>

/// What a type of style is in a document.
struct StyleKind {
    const char *element;
    const char *family; // of a `style:style`
    VyGenStyle::PropertyType properties; // DefaultType: they are attributes of the element
    const char *baseName;

    static const StyleKind &of(VyGenStyle::Type type);
    bool isStyleElement() const { return family; }
    bool isDataStyle() const;
    const char *nameAttribute() const; ///< "style:name" or "draw:name".
};

class VyGenStyleData : public QSharedData
{
public:
    struct Value {
        VyGenStyle::PropertyType set;
        QByteArray name;
        QString text;

        bool operator==(const Value &other) const { return set == other.set && name == other.name && text == other.text; }
    };
    struct Child {
        QString key;
        QString markup;

        bool operator==(const Child &other) const { return key == other.key && markup == other.markup; }
    };
    using Values = std::vector<Value>;
    using Children = std::vector<Child>;

    static Values::iterator lowerBound(Values &values, VyGenStyle::PropertyType set, const char *name);
    static void replace(Values &values, VyGenStyle::PropertyType set, const char *name, const QString &text);
    static void replace(Children &children, const QString &key, const QString &markup);

    /// The set for which DefaultType stands here; itself when the properties are attributes.
    VyGenStyle::PropertyType resolve(VyGenStyle::PropertyType set) const;

    VyGenStyle::Type type = VyGenStyle::PageLayoutStyle;
    QByteArray family;
    QString parentName;
    bool isDefault = false;
    bool inStylesDotXml = false;

    // Always sorted, so that equal styles are equal whatever the order of the calls.
    Values attributes;
    Values properties;
    Children children; // inside the style's own properties
    Children styleChildren;
    std::vector<QMap<QString, QString>> maps;
};
