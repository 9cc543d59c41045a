// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QStringList>
#include <QUrl>

namespace Mondrel
{
class Documents;

/// A document attached to a task or project.
class MONDRELKERNEL_EXPORT Document
{
public:
    enum Type {
        Type_None = 0,
        Type_Product = 1,
        Type_Reference = 2,
    };
    enum SendAs {
        SendAs_None = 0,
        SendAs_Copy = 1,
        SendAs_Reference = 2,
    };

    explicit Document(const QUrl &url = QUrl(), int type = Type_Reference, int sendAs = SendAs_Reference);
    Document(const Document &other); ///< Data, not the list it is in.
    Document &operator=(const Document &) = delete;

    QUrl url() const { return m_url; }
    void setUrl(const QUrl &url);
    QString name() const { return m_name; }
    void setName(const QString &name);
    int type() const { return m_type; }
    void setType(int type);
    int sendAs() const { return m_sendAs; }
    void setSendAs(int sendAs);
    QString status() const { return m_status; }
    void setStatus(const QString &status);
    bool isValid() const { return m_url.isValid(); }
    /// Work packages hold its file, and not just its address.
    bool isPackaged() const { return m_sendAs == SendAs_Copy && m_url.isLocalFile(); }

    static QString typeToString(int type, bool translated = false);
    static QStringList typeList(bool translated);
    static QStringList sendAsList(bool translated);

private:
    friend class Documents;
    void changed();

    QUrl m_url;
    QString m_name;
    int m_type, m_sendAs;
    QString m_status;
    Documents *m_list = nullptr;
};
}
