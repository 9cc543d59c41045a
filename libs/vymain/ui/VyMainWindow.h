// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <functional>
#include <KParts/MainWindow>
#include <memory>
#include <QUrl>

class QDockWidget;
class VyComponentData;
class VyDockerManager;
class VyDockFactoryBase;
class VyPart;
class VyView;

/**
 * A window with one view of a document.
 *
 * Several windows may show one part; the last of them takes it along.
 */
class VYMAINUI_EXPORT VyMainWindow : public KParts::MainWindow
{
    Q_OBJECT
public:
    explicit VyMainWindow(const VyComponentData &component);
    ~VyMainWindow() override;

    /// False after a message. What is already open gets a further window, and so does any document if this one shows something.
    /// If somebody has changed the file meanwhile, it takes the place of what is open, should the user want it.
    bool openDocument(const QUrl &url);
    /// The same for a new document that begins like this file.
    bool openTemplate(const QUrl &file);
    bool openLostDocument(const QString &autosaved);
    /// Shows a view of the part's document in place of the present one.
    void setPart(VyPart *part);
    VyView *activeView() const; ///< Null as long as nothing is open.
    /// In place of what stood between the dock widgets.
    void setContent(QWidget *widget);

    QList<QUrl> recentFiles() const;
    void setMaxRecentItems(int count);

    /// The same dock widget for each call with a factory of that identifier.
    QDockWidget *createDockWidget(VyDockFactoryBase *factory);
    QList<QDockWidget *> dockWidgets() const;
    VyDockerManager *dockerManager() const;

    bool queryClose() override;

public Q_SLOTS:
    void newDocument();
    void askForDocument();

protected:
    void childEvent(QChildEvent *event) override;

private:
    void createActions();
    void createEditActions();
    VyMainWindow *freeWindow();
    bool open(const QString &name, const std::function<bool(VyPart *)> &load, VyPart *former = nullptr);
    void removeView();
    void followDocument();
    void updateCaption();
    void updateUndoActions();
    void loadRecentFiles();
    void rememberFile(const QUrl &url);

    struct Private;
    std::unique_ptr<Private> d;
};
