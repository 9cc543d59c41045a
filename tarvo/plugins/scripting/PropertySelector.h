// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoscripting_export.h"

#include <KActionSelector>
#include <QVariant>

namespace Scripting
{
class Module;
}

/// Which properties of the tasks, resources or accounts of a project to list, and in which order.
class TARVOSCRIPTING_EXPORT PropertySelector : public KActionSelector
{
    Q_OBJECT
public:
    explicit PropertySelector(QWidget *parent = nullptr);

    static QStringList objectTypes(); ///< Translated; as the project's headerData() counts them.
    void listProperties(int objectType); ///< The first one is chosen.

public Q_SLOTS:
    QVariant selectedProperties(); ///< Their names, in the order chosen.
};

/// The properties of tasks alone, for a script's own dialogs.
class TARVOSCRIPTING_EXPORT ScriptingNodePropertyListView : public PropertySelector
{
    Q_OBJECT
public:
    ScriptingNodePropertyListView(Scripting::Module *module, QWidget *parent);
};
