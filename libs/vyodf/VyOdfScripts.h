// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QByteArray>
#include <QMap>
#include <QString>

class VyStore;
class VyXmlElement;
class VyXmlWriter;

/// The macros of a document, with what it adds to menus and tool bars for them. Nobody here runs them.
struct VYODF_EXPORT VyOdfScripts {
    QByteArray bindings; ///< Markup: which events call them.
    QMap<QString, QByteArray> files;

    void load(const VyXmlElement &content, VyStore &store);
    bool saveFiles(VyStore &store, VyXmlWriter &manifest) const;
};
