// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartDatabaseSelector.h"

#include "Selection.h"

#include <ChartShape.h>
#include <DocBase.h>
#include <Map.h>
#include <Sheet.h>
#include <SheetAccessModel.h>

#include <VyCanvasResourceManager.h>
#include <VyChart.h>
#include <VyShape.h>
#include <VyShapeFactoryBase.h>
#include <VyShapeRegistry.h>

#include <KLocalizedString>

#include <QApplication>
#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QRadioButton>

using namespace Orvanta::Abacon;

ChartDatabaseSelector::ChartDatabaseSelector()
{
    setObjectName("ChartDatabaseSelector");
    setWindowTitle(i18n("Database Selector"));

    auto *const area = new QGroupBox(i18n("Data Area"));
    auto *const form = new QFormLayout(area);
    m_cellRegion = new QLineEdit;
    m_cellRegion->setObjectName("m_cellRegion");
    m_firstRowAsLabel = new QCheckBox(i18n("First row as label"));
    m_firstRowAsLabel->setObjectName("m_firstRowAsLabel");
    m_firstColumnAsLabel = new QCheckBox(i18n("First column as label"));
    m_firstColumnAsLabel->setObjectName("m_firstColumnAsLabel");
    form->addRow(i18n("Area:"), m_cellRegion);
    form->addRow(m_firstRowAsLabel);
    form->addRow(m_firstColumnAsLabel);

    auto *const format = new QGroupBox(i18n("Data Format"));
    m_dataInRows = new QRadioButton(i18n("Data sets in rows"));
    m_dataInRows->setObjectName("m_dataInRows");
    m_dataInColumns = new QRadioButton(i18n("Data sets in columns"));
    m_dataInColumns->setObjectName("m_dataInColumns");
    m_dataInColumns->setChecked(true);
    auto *const directions = new QVBoxLayout(format);
    directions->addWidget(m_dataInRows);
    directions->addWidget(m_dataInColumns);

    auto *const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(area);
    layout->addWidget(format);
    layout->addStretch();

    connect(m_cellRegion, &QLineEdit::textEdited, this, &ChartDatabaseSelector::edited);
    for (const QAbstractButton *button : std::initializer_list<QAbstractButton *>{m_firstRowAsLabel, m_firstColumnAsLabel, m_dataInRows, m_dataInColumns})
        connect(button, &QAbstractButton::clicked, this, &ChartDatabaseSelector::edited);
}

void ChartDatabaseSelector::loadFromShape(VyShape *shape)
{
    if (auto *const object = dynamic_cast<QObject *>(shape))
        m_chart = qobject_cast<VyChart::ChartInterface *>(object);
    // A chart that names cells goes on to show them, unless somebody wants others.
    const auto *const chart = dynamic_cast<const ChartShape *>(shape);
    m_isForNewCells = !chart || ChartEdit(chart->content()).source().lines.isEmpty();
    if (!m_isForNewCells)
        show(chart->cells());
}

void ChartDatabaseSelector::showEvent(QShowEvent *event)
{
    if (canvasResourceManager())
        m_selection = static_cast<Selection *>(canvasResourceManager()->resource(VyCanvasResourceManager::CellSelection).value<void *>());
    if (m_isForNewCells && m_selection)
        m_cellRegion->setText(m_selection->name());
    VyShapeConfigWidgetBase::showEvent(event);
}

void ChartDatabaseSelector::show(const ChartCells &cells)
{
    m_cellRegion->setText(cells.area.name());
    m_firstRowAsLabel->setChecked(cells.firstRowIsLabel);
    m_firstColumnAsLabel->setChecked(cells.firstColumnIsLabel);
    (cells.direction == Qt::Horizontal ? m_dataInRows : m_dataInColumns)->setChecked(true);
}

Region ChartDatabaseSelector::region() const
{
    Sheet *const sheet = m_selection ? m_selection->activeSheet() : nullptr;
    return sheet ? Region(m_cellRegion->text(), sheet->map(), sheet) : Region();
}

ChartCells ChartDatabaseSelector::cells() const
{
    return {region(), m_firstRowAsLabel->isChecked(), m_firstColumnAsLabel->isChecked(), m_dataInRows->isChecked() ? Qt::Horizontal : Qt::Vertical};
}

bool ChartDatabaseSelector::namesCells() const
{
    const bool isUnseen = !m_selection; // it holds what the chart shows
    return isUnseen || m_cellRegion->text().trimmed().isEmpty() || region().isValid();
}

void ChartDatabaseSelector::applyToShape()
{
    const Region region = this->region();
    if (!m_chart || !region.isValid())
        return;
    const Sheet *const sheet = m_selection->activeSheet();
    if (!sheet->doc())
        return;
    m_chart->useSheetModel(sheet->doc()->sheetAccessModel());
    const ChartCells cells = this->cells();
    m_chart->setDataArea(region.saveOdf(), cells.firstRowIsLabel, cells.firstColumnIsLabel, cells.direction);
}

VyShapeConfigWidgetBase *ChartDatabaseSelectorFactory::createPage(VyShape *shape)
{
    auto *const page = new ChartDatabaseSelector;
    page->loadFromShape(shape);
    return page;
}

QString ChartDatabaseSelectorFactory::pageName() const
{
    return i18n("Database");
}

bool ChartDatabaseSelectorFactory::showForShapeType(const QString &shapeId) const
{
    return shapeId == "ChartShape";
}

void Orvanta::Abacon::offerChartDataArea()
{
    VyShapeFactoryBase *const charts = VyShapeRegistry::instance()->value("ChartShape");
    if (!charts)
        return;
    QList<VyShapeConfigFactoryBase *> panels = charts->optionPanels();
    const bool isOffered = std::any_of(panels.begin(), panels.end(), [](auto *panel) { return dynamic_cast<ChartDatabaseSelectorFactory *>(panel); });
    if (!isOffered)
        charts->setOptionPanels(panels << new ChartDatabaseSelectorFactory(qApp));
}
