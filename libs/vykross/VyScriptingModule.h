// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vykross_export.h"

#include <QObject>

class VyDocument;
class VyScriptingStore;
class VyView;

/// What scripts see of a program, under the name of the module.
class VYKROSS_EXPORT VyScriptingModule : public QObject
{
    Q_OBJECT
public:
    VyScriptingModule(QObject *parent, const QString &name);

    QString name() const { return objectName(); }
    /// The view among its parents. A module without parent works for the window that is active. May be null.
    VyView *view() const;
    virtual VyDocument *part() = 0;
    virtual void scriptFinished() { } ///< Also after a script that failed.

public Q_SLOTS:
    virtual QObject *application();
    virtual QObject *shell(); ///< The same as the main window.
    virtual QObject *mainWindow();
    virtual QObject *document();
    virtual QObject *store(); ///< The package in which the document was last saved.

private:
    VyScriptingStore *m_store = nullptr; ///< A child; made on demand.
};
