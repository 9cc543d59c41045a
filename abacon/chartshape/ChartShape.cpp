// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartShape.h"

#include "ChartEdit.h"
#include "ChartPainter.h"
#include "ChartReader.h"
#include "LocalTable.h"

#include <Cell.h>
#include <KLocalizedString>
#include <QDateTime>
#include <QPainter>
#include <QtMath>
#include <Region.h>
#include <Sheet.h>
#include <SheetAccessModel.h>
#include <VyDocumentResourceManager.h>
#include <VyShapeLoadingContext.h>
#include <VyUndoCommand.h>
#include <VyUndoStack.h>

using namespace Orvanta::Abacon;

namespace
{
class ChartCommand : public VyUndoCommand
{
public:
    ChartCommand(ChartShape *chart, const QByteArray &content)
        : VyUndoCommand(i18nc("(qtundo-format)", "Change Chart Data"))
        , m_chart(chart)
        , m_before(chart->content())
        , m_after(content)
    {
    }

    void redo() override { m_chart->setContent(m_after); }
    void undo() override { m_chart->setContent(m_before); }

private:
    ChartShape *m_chart;
    QByteArray m_before, m_after;
};

double number(const QVariant &value)
{
    if (value.type() == QVariant::DateTime) { // days, as in cells
        const QDateTime time = value.toDateTime();
        return QDate(1899, 12, 30).daysTo(time.date()) + time.time().msecsSinceStartOfDay() / 86400000.0;
    }
    return value.type() == QVariant::Double ? value.toDouble() : qQNaN();
}

/// For series that have no name.
QString nameOfCells(const QRect &range)
{
    if (range.isEmpty())
        return QString();
    return range.width() == 1 ? i18n("Column %1", Cell::columnName(range.left())) : i18n("Row %1", range.top());
}

QStringList addresses(const Chart &chart)
{
    QStringList addresses{chart.categoriesRange};
    for (const ChartSeries &series : chart.series)
        addresses += QStringList{series.valuesRange, series.nameRange} + series.domainRanges;
    addresses.removeDuplicates();
    return addresses;
}
}

const QString ChartShape::Id = "ChartShape";

ChartShape::ChartShape(VyDocumentResourceManager *documentResources)
    : m_documentResources(documentResources)
{
    setShapeId(Id);
    if (documentResources) {
        const auto sheets = documentResources->resource(SheetAccessModel::ResourceKey);
        m_ranges.setSheets(static_cast<SheetAccessModel *>(qvariant_cast<void *>(sheets)));
    }
    connect(&m_ranges, &SheetRanges::changed, this, &ChartShape::readAgain);
}

void ChartShape::readAgain()
{
    if (!m_chart)
        return; // nobody has seen it since the last change
    m_chart.reset();
    update();
}

// ---- Opening and saving

bool ChartShape::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    if (!VyMarkupShape::loadOdf(element, context))
        return false;
    // Its cells may be read only after it, but their rows may move before anybody looks at the chart.
    m_ranges.whenLoaded([this] { chart(); });
    return true;
}

QByteArray ChartShape::content() const
{
    const QByteArray content = objectPart("content.xml");
    const QHash<QString, QString> moved = m_ranges.moved();
    if (moved.isEmpty())
        return content;
    ChartEdit edit(content);
    edit.moveRanges(moved);
    return edit.content();
}

void ChartShape::setContent(const QByteArray &content)
{
    setObjectPart("content.xml", content);
    m_ranges.setAddresses({});
    m_chart.reset();
    chart();
    shapeChanged(ContentChanged);
    update();
}

void ChartShape::saveOdf(VyShapeSavingContext &context) const
{
    const QByteArray asRead = exchangeContent(content());
    VyMarkupShape::saveOdf(context);
    exchangeContent(asRead);
}

QByteArray ChartShape::exchangeContent(const QByteArray &content) const
{
    const QByteArray before = objectPart("content.xml");
    setObjectPart("content.xml", content);
    return before;
}

// ---- Data

void ChartShape::useSheetModel(QAbstractItemModel *sheets)
{
    m_ranges.setSheets(sheets);
}

void ChartShape::setDataArea(const QString &area, bool firstRowIsLabel, bool firstColumnIsLabel, Qt::Orientation dataDirection)
{
    const Region region = m_ranges.region(area);
    if (!region.isValid() || !region.isContiguous())
        return;
    ChartEdit edit(content());
    if (!edit.setDataArea(region, firstRowIsLabel, firstColumnIsLabel, dataDirection))
        return;
    auto *const command = new ChartCommand(this, edit.content());
    if (m_documentResources && m_documentResources->undoStack()) {
        m_documentResources->undoStack()->push(command);
    } else {
        command->redo();
        delete command;
    }
}

const Chart &ChartShape::chart()
{
    if (m_chart)
        return *m_chart;
    VyXmlDocument content, styles;
    content.setContent(objectPart("content.xml"), true);
    styles.setContent(objectPart("styles.xml"), true);
    m_chart = std::make_unique<Chart>(ChartReader(content, styles, [this](const QString &name) { return objectPart(name); }).read());
    m_ranges.setAddresses(addresses(*m_chart));

    const LocalTable table(content);
    const auto cells = [&](const QString &address, Qt::ItemDataRole role) {
        return m_ranges.contains(address) ? m_ranges.cells(address, role) : table.cells(address, role);
    };
    const auto numbers = [&](const QString &address) {
        const QVector<QVariant> values = cells(address, Qt::EditRole);
        QVector<double> numbers(values.size());
        std::transform(values.begin(), values.end(), numbers.begin(), number);
        return numbers;
    };
    const auto texts = [&](const QString &address) {
        QStringList texts;
        for (const QVariant &text : cells(address, Qt::DisplayRole))
            texts.append(text.toString());
        return texts;
    };
    m_chart->categories = texts(m_chart->categoriesRange);
    for (ChartSeries &series : m_chart->series) {
        series.name = series.nameRange.isEmpty() ? nameOfCells(m_ranges.region(series.valuesRange).firstRange()) : texts(series.nameRange).join(' ');
        series.values = numbers(series.valuesRange);
        for (const QString &range : qAsConst(series.domainRanges))
            series.domains.append(numbers(range));
        series.style.followCells([this, range = series.valuesRange](double number) { return m_ranges.text(range, number); });
    }
    for (ChartAxis &axis : m_chart->axes) {
        const auto isOnAxis = [&](const ChartSeries &series) { return series.isSecondary == axis.isSecondary; };
        const auto first = std::find_if(m_chart->series.begin(), m_chart->series.end(), isOnAxis);
        if (axis.dimension == "y" && first != m_chart->series.end() && !m_chart->plotStyle.is("percentage"))
            axis.style.followCells([this, range = first->valuesRange](double number) { return m_ranges.text(range, number); });
    }
    return *m_chart;
}

// ---- Painting

void ChartShape::paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    painter.save();
    applyConversion(painter, converter);
    const bool isPainted = paintChart(painter, size());
    painter.restore();
    if (!isPainted)
        VyMarkupShape::paint(painter, converter, context);
}

bool ChartShape::paintChart(QPainter &painter, const QSizeF &size)
{
    if (!ChartPainter::canPaint(chart()))
        return false;
    ChartPainter(*m_chart, painter, size).paint();
    return true;
}
