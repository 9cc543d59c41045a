// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyScriptingModule.h"

#include "VyScriptingStore.h"

#include <QApplication>
#include <VyDocument.h>
#include <VyMainWindow.h>
#include <VyView.h>

// Gives scripts the objects of a running program, while subclasses supply the document through
// part(). The main window is found through view(), so it is null when there is no view.
VyScriptingModule::VyScriptingModule(QObject *parent, const QString &name)
    : QObject(parent)
{
    setObjectName(name);
}

VyView *VyScriptingModule::view() const
{
    // A module that has parents but no view among them gets null; the active window is asked only
    // if there is no parent at all.
    for (QObject *object = parent(); object; object = object->parent()) {
        if (auto *view = qobject_cast<VyView *>(object))
            return view;
    }
    const auto *window = parent() ? nullptr : qobject_cast<VyMainWindow *>(QApplication::activeWindow());
    return window ? window->activeView() : nullptr;
}

QObject *VyScriptingModule::application()
{
    return qApp;
}

QObject *VyScriptingModule::shell()
{
    return mainWindow();
}

QObject *VyScriptingModule::mainWindow()
{
    const VyView *const current = view();
    return current ? current->mainWindow() : nullptr;
}

QObject *VyScriptingModule::document()
{
    return part();
}

QObject *VyScriptingModule::store()
{
    if (!m_store)
        m_store = new VyScriptingStore(*this);
    return m_store;
}
