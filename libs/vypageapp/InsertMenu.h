// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <KActionMenu>

class VyDocumentResourceManager;
class VyShape;

/// All that can be put on a page: what the factories make, and the shapes of the collections that people have.
class InsertMenu : public KActionMenu
{
    Q_OBJECT
public:
    InsertMenu(VyDocumentResourceManager *resources, QObject *parent);

Q_SIGNALS:
    /// The receiver owns the shape.
    void shapeMade(VyShape *shape, const QString &name);

private:
    void addFactories();
    void addCollection(const QString &file);
    QAction *addShape(const QIcon &icon, const QString &name, const std::function<VyShape *()> &make);

    VyDocumentResourceManager *m_resources;
};
