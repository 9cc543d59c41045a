// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QTemporaryDir>
#include <VyDocument.h>

/// A manuscript, which nobody changes here: a copy of its file, and the web page that shows it.
class BookDocument : public VyDocument
{
    Q_OBJECT
public:
    explicit BookDocument(VyPart *part);

    QString webPage() const; ///< A file.
    /// The name says which kind of book it becomes. False leaves the reason in `errorMessage`.
    bool exportTo(const QString &file);

    bool loadOdf(VyOdfReadStore &odfStore) override;
    bool saveOdf(SavingContext &context) override; ///< Never: points to "Export" instead.

private:
    bool convert(const QString &file, const QByteArray &type);

    QTemporaryDir m_folder;
    QString m_manuscript;
};
