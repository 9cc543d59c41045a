// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomDocument>
#include <QMap>
#include <QStringList>

class VyXmlDocument;
class VyXmlElement;

namespace Orvanta::Abacon
{
class DocBase;

/// The suite's former format: one XML text that holds a whole workbook.
class NativeDocument
{
public:
    explicit NativeDocument(DocBase *doc)
        : m_doc(doc) { }

    /// False leaves the reason with the document.
    bool load(const VyXmlDocument &document, QStringList &ignoredWords);
    QDomDocument save(const QStringList &ignoredWords) const;

    /// Takes a part of the file that nobody here knows; a null document if there is none of that name.
    QDomDocument takePart(const QString &name) { return m_keptParts.take(name); }

private:
    bool fail(const QString &message) const;
    bool acceptVersion(const VyXmlElement &root) const;
    bool loadDefaults(const VyXmlElement &defaults) const;
    void loadPaper(const VyXmlElement &paper) const;
    void keepUnknownParts(const VyXmlElement &root);

    DocBase *const m_doc;
    QMap<QString, QDomDocument> m_keptParts; // by their elements' names; written back
};
}
