// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <VyDocument.h>

/**
 * A manuscript, which nobody changes here: a copy of its file, and the web page that shows it. One from a template can be saved, to
 * be written elsewhere.
 *
 * Both stay in memory, since a manuscript with a password must not lie readable in a folder.
 */
class BookDocument : public VyDocument
{
    Q_OBJECT
public:
    explicit BookDocument(VyPart *part);

    static QString webPage(); ///< The name of the file that the others belong to.
    QString notesPage() const; ///< That of the end notes; empty if there are none.
    QByteArray webFile(const QString &name) const;
    static QStringList kindsOfBooks(); ///< Types.
    /// The name says which kind of book it becomes. False leaves the reason in `errorMessage`.
    bool exportTo(const QString &file);

    int supportedSpecialFormats() const override;
    bool loadOdf(VyOdfReadStore &odfStore) override;
    bool saveOdf(SavingContext &context) override; ///< Only of a template; else it points to "Export".

private:
    bool convert(const QString &file, const QByteArray &type, QStringList *losses = nullptr);
    QString folderForFilters() const;

    QByteArray m_manuscript;
    bool m_isFromTemplate = false;
    QHash<QString, QByteArray> m_webFiles;
};
