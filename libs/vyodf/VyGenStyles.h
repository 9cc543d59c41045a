// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyGenStyle.h"
#include "vyodf_export.h"

#include <memory>

class VyFontFace;
class VyStore;
class VyXmlWriter;

/// All styles of a document that is being written. Equal styles share one name.
class VYODF_EXPORT VyGenStyles
{
public:
    enum InsertionFlag {
        NoFlag = 0,
        KeepName = 1, ///< Exactly this name, not shared with any other style.
        AllowDuplicates = 2 ///< A style of its own, even if there is an equal one.
    };
    enum Place {
        DocumentStyles = 0,
        MasterStyles = 1,
        ContentAutomaticStyles = 2,
        StylesAutomaticStyles = 3,
        FontFaceDecls = 4,
    };

    VyGenStyles();
    ~VyGenStyles();
    VyGenStyles(const VyGenStyles &) = delete;
    VyGenStyles &operator=(const VyGenStyles &) = delete;

    /// The name under which the style can be found in the document.
    QString insert(const VyGenStyle &style, const QString &baseName = QString(), int flags = NoFlag);

    const VyGenStyle *style(const QString &name) const; ///< Null when absent.
    /// Takes the style out of sharing: later equal styles get names of their own.
    VyGenStyle *styleForModification(const QString &name);

    void markStyleForStylesXml(const QString &name);
    /// Gives the source an attribute that names the target, which may come later or never.
    void insertStyleRelation(const QString &source, const QString &target, const char *attribute);

    void insertFontFace(const VyFontFace &face);
    /// Markup for one of the places; what is there already is not repeated.
    void insertRawOdfStyles(int place, const QByteArray &markup);

    /// With the element around them, if there are any.
    void saveOdfStyles(int place, VyXmlWriter *writer) const;
    /// Writes styles.xml and its entry in the manifest.
    bool saveOdfStylesDotXml(VyStore *store, VyXmlWriter *manifestWriter) const;

private:
    class Private;
    std::unique_ptr<Private> d;
};
