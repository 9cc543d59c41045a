// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QByteArray>
#include <QMap>
#include <QString>

class VyStore;
class VyXmlElement;
class VyXmlWriter;

/// The fonts that a document brings along, for computers without them. Nobody here uses them.
struct VYODF_EXPORT VyOdfFonts {
    QByteArray faces; ///< Markup: which font each file is.
    QMap<QString, QByteArray> files;

    void load(const VyXmlElement &content, VyStore &store);
    bool saveFiles(VyStore &store, VyXmlWriter &manifest) const;
};
