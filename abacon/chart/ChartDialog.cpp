// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartDialog.h"

#include "ChartDatabaseSelector.h"

#include <ChartShape.h>
#include <VyCanvasResourceManager.h>
#include <VyShapeFactoryBase.h>
#include <VyShapePaintingContext.h>
#include <VyShapeRegistry.h>
#include <VyViewConverter.h>

#include <KLocalizedString>

#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QTabWidget>
#include <QtMath>

using namespace Orvanta::Abacon;

namespace
{
/// The chart as large as it fits.
class ChartPreview : public QWidget
{
public:
    explicit ChartPreview(ChartShape *chart)
        : m_chart(chart)
    {
        setMinimumSize(360, 240);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), Qt::white);
        // Fits the chart into the widget with its proportions kept and centres it: a chart of 400
        // by 200 in 360 by 240 becomes 360 by 180, so the scale is 0.9 and 30 pixels stay free
        // above and below.
        const QSizeF size = m_chart->size().scaled(this->size(), Qt::KeepAspectRatio);
        // The lower bound of 1 keeps a chart without width from causing a division by zero.
        const double scale = size.width() / qMax(1.0, m_chart->size().width());
        painter.translate((width() - size.width()) / 2, (height() - size.height()) / 2);
        VyShapePaintingContext context;
        m_chart->paint(painter, VyViewConverter(scale, scale), context);
    }

private:
    ChartShape *const m_chart;
};
}

// The dialog and its preview keep the bare pointer to the draft, so the draft must outlive both.
// Content and design are taken first, because createLook() fills its widgets from m_design and
// showChoice() returns to m_original.
ChartDialog::ChartDialog(ChartShape *draft, VyCanvasResourceManager *canvasResources, QWidget *parent)
    : QDialog(parent)
    , m_draft(draft)
    , m_original(draft->content())
    , m_design(draft->design())
    , m_preview(new ChartPreview(draft))
    , m_problem(new QLabel)
{
    setWindowTitle(i18nc("@title:window", "Chart"));
    auto *const pages = new QTabWidget;
    pages->addTab(createLook(), i18n("Chart"));
    const VyShapeFactoryBase *const factory = VyShapeRegistry::instance()->value(draft->shapeId());
    const QList<VyShapeConfigFactoryBase *> panels = factory ? factory->optionPanels() : QList<VyShapeConfigFactoryBase *>();
    for (VyShapeConfigFactoryBase *panel : panels) {
        if (!panel->showForShapeType(draft->shapeId()))
            continue;
        VyShapeConfigWidgetBase *const page = panel->createPage(draft);
        page->setCanvasResourceManager(canvasResources);
        pages->addTab(page, panel->pageName());
        if (auto *const cells = qobject_cast<ChartDatabaseSelector *>(page)) {
            m_cells = cells;
            connect(cells, &ChartDatabaseSelector::edited, this, [this, cells] {
                const ChartCells chosen = cells->cells();
                // An empty area leaves the former choice in place, so the preview keeps the last
                // usable cells while problem() can still tell what is wrong with the new ones.
                if (!chosen.area.isEmpty())
                    m_chosenCells = chosen;
                showChoice();
            });
        }
    }

    auto *const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto *const layout = new QGridLayout(this);
    layout->addWidget(pages, 0, 0, 2, 1);
    layout->addWidget(m_preview, 0, 1);
    layout->addWidget(m_problem, 1, 1);
    layout->addWidget(buttons, 2, 0, 1, 2);
    layout->setColumnStretch(1, 1);
    layout->setRowStretch(0, 1);
    m_problem->setWordWrap(true);
    m_problem->setObjectName("problem");
    showProblem();
}

// Rebuilds the draft from its first content, then lays the design and any chosen cells over it.
// The content must come first, since setting it later would undo the other two. Without chosen
// cells the draft keeps the ranges of the first content.
void ChartDialog::showChoice()
{
    m_draft->setContent(m_original);
    m_draft->setDesign(m_design);
    if (!m_chosenCells.area.isEmpty())
        m_draft->setCells(m_chosenCells);
    showProblem();
    m_preview->update();
}

void ChartDialog::showProblem()
{
    m_problem->setText(problem());
}

// Looks for cells that cannot be found, then for a chart without any finite number, then for too
// few series of stock prices. Only the first reason is told, and a null string clears the label.
QString ChartDialog::problem() const
{
    if (m_cells && !m_cells->namesCells())
        return i18n("There are no such cells.");
    const Chart &chart = m_draft->chart();
    // Missing values are stored as not a number, so they don't count here; a chart without series
    // fails the test as well.
    const auto hasNumbers = [](const ChartSeries &series) { return std::any_of(series.values.begin(), series.values.end(), [](double value) { return qIsFinite(value); }); };
    if (std::none_of(chart.series.begin(), chart.series.end(), hasNumbers))
        return i18n("The cells hold no numbers.");
    if (chart.chartClass == "stock" && chart.series.size() < 3)
        return i18n("Stock prices need three numbers a day: the lowest, the highest and the last one.");
    return QString();
}

QWidget *ChartDialog::createKinds()
{
    auto *const kinds = new QListWidget;
    kinds->setIconSize(QSize(16, 16)); // the theme has some in other sizes
    kinds->setObjectName("kinds");
    for (const ChartKind &kind : ChartKind::all()) {
        auto *const item = new QListWidgetItem(QIcon::fromTheme(kind.icon), kind.name, kinds);
        item->setData(Qt::UserRole, kind.word);
        // Selected before the signal is connected, so that opening the dialog doesn't count as a
        // change.
        if (m_design.kind == QLatin1String(kind.word))
            kinds->setCurrentItem(item);
    }
    connect(kinds, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem *item) {
        change(&ChartDesign::kind, item->data(Qt::UserRole).toString());
    });
    return kinds;
}

QWidget *ChartDialog::createLook()
{
    auto *const title = new QLineEdit(m_design.title);
    title->setObjectName("title");
    connect(title, &QLineEdit::textEdited, this, [this](const QString &text) { change(&ChartDesign::title, text); });

    auto *const legend = new QComboBox;
    legend->setObjectName("legend");
    const QPair<QString, QString> places[] = {{i18n("None"), QString()}, {i18n("Right"), "end"}, {i18n("Left"), "start"}, {i18n("Top"), "top"}, {i18n("Bottom"), "bottom"}};
    for (const auto &[name, word] : places)
        legend->addItem(name, word);
    // Any other place in the chart gets an entry with its own word, so that findData() below finds
    // a row and choosing the entry again writes back the same word.
    if (legend->findData(m_design.legend) < 0)
        legend->addItem(i18nc("place of a chart's legend", "In a Corner"), m_design.legend);
    legend->setCurrentIndex(legend->findData(m_design.legend));
    connect(legend, QOverload<int>::of(&QComboBox::activated), this, [this, legend] { change(&ChartDesign::legend, legend->currentData().toString()); });

    auto *const page = new QWidget;
    auto *const layout = new QFormLayout(page);
    layout->addRow(createKinds());
    layout->addRow(i18n("Title:"), title);
    layout->addRow(i18n("Legend:"), legend);
    return page;
}

// The pointer to member lets one method serve kind, title and legend. Each call, thus each typed
// letter of the title, rebuilds the draft through showChoice().
void ChartDialog::change(QString ChartDesign::*part, const QString &value)
{
    m_design.*part = value;
    showChoice();
}
