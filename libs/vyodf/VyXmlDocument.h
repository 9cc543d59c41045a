// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyXmlElement.h"

class QDomDocument;
class QIODevice;

/**
 * A parsed XML text. Copies share the tree.
 *
 * Nothing outside the text is ever fetched, entity declarations are refused,
 * and depth and size are bounded: a hostile file ends in a message.
 */
class VYODF_EXPORT VyXmlDocument
{
public:
    /// `stripWhitespace` drops texts that hold nothing but white space.
    explicit VyXmlDocument(bool stripWhitespace = false);

    /**
     * Replaces the document. When that fails the document is null, and the
     * message and its place say why.
     *
     * With `namespaces`, white space alone directly inside elements of the
     * office and table namespaces is dropped; without, names stay as written.
     */
    bool setContent(QIODevice *device, bool namespaces, QString *message = nullptr, int *line = nullptr, int *column = nullptr);
    bool setContent(const QByteArray &text, bool namespaces, QString *message = nullptr, int *line = nullptr, int *column = nullptr);
    bool setContent(const char *text, bool namespaces, QString *message = nullptr, int *line = nullptr, int *column = nullptr);
    bool setContent(const QString &text, bool namespaces, QString *message = nullptr, int *line = nullptr, int *column = nullptr);
    /// With namespaces.
    bool setContent(QIODevice *device, QString *message = nullptr, int *line = nullptr, int *column = nullptr);
    bool setContent(const QByteArray &text, QString *message = nullptr, int *line = nullptr, int *column = nullptr);
    bool setContent(const char *text, QString *message = nullptr, int *line = nullptr, int *column = nullptr);
    bool setContent(const QString &text, QString *message = nullptr, int *line = nullptr, int *column = nullptr);
    bool setContent(const QDomDocument &document);

    bool isNull() const { return !m_tree; }
    VyXmlElement documentElement() const;

    static void setLimits(int depth = 1000, qint64 treeBytes = 2ll << 30);

private:
    std::shared_ptr<const VyXmlTree> m_tree;
    bool m_stripWhitespace;
};
