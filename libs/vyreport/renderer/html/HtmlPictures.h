// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QSet>
#include <QString>

class OROPrimitive;

/// The pictures beside a page of HTML, in a folder named after it.
class HtmlPictures
{
public:
    /// Of the page, which needn't exist yet.
    explicit HtmlPictures(const QString &htmlFile);

    /// The element that shows the picture; empty if there is none. Equal pictures are stored once.
    QString element(const OROPrimitive &primitive, int section, int index);
    bool hasFailed() const { return m_hasFailed; }

    /// Of an earlier page of the same name.
    void removeOthers(const QString &publishedHtmlFile) const;

private:
    QString save(const QImage &picture, const QString &wantedName);

    QString m_folder;
    QHash<qint64, QString> m_names; // by the pictures' keys
    QSet<QString> m_usedNames;
    bool m_hasFailed = false;
};
