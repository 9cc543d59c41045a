// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ChartSource.h"
#include "abaconcharts_export.h"

#include <functional>
#include <QDomDocument>
#include <QHash>
#include <QVariant>

/// What people choose of a chart's look, in the words of its document.
struct ChartDesign {
    QString kind; ///< "bar", "line", …
    QString title;
    QString legend; ///< Where it stands: "end", "bottom", …; empty for none.

    bool operator==(const ChartDesign &other) const { return kind == other.kind && title == other.title && legend == other.legend; }
};

/// Changes a chart document, and leaves all else as it was written.
class ABACONCHARTS_EXPORT ChartEdit
{
public:
    explicit ChartEdit(const QByteArray &content);
    /// Byte for byte the same if nothing has changed.
    QByteArray content() const;

    /// From the address that is written to another. What shows cells that are gone, without an address, goes as well.
    void moveRanges(const QHash<QString, QString> &moved);

    ChartSource source() const;
    /// False, and nothing changed, if there is nothing to show.
    bool setSource(const ChartSource &source);

    ChartDesign design() const;
    void setDesign(const ChartDesign &design); ///< Writes only what differs.

    /// Puts the cells into a table of the document's own, for places where no workbook is around it.
    using Cells = std::function<QVector<QVariant>(const QString &address, Qt::ItemDataRole role)>;
    void takeCellsAlong(const Cells &cells);
    /// The same for the look of their numbers, which axes and labels share; null for plain ones. The cells are still those of the workbook.
    void takeFormatsAlong(const std::function<QDomDocument(const QString &address)> &dataStyles);

private:
    QString kind() const;
    QDomElement plotArea() const;
    void setDataPlace(const QString &place);
    void writeSeries(QDomElement series, const ChartSource &source, int number);
    void writeCategories(const QString &address);
    void setKind(const QString &kind);
    void setTitle(const QString &title);
    void setLegend(const QString &position);
    void setLook(QDomElement series, int number);
    QDomElement ownStyle(QDomElement part, const QString &baseName);

    const QByteArray m_original;
    QDomDocument m_document;
    QDomElement m_chart;
    QByteArray m_begin; // the document as we would write it
};
