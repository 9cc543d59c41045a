// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyOdfNumberStyles.h"
#include "VyXmlElement.h"
#include "vyodf_export.h"

#include <memory>
#include <QHash>

class VyXmlDocument;

/**
 * The styles of a document, by name.
 *
 * Both content.xml and styles.xml fill the same reader. Pointers into it live as
 * long as it does.
 */
class VYODF_EXPORT VyOdfStylesReader
{
public:
    VyOdfStylesReader();
    ~VyOdfStylesReader();
    VyOdfStylesReader(const VyOdfStylesReader &) = delete;
    VyOdfStylesReader &operator=(const VyOdfStylesReader &) = delete;

    void createStyleMap(const VyXmlDocument &document, bool stylesDotXml);

    // Null when there is no such style.
    /// A style without a family: page layout, font face, list or data style, then any other.
    const VyXmlElement *findStyle(const QString &name) const;
    /// The automatic styles of the content come first, then common ones, then the automatic ones of styles.xml.
    const VyXmlElement *findStyle(const QString &name, const QString &family) const;
    const VyXmlElement *defaultStyle(const QString &family) const;
    /// "hatch", "marker" and the like.
    const VyXmlElement *drawStyle(const QString &localName, const QString &name) const;

    // In the order of the document:
    QList<VyXmlElement> customStyles(const QString &family) const;
    QList<VyXmlElement> autoStyles(const QString &family, bool stylesDotXml = false) const;

    const QHash<QString, VyXmlElement *> &masterPages() const;
    const QHash<QString, QPair<VyOdfNumberStyles::NumericStyleFormat, VyXmlElement>> &dataFormats() const;

private:
    class Private;
    std::unique_ptr<Private> d;
};
