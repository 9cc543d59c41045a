// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <memory>
#include <QString>

class VyOdfStylesReader;
class VyStore;
class VyXmlDocument;

/// The parsed parts of a document package.
class VYODF_EXPORT VyOdfReadStore
{
public:
    explicit VyOdfReadStore(VyStore *store); ///< Not owned.
    ~VyOdfReadStore();
    VyOdfReadStore(const VyOdfReadStore &) = delete;
    VyOdfReadStore &operator=(const VyOdfReadStore &) = delete;

    /// The content must be readable; styles and settings may be missing or broken.
    bool loadAndParse(QString &errorMessage);
    static bool loadAndParse(VyStore *store, const QString &entry, VyXmlDocument &document, QString &errorMessage);

    VyStore *store() const;
    const VyXmlDocument &contentDoc() const;
    const VyXmlDocument &settingsDoc() const;
    VyOdfStylesReader &styles();

private:
    class Private;
    std::unique_ptr<Private> d;
};
