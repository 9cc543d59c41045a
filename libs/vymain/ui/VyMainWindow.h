// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <KParts/MainWindow>
#include <memory>

class QDockWidget;
class VyComponentData;
class VyDockerManager;
class VyDockFactoryBase;
class VyPart;
class VyView;

/**
 * A window with one view of a document. Several windows may share the document's part.
 */
class VYMAINUI_EXPORT VyMainWindow : public KParts::MainWindow
{
    Q_OBJECT
public:
    explicit VyMainWindow(const VyComponentData &component);
    ~VyMainWindow() override;

    /// False after a message. A document that is already open gets a further window, and so does any if this one shows something.
    bool openDocument(const QUrl &url);
    /// Shows a view of the part's document in place of the present one.
    void setPart(VyPart *part);
    VyView *activeView() const; ///< Null as long as nothing is open.

    void setMaxRecentItems(int count);
    /// The same dock widget for each call with a factory of that identifier.
    QDockWidget *createDockWidget(VyDockFactoryBase *factory);
    QList<QDockWidget *> dockWidgets() const;
    VyDockerManager *dockerManager() const;

    bool queryClose() override;

private:
    struct Private;
    std::unique_ptr<Private> d;
};
