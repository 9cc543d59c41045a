// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OfficeCells.h"

#include "CopiedCells.h"

#include <DocBase.h>
#include <Limits.h>
#include <Map.h>
#include <Region.h>
#include <Sheet.h>

#include <VyAhead.h>
#include <VyOasisSettings.h>
#include <VyOdfReadStore.h>
#include <VyProgressUpdater.h>
#include <VyStore.h>
#include <VyXmlDocument.h>

#include <QBuffer>
#include <QMimeData>

#include <algorithm>

namespace Orvanta::Abacon
{
/// Of what some programs offer only the beginning is always the same: the name of their format follows.
static QString packageType(const QMimeData *data)
{
    const QStringList formats = data ? data->formats() : QStringList();
    const auto found = std::find_if(formats.begin(), formats.end(), [](const QString &format) {
        return format == "application/vnd.oasis.opendocument.spreadsheet" || format.startsWith("application/x-openoffice-embed-source-xml");
    });
    return found == formats.end() ? QString() : *found;
}

/// The cells stand where they stood in their workbook, and the view begins with the first one.
static QRect copiedCells(const Sheet *sheet, const VyXmlDocument &settingsDoc)
{
    QPoint first(1, 1);
    if (!settingsDoc.isNull()) {
        const auto view = VyOasisSettings(settingsDoc).itemSet("view-settings").indexedMap("Views").entry(0);
        first += QPoint(view.parseConfigItemInt("PositionLeft"), view.parseConfigItemInt("PositionTop"));
    }
    const QRect used = sheet->printedArea();
    return used.isNull() || used.contains(first) ? QRect(first, used.isNull() ? first : used.bottomRight()) : used;
}

bool hasOfficeCells(const QMimeData *data)
{
    return !packageType(data).isEmpty();
}

std::shared_ptr<const CopiedCells> readOfficeCells(const QMimeData *data, Map *map)
{
    QByteArray bytes = data->data(packageType(data));
    QBuffer buffer(&bytes);
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Read));
    if (!store || store->bad())
        return nullptr;
    VyOdfReadStore package(store.get());
    DocBase document;
    VyProgressUpdater progress;
    progress.setWatch([map](int percent) { return !map || map->mayGoOn(percent, 100); });
    document.setProgressUpdater(&progress);
    QString message;
    const bool isParsed = answerOf([&] { return package.loadAndParse(message); }, [&] { progress.mayGoOn(); });
    if (!isParsed || !progress.mayGoOn() || !document.loadOdf(package) || document.map()->count() == 0)
        return nullptr;
    Sheet *const sheet = document.map()->sheet(0);
    return std::make_shared<const CopiedCells>(Region(copiedCells(sheet, package.settingsDoc()), sheet));
}
}
