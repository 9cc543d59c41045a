// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

// What the planner's files say of themselves

#include <QDomDocument>

namespace Mondrel
{
constexpr char plannerMimeType[] = "application/x-vnd.kde.tarvo";
constexpr char formerMimeType[] = "application/x-vnd.kde.mondrel";
constexpr char workPackageMimeType[] = "application/x-vnd.kde.tarvo.work";
constexpr char formerWorkPackageMimeType[] = "application/x-vnd.kde.mondrel.work";

/// Versions are compared as text.
constexpr char fileVersion[] = "0.6.6";
constexpr char formerFileVersion[] = "0.6.5"; ///< The last one of the former formats.

inline QDomDocument newXmlDocument(const QString &type)
{
    QDomDocument document(type);
    document.appendChild(document.createProcessingInstruction(QStringLiteral("xml"), QStringLiteral("version=\"1.0\" encoding=\"UTF-8\"")));
    return document;
}

inline QDomElement appendRoot(QDomDocument &document, const QString &tag, const char *mimeType, const QString &version)
{
    QDomElement root = document.createElement(tag);
    root.setAttribute(QStringLiteral("editor"), QStringLiteral("Tarvo"));
    root.setAttribute(QStringLiteral("mime"), QLatin1String(mimeType));
    root.setAttribute(QStringLiteral("version"), version);
    document.appendChild(root);
    return root;
}
}
