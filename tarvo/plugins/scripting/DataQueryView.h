// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoscripting_export.h"

#include <QVariant>
#include <QWidget>

class PropertySelector;
class QCheckBox;
class QComboBox;

namespace Scripting
{
class Module;
}

/// What to list of a project, for a script's own dialogs: which kind of thing, and which of its properties.
class TARVOSCRIPTING_EXPORT ScriptingDataQueryView : public QWidget
{
    Q_OBJECT
public:
    ScriptingDataQueryView(Scripting::Module *module, QWidget *parent);

public Q_SLOTS:
    QVariant includeHeaders();
    QVariant objectType(); ///< As the project's headerData() counts them.
    QVariant selectedProperties(); ///< Their names, in the order chosen.

private:
    QComboBox *m_objectType;
    QCheckBox *m_includeHeaders;
    PropertySelector *m_properties;
};
