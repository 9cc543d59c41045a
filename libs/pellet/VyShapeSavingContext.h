// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <memory>
#include <QTransform>

class VyEmbeddedDocumentSaver;
class VyGenStyles;
class VyShape;
class VyStore;
class VyXmlWriter;

/// What shapes need to write themselves, and the files they want to have in the package.
class PELLET_EXPORT VyShapeSavingContext
{
public:
    VyShapeSavingContext(VyXmlWriter &xmlWriter, VyGenStyles &mainStyles, VyEmbeddedDocumentSaver &embeddedSaver);
    /// For shapes of the same document that stand in styles.xml, in headers and footers.
    VyShapeSavingContext(VyXmlWriter &stylesWriter, VyShapeSavingContext &document);
    ~VyShapeSavingContext();

    VyXmlWriter &xmlWriter();
    VyGenStyles &mainStyles();
    VyEmbeddedDocumentSaver &embeddedSaver();

    /// Where in VyGenStyles the automatic styles of what is written belong.
    int automaticStylesPlace() const;

    /// Another one for each context, to tell what has been written into this one.
    quint64 number() const;

    /// The shapes go to another document: they take along what they only name here.
    void setForElsewhere(bool forElsewhere);
    bool isForElsewhere() const;

    /// Changes what this one shape writes, not the shape.
    void addShapeOffset(const VyShape *shape, const QTransform &offset);
    void removeShapeOffset(const VyShape *shape);
    QTransform shapeOffset(const VyShape *shape) const;

    /// The path to link to: the wanted one if it is free, a new one, or that of a picture with the same data.
    QString addFile(const QString &wantedPath, const QByteArray &data, const QByteArray &mediaType);
    /// A free name for a folder like "Object 3"; files below it are stored exactly as named.
    QString addFolder(const QString &wantedName, const QByteArray &mediaType);
    /// Writes all files that were added; if it fails the document must not count as saved.
    bool saveDataCenter(VyStore *store, VyXmlWriter *manifest);

private:
    struct Private;
    std::unique_ptr<Private> d;
};
