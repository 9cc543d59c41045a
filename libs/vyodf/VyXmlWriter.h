// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <memory>
#include <QString>

class QIODevice;

/**
 * Writes XML as it is told to, element by element.
 *
 * It adds no white space of its own, ever: between two spans a line break is a
 * visible blank. Characters that XML forbids are left out. What has been written
 * reaches the device whenever no element is open.
 */
class VYODF_EXPORT VyXmlWriter
{
public:
    /// The device is not owned; it is opened if it is closed. The indent has no effect.
    explicit VyXmlWriter(QIODevice *device, int indentLevel = 0);
    ~VyXmlWriter();
    VyXmlWriter(const VyXmlWriter &) = delete;
    VyXmlWriter &operator=(const VyXmlWriter &) = delete;

    QIODevice *device() const; ///< With everything written so far in it.
    int indentLevel() const;
    bool hasError() const;

    /// The XML declaration and, with a public or system id, the document type; the root is started separately.
    void startDocument(const char *rootElement, const char *publicId = nullptr, const char *systemId = nullptr);
    void endDocument();

    void startElement(const char *name);
    void endElement();

    void addAttribute(const char *name, const QString &value);
    void addAttribute(const char *name, const char *value);
    void addAttribute(const char *name, const QByteArray &value);
    void addAttribute(const char *name, bool value);
    void addAttribute(const char *name, int value) { addInteger(name, value); }
    void addAttribute(const char *name, unsigned value) { addInteger(name, value); }
    void addAttribute(const char *name, long value) { addInteger(name, value); }
    void addAttribute(const char *name, unsigned long value) { addUnsigned(name, value); }
    void addAttribute(const char *name, long long value) { addInteger(name, value); }
    void addAttribute(const char *name, unsigned long long value) { addUnsigned(name, value); }
    void addAttribute(const char *name, double value);
    void addAttributePt(const char *name, double points);

    void addTextNode(const QString &text);
    void addTextNode(const char *text);
    void addTextNode(const QByteArray &text);

    /// Tabs, line breaks and runs of blanks become the elements that keep them in a text document.
    void addTextSpan(const QString &text);

    /// Copied as it is, also pieces that are not balanced.
    void addCompleteElement(const QString &markup);
    void addCompleteElement(const char *markup);
    void addCompleteElement(const QByteArray &markup);
    void addCompleteElement(QIODevice *markup); ///< From its start.

    /// A path that is there already is not written again.
    void addManifestEntry(const QString &fullPath, const QString &mediaType);

    /// The type of the item follows from that of the value.
    void addConfigItem(const QString &name, const QString &value);
    void addConfigItem(const QString &name, const char *value);
    void addConfigItem(const QString &name, bool value);
    void addConfigItem(const QString &name, int value);
    void addConfigItem(const QString &name, double value);

private:
    void addConfigItem(const QString &name, const char *type, const QString &value);
    void addInteger(const char *name, long long value);
    void addUnsigned(const char *name, unsigned long long value);

    class Private;
    std::unique_ptr<Private> d;
};
