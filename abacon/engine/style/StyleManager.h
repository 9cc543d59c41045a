// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CustomStyle.h"

#include <QHash>
#include <QSet>
#include <QStringList>

#include <map>
#include <memory>

namespace Orvanta::Abacon
{
class FormatSections;
class Map;

/// The named cell styles of a workbook.
class ABACONODF_EXPORT StyleManager
{
public:
    StyleManager();
    ~StyleManager();
    StyleManager(const StyleManager &) = delete;
    StyleManager &operator=(const StyleManager &) = delete;

    CustomStyle *defaultStyle() const;
    void resetDefaultStyle();
    void createBuiltinStyles();

    int count() const; ///< without the default style
    QStringList styleNames() const; ///< "Default" first
    CustomStyle *style(const QString &name) const; ///< null when unknown
    /// The named style with all that its ancestors set, the default style left out; empty when unknown.
    Style composedStyle(const QString &name) const;
    /// The look of a cell that has this parent and nothing of its own.
    Style inheritedStyle(const QString &parentName) const;

    /// What the markup that a style keeps says; read once for all cells.
    const FormatSections &formatSections(const QString &markup) const;

    /// Has the same styles as another workbook.
    void copyAll(const StyleManager &other);
    /// Takes a style over from another workbook, with its ancestors. Those that this one has stay as they are.
    void addMissing(const QString &name, const StyleManager &other);
    void insertStyle(CustomStyle *style); ///< owned from now on; renamed when its name is taken
    void takeStyle(CustomStyle *style); ///< owned by the caller from now on
    void changeName(const QString &oldName, const QString &newName);
    bool checkCircle(const QString &name, const QString &parent) const; ///< false when it would be its own ancestor
    bool validateStyleName(const QString &name, const CustomStyle *style) const;

    /// While loading: the name of the style that the document calls `name`. After saving: the other way round.
    QString openDocumentName(const QString &name) const;

    /// With `addOnly` the styles come on top of those of a workbook in use, which stay as they are.
    /// Of a drawing, which has other tables as well, only those count that were saved for the same shapes.
    void loadOdfStyleTemplate(const VyOdfStylesReader &stylesReader, Map *map, bool addOnly = false, const QString &shapeId = QString());
    QHash<QString, Style> loadOdfAutoStyles(const VyOdfStylesReader &stylesReader, QHash<QString, Conditions> &conditionalStyles, const ValueParser *parser);
    void releaseUnusedAutoStyles(); ///< The document is loaded: its own names of styles count no more.
    void saveOdf(VyGenStyles &mainStyles, int defaultDecimals = -1, const QString &shapeId = QString()); ///< -1: as many decimals as a number has

    /// The name under which the same style was already written into this document, empty if it was not.
    QString savedName(const Style &style, const VyGenStyles &mainStyles) const;
    void rememberSavedName(const Style &style, const VyGenStyles &mainStyles, const QString &name) const;

    bool loadXML(const VyXmlElement &styles);
    QDomElement save(QDomDocument &doc) const;

private:
    CustomStyle *find(const QString &name) const;
    QString presentName(const QString &name) const;
    bool isReserved(const QString &name) const;

    std::unique_ptr<CustomStyle> m_defaultStyle;
    std::map<QString, std::unique_ptr<CustomStyle>> m_styles;
    /// Cells and undo data go on naming styles as they were called: leads to the present name, or to the parent of one that is gone.
    QHash<QString, QString> m_formerNames;
    QSet<QString> m_freeNames; // of these: whoever had them is gone
    QHash<QString, QString> m_loadedNames; ///< from the document's names, while it is loaded
    QHash<QString, QString> m_savedNames; ///< to the document's names, once saved

    mutable std::map<QString, FormatSections> m_formatSections; ///< by their markup

    struct SavedStyles {
        const VyGenStyles *document = nullptr;
        QHash<Style, QString> names;
    };
    mutable SavedStyles m_savedStyles;
};
}
