// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <memory>

class QIODevice;
class VyStore;
class VyXmlWriter;

/**
 * The parts that every document package has: content and manifest.
 *
 * The automatic styles of content.xml stand before the body but are known only
 * after it, so the body is packed by itself, and both are put together when the
 * content is closed.
 */
class VYODF_EXPORT VyOdfWriteStore
{
public:
    /// The store is not owned, and left alone by the destructor.
    explicit VyOdfWriteStore(VyStore *store);
    ~VyOdfWriteStore();
    VyOdfWriteStore(const VyOdfWriteStore &) = delete;
    VyOdfWriteStore &operator=(const VyOdfWriteStore &) = delete;

    VyStore *store() const;

    // The writers belong to this object.
    VyXmlWriter *contentWriter(); ///< Inside `office:document-content`.
    VyXmlWriter *bodyWriter();
    /// Puts content.xml into the current directory of the store. Its manifest entry is the caller's.
    bool closeContentWriter();

    /// The type is that of the whole package; without one, the identification of the store.
    VyXmlWriter *manifestWriter(const char *mimeType = nullptr);
    bool closeManifestWriter(bool write = true);

    /// Inside its root element, with all namespaces declared. The caller ends the document and deletes the writer.
    static VyXmlWriter *createOasisXmlWriter(QIODevice *device, const char *rootElement);

private:
    class Private;
    std::unique_ptr<Private> d;
};
