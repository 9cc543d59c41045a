// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QSet>
#include <QString>
#include <vector>

class VyDocumentResourceManager;
class VyPAPage;
class VyShape;
class VyShapeSavingContext;
class VyStore;
class VyXmlDocument;
class VyXmlElement;

/// What all pages share: fonts, common styles, layers and master pages, as they were read.
class SharedStyles
{
public:
    SharedStyles();
    ~SharedStyles();

    /// The store may be null.
    void load(const VyXmlDocument &styles, VyStore *store, VyDocumentResourceManager *resources);
    /// Fonts may also be declared where the pages stand.
    void addFonts(const VyXmlElement &content);
    void save(VyShapeSavingContext &document) const;

    /// Any other one if there is none of that name; null if there is none at all.
    VyPAPage *master(const QString &name) const;
    /// Whether it lies on a layer that people don't want to see there.
    bool isHidden(const VyShape *shape, bool onPaper) const;
    /// Whether it lies on a layer that nobody is to change.
    bool isLocked(const VyShape *shape) const;

private:
    using Parts = std::vector<std::unique_ptr<VyShape>>;
    static QByteArray markup(const Parts &parts, VyShapeSavingContext &document);
    void readLayers(const VyXmlElement &layers);

    std::vector<std::pair<QString, QByteArray>> m_fonts; // by name
    Parts m_common;
    Parts m_masters; // and what else stands beside them
    QSet<QString> m_unseenLayers, m_unprintedLayers, m_lockedLayers;
};
