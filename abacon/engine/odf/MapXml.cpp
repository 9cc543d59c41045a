// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Map.h"

#include "CalculationSettings.h"
#include "DocBase.h"
#include "LoadingInfo.h"
#include "NamedAreaManager.h"
#include "RowColumnFormat.h"
#include "Sheet.h"
#include "StyleManager.h"

#include <VyXmlElement.h>

#include <KLocalizedString>

#include <QDomDocument>
#include <QPointF>

namespace Orvanta::Abacon
{
// Turns a map with its settings, names, styles and sheets into XML and back. Saving hangs the
// parts that concern the whole document on the root element and returns the map element, which the
// caller still has to insert. Loading creates and names the sheets first, then fills them, and
// then restores protection and the initial view. The loading flag is set before the first check
// and is cleared on each way out, whether loading succeeds or fails.
QDomElement Map::save(QDomDocument &doc)
{
    QDomElement root = doc.documentElement();
    root.appendChild(calculationSettings()->locale()->save(doc));
    root.appendChild(namedAreaManager()->saveXML(doc));

    QDomElement defaults = doc.createElement("defaults");
    defaults.setAttribute("row-height", defaultRowFormat()->height());
    defaults.setAttribute("col-width", defaultColumnFormat()->width());
    root.appendChild(defaults);
    root.appendChild(styleManager()->save(doc));

    QDomElement map = doc.createElement("map");
    if (isProtected()) {
        QByteArray digest;
        password(digest);
        map.setAttribute("protected", QString::fromLatin1(digest.toBase64()));
    }
    for (Sheet *sheet : sheetList()) {
        // A null element from a sheet ends the saving and is handed on, so the caller can tell the
        // failure by isNull().
        const QDomElement table = sheet->saveXML(doc);
        if (table.isNull())
            return table;
        map.appendChild(table);
    }
    return map;
}

bool Map::loadXML(const VyXmlElement &map)
{
    const auto fail = [this](const QString &message) {
        if (doc())
            doc()->setErrorMessage(message);
        setLoading(false);
        return false;
    };
    setLoading(true);
    if (!map.hasChildNodes())
        return fail(i18n("This document has no sheets (tables)."));

    // All sheets have their names before the first formula is read.
    QList<QPair<VyXmlElement, Sheet *>> tables;
    for (VyXmlElement table = map.firstChildElement("table"); !table.isNull(); table = table.nextSiblingElement("table")) {
        QString name;
        if (!loadingInfo()->loadTemplate()) {
            name = table.attribute("name");
            if (name.isEmpty())
                return fail(i18n("Invalid document. Sheet name is empty."));
            // Each suffix is put on the name from the file, not on the last attempt: a third
            // "Data" becomes "Data_2", not "Data_1_2".
            for (int i = 1; findSheet(name); ++i)
                name = table.attribute("name") + '_' + QString::number(i);
        }
        tables.append({table, addNewSheet(name)});
    }
    for (const auto &table : qAsConst(tables)) {
        if (!table.second->loadXML(table.first)) {
            setLoading(false);
            return false;
        }
    }
    loadXmlProtection(map);

    if (Sheet *activeSheet = findSheet(map.attribute("activeTable"))) {
        loadingInfo()->setInitialActiveSheet(activeSheet);
        loadingInfo()->setCursorPosition(activeSheet, QPoint(map.attribute("markerColumn").toInt(), map.attribute("markerRow").toInt()));
        loadingInfo()->setScrollingOffset(activeSheet, QPointF(map.attribute("xOffset").toDouble(), map.attribute("yOffset").toDouble()));
    }
    setLoading(false);
    return true;
}
}
