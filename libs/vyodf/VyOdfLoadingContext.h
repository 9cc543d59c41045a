// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <memory>
#include <QString>

class VyOdfStylesReader;
class VyStore;
class VyStyleStack;
class VyXmlElement;

/// What the parts of a document need to know of the whole while they are read.
class VYODF_EXPORT VyOdfLoadingContext
{
public:
    VyOdfLoadingContext(VyOdfStylesReader &reader, VyStore *store);
    ~VyOdfLoadingContext();
    VyOdfLoadingContext(const VyOdfLoadingContext &) = delete;
    VyOdfLoadingContext &operator=(const VyOdfLoadingContext &) = delete;

    VyOdfStylesReader &stylesReader();
    VyStore *store() const;
    VyStyleStack &styleStack();

    /// Pushes the style that the attribute names, after the default of its family and its parents.
    void fillStyleStack(const VyXmlElement &object, const QString &ns, const char *attribute, const QString &family);
    void fillStyleStack(const VyXmlElement &object, const QString &ns, const QString &attribute, const QString &family);

    /// What the manifest says; for a file that is missing there, what its name says.
    QString mimeTypeForPath(const QString &path) const;

private:
    class Private;
    std::unique_ptr<Private> d;
};
