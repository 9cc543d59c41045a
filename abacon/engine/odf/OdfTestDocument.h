// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocBase.h"
#include "Map.h"
#include "Sheet.h"

#include <VyOdf.h>
#include <VyStore.h>
#include <VyXmlNS.h>

#include <QTemporaryDir>

#include <memory>

namespace Orvanta::Abacon
{
/// Packages for tests: written from a few elements, opened, saved and read.
class OdfTestDocument
{
public:
    /// A path for a file that goes with this object.
    QString path(const QString &name) const { return m_folder.filePath(name); }

    /// A package whose body and automatic styles are these elements.
    QString write(const QByteArray &body, const QByteArray &automaticStyles = QByteArray(), const QByteArray &settings = QByteArray(),
                  const QByteArray &styles = QByteArray()) const
    {
        static const QByteArray namespaces = [] {
            QByteArray declarations;
            for (const QString &uri : {VyXmlNS::office, VyXmlNS::table, VyXmlNS::text, VyXmlNS::style, VyXmlNS::number, VyXmlNS::fo, VyXmlNS::draw,
                                       VyXmlNS::svg, VyXmlNS::xlink, VyXmlNS::dc, VyXmlNS::config, VyXmlNS::form})
                declarations += QByteArray(" xmlns:") + VyXmlNS::prefix(uri) + "='" + uri.toUtf8() + "'";
            return declarations;
        }();
        const QString file = path("made.ods");
        const std::unique_ptr<VyStore> store(VyStore::createStore(file, VyStore::Write, VyOdf::mimeType(VyOdf::Spreadsheet)));
        store->addDataToFile("<office:document-content" + namespaces + "><office:automatic-styles>" + automaticStyles
                                 + "</office:automatic-styles><office:body>" + body + "</office:body></office:document-content>",
                             "content.xml");
        if (!settings.isEmpty()) {
            store->addDataToFile("<office:document-settings" + namespaces + "><office:settings>" + settings + "</office:settings></office:document-settings>",
                                 "settings.xml");
        }
        if (!styles.isEmpty())
            store->addDataToFile("<office:document-styles" + namespaces + ">" + styles + "</office:document-styles>", "styles.xml");
        store->finalize();
        return file;
    }

    /// The same with one sheet of these rows.
    QString writeRows(const QByteArray &rows, const QByteArray &automaticStyles = QByteArray()) const
    {
        return write("<office:spreadsheet><table:table table:name='Sheet1'>" + rows + "</table:table></office:spreadsheet>", automaticStyles);
    }

    static QByteArray read(const QString &file, const QString &entry = "content.xml")
    {
        QByteArray data;
        const std::unique_ptr<VyStore> store(VyStore::createStore(file, VyStore::Read));
        store->extractFile(entry, data);
        return data;
    }

private:
    QTemporaryDir m_folder;
};
}
