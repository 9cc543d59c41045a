// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "StyleReference.h"

#include <memory>
#include <QVector>

class VyOdfLoadingContext;
class VyShapeLoadingContext;
class VyShapeSavingContext;

/**
 * The styles and files that the drawings of one document name.
 *
 * Drawings outlive the package they came from, so whatever they need is copied
 * when they are read, once for all of them. Saved styles are named after what
 * they say: two documents in one cannot clash, and saving again changes nothing.
 * Common styles are left out where the document itself writes them back.
 */
class KeptParts
{
public:
    explicit KeptParts(bool commonStylesStay = false);
    /// The one for the document that is being loaded.
    static std::shared_ptr<KeptParts> of(VyShapeLoadingContext &context);

    /// Copies what the markup names, and what that names in turn.
    void keep(const QDomElement &markup, VyOdfLoadingContext &context);
    /// Puts all of it into the document that is being saved, and makes the markup name it there.
    void save(const QDomElement &markup, VyShapeSavingContext &context);

    void addFile(const QString &link, const QByteArray &data, const QByteArray &mediaType);

    /// Whether the document writes this style back itself, under the same name.
    bool stays(const StyleReference &reference) const;
    /// Null if there is none.
    QDomElement style(const StyleReference &reference) const;
    /// What a style sets itself or has from its parents: the groups ("style:text-properties") with their properties.
    using Properties = QHash<QString, QHash<QString, QString>>;
    const Properties &properties(const StyleReference &reference) const;
    /// The data of a file that a link in the markup leads to.
    QByteArray file(const QString &link) const;
    /// That of a file in the folder that a link leads to.
    QByteArray fileIn(const QString &link, const QString &name) const;
    void setFileIn(const QString &link, const QString &name, const QByteArray &data); ///< One that is there.

private:
    struct Style {
        QDomDocument document;
        int place; // of VyGenStyles
    };
    struct File {
        QByteArray data;
        QByteArray mediaType;
    };
    struct Folder {
        QString name; // in the package that was read
        QByteArray mediaType;
        QStringList files;
    };

    void nameDefaults(const QDomElement &markup, VyOdfLoadingContext &context);
    void keepStyle(const StyleReference &reference, bool hasDefaults, VyOdfLoadingContext &context, QVector<QDomElement> &added);
    void keepFiles(const QString &link, VyOdfLoadingContext &context);
    bool keepFile(const QString &path, const QString &name, VyOdfLoadingContext &context);

    QVector<StyleReference> unsavedStyles(const QDomElement &markup) const;
    void saveStyle(const StyleReference &reference, VyShapeSavingContext &context);
    void rename(const QDomElement &markup, VyShapeSavingContext &context);
    QString savedLink(const QString &link, VyShapeSavingContext &context);

    const bool m_commonStylesStay;
    QHash<StyleReference, Style> m_styles;
    QHash<QString, QDomDocument> m_defaults; // by family, where the styles themselves stay without them
    mutable QHash<StyleReference, Properties> m_properties; // of those somebody asked for
    QHash<QString, File> m_files;
    QHash<QString, Folder> m_folders;

    // What has been written already, into the context with this number.
    quint64 m_savedInto = 0;
    QHash<StyleReference, QString> m_savedStyles;
    QHash<QString, QString> m_savedPaths;
};
