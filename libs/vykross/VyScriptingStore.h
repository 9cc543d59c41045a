// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QObject>

class VyScriptingModule;

/// The package of a module's document, as it was last saved. Scripts can read its entries.
class VyScriptingStore : public QObject
{
    Q_OBJECT
public:
    explicit VyScriptingStore(VyScriptingModule &module);

public Q_SLOTS:
    QStringList fileNames();
    QString content(const QString &fileName); ///< As text; empty if there is no such entry.

private:
    VyScriptingModule &m_module;
};
