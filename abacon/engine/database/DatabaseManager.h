// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QObject>

class VyXmlElement;
class VyXmlWriter;

namespace Orvanta::Abacon
{
class Map;
class Region;

/// Names, reads and writes the database ranges of a workbook; the ranges themselves are cell data of its sheets.
class ABACONODF_EXPORT DatabaseManager : public QObject
{
    Q_OBJECT

public:
    explicit DatabaseManager(const Map *map);
    ~DatabaseManager() override;

    QString createUniqueName() const; ///< one that no range of the workbook has

    Region namedRange(const QString &name) const; ///< empty when no range has the name

    bool loadOdf(const VyXmlElement &body); ///< false when some range could not be read
    void saveOdf(VyXmlWriter &writer) const;

private:
    const Map *const m_map;
    mutable int m_lastNumber = 0;
};
}
