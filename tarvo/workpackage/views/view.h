// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoworkfactory_export.h"

#include <QStackedWidget>

class KActionCollection;
class QAction;

namespace Mondrel
{
class Document;
class Node;
}

namespace MondrelWork
{
class AbstractView;
class Part;
class WorkPackage;

/// The list and the chart of the user's tasks, one above the other, and all that can be done with a task.
class TARVOWORKFACTORY_EXPORT View : public QStackedWidget
{
    Q_OBJECT
public:
    View(Part *part, QWidget *parent, KActionCollection *actions);
    ~View() override;

    void updateReadWrite(bool readWrite);
    void finishEditing(); ///< Hands over what is being typed.

private:
    enum {
        List = 0,
        Gantt = 1,
    };

    void addView(AbstractView *view);
    void createActions(KActionCollection *actions);
    AbstractView *currentView() const;
    Mondrel::Node *currentNode() const;
    Mondrel::Document *currentDocument() const;
    WorkPackage *currentPackage() const; ///< Also where one of its documents is selected.
    void loadContext();
    void saveContext();

    void slotPopupMenu(const QString &name, const QPoint &position);
    void slotCurrentChanged(int index);
    void slotSelectionChanged();

    void slotTaskCompletion();
    void slotTaskDescription();
    void slotPackageSettings();
    void slotSendPackage();
    bool mayRemove(const QList<Mondrel::Node *> &nodes);
    void slotRemoveCurrentPackage();
    void slotRemoveSelectedPackages();
    void slotEditDocument();
    void slotViewDocument();
    void slotRemoveDocument();

    Part *m_part;
    QAction *m_viewList = nullptr, *m_viewGantt = nullptr, *m_removeSelected = nullptr, *m_removeCurrent = nullptr;
    QList<QAction *> m_packageActions; ///< Those for one package.
};
}
