// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

#include <memory>
#include <QObject>

class VyStore;
class VyXmlDocument;
class VyXmlWriter;

/// What a document says about itself and its author, kept in "meta.xml".
class VYMAIN_EXPORT VyDocumentInfo : public QObject
{
    Q_OBJECT
public:
    explicit VyDocumentInfo(QObject *parent = nullptr);
    ~VyDocumentInfo() override;

    QString aboutInfo(const QString &key) const;
    void setAboutInfo(const QString &key, const QString &text);
    /// "creator", "email" and "company"; unless set, the user's own from the settings.
    QString authorInfo(const QString &key) const;
    void setAuthorInfo(const QString &key, const QString &text);
    /// The program that made the file a document was imported from.
    void setOriginalGenerator(const QString &generator);

    void loadOdf(const VyXmlDocument &meta);
    bool saveOdf(VyStore *store, VyXmlWriter *manifest) const;

private:
    struct Private;
    std::unique_ptr<Private> d;
};
