// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScriptPermissions.h"

#include "ZpScriptHandler.h"

#include <KConfigGroup>
#include <KSharedConfig>

#include <QCryptographicHash>
#include <QDomDocument>
#include <QUrl>

namespace
{
/// All that only runs with a permission.
QStringList scripts(const QDomElement &element)
{
    QStringList scripts;
    // A data source is either a plain column name or, after a leading '=', an expression. Only an
    // expression that isHarmless() turns down is listed.
    const QString source = element.attribute("report:item-data-source");
    if (element.tagName() == "report:script" && !element.text().trimmed().isEmpty())
        scripts << element.text();
    else if (source.startsWith('=') && !ZpScriptHandler::isHarmless(source.mid(1)))
        scripts << source;
    // Depth first in document order, so the list, and with it the key, follows the order of the
    // definition.
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        scripts += ::scripts(child);
    return scripts;
}

KConfigGroup permissions()
{
    return KConfigGroup(KSharedConfig::openConfig(), "Report Scripts");
}

QString key(const QUrl &file, const QStringList &scripts)
{
    // The file and its scripts go into one hash: a change to either gives another key, for which
    // nothing is stored yet.
    return QCryptographicHash::hash((file.toString() + '\n' + scripts.join('\n')).toUtf8(), QCryptographicHash::Sha256).toHex();
}
}

bool ScriptPermissions::isGiven(const QUrl &file, const QDomDocument &definition)
{
    const QStringList scripts = ::scripts(definition.documentElement());
    // Without scripts the settings aren't read at all. An unknown key counts as not allowed.
    return scripts.isEmpty() || permissions().readEntry(key(file, scripts), false);
}

void ScriptPermissions::give(const QUrl &file, const QDomDocument &definition)
{
    const QStringList scripts = ::scripts(definition.documentElement());
    // Nothing needs storing for an empty list, since isGiven() accepts that by itself.
    if (!scripts.isEmpty())
        permissions().writeEntry(key(file, scripts), true);
}
