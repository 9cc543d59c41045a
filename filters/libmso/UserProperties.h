// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QString>
#include <QVector>

class VyXmlWriter;

/// A fact that the user of a document has noted beside title and author.
struct UserProperty {
    QString name;
    const char *type; ///< As ODF calls it.
    QString value;
};

/// From the stream "DocumentSummaryInformation".
QVector<UserProperty> readUserProperties(const QByteArray &summary);

/// Into the metadata of a document.
void writeUserProperties(const QVector<UserProperty> &properties, VyXmlWriter &writer);
