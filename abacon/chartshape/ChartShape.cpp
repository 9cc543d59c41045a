// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartShape.h"

#include "ChartEdit.h"
#include "ChartPainter.h"
#include "ChartReader.h"
#include "LocalTable.h"

#include <algorithm>
#include <Cell.h>
#include <KLocalizedString>
#include <numeric>
#include <QBuffer>
#include <QFile>
#include <QPaintEngine>
#include <QPainter>
#include <QtMath>
#include <Region.h>
#include <Sheet.h>
#include <SheetAccessModel.h>
#include <VyDocumentResourceManager.h>
#include <VyOdf.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyOdfWriteStore.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeSavingContext.h>
#include <VyStore.h>
#include <VyUndoCommand.h>
#include <VyUndoStack.h>
#include <VyXml.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

using namespace Orvanta::Abacon;

namespace
{
/// Keeps the document that isn't shown along with its cells: they may go and come back meanwhile.
class ChartCommand : public VyUndoCommand
{
public:
    // Keeps a chart as the parts of its document and reads a Chart from them when chart() is asked
    // for one. m_ranges follows the cells that the document names; when it reports a change,
    // readAgain drops m_chart and the next painting reads it anew. Edits are made by ChartEdit on
    // the content, and setContent puts the result in place; setDataArea tries them on a draft
    // first and makes a command of them. Where cells have moved, content() gives the new addresses
    // while the stored part keeps the old ones. For saving, the part is exchanged only while the
    // base class writes.
    ChartCommand(ChartShape *chart, const QByteArray &content)
        : VyUndoCommand(i18nc("(qtundo-format)", "Change Chart Data"))
        , m_chart(chart)
        , m_other{content, nullptr}
    {
    }

    // Redo and undo are the same swap: each leaves in m_other what the chart had before, content
    // and ranges together. m_other has no ranges until the first redo, when exchange() makes them.
    void redo() override { m_chart->exchange(m_other); }
    void undo() override { m_chart->exchange(m_other); }

private:
    ChartShape *m_chart;
    ChartShape::Document m_other;
};

/// For series that have no name.
QString nameOfCells(const QRect &range)
{
    if (range.isEmpty())
        return QString();
    // Values in B2:B9 are called after their column, values in B2:F2 after their row. A single
    // cell is one column wide and so counts as a column.
    return range.width() == 1 ? i18n("Column %1", Cell::columnName(range.left())) : i18n("Row %1", range.top());
}

QStringList addresses(const Chart &chart)
{
    QStringList addresses{chart.categoriesRange};
    for (const ChartSeries &series : chart.series)
        addresses += QStringList{series.valuesRange, series.nameRange} + series.domainRanges;
    // Series often share a range, such as the same domain; each address is needed once.
    addresses.removeDuplicates();
    return addresses;
}
}

const QString ChartShape::Id = "ChartShape";

std::unique_ptr<ChartShape> ChartShape::create(VyDocumentResourceManager *documentResources)
{
    // It is read as any other, so that nobody can tell it from charts in files.
    QBuffer buffer;
    const auto file = [](const char *name) {
        QFile file(QString(":/abaconcharts/newchart/") + name);
        file.open(QIODevice::ReadOnly);
        return file.readAll();
    };
    {
        // The block ends the life of the writing store before the buffer is read again.
        const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Write, VyOdf::mimeType(VyOdf::Graphics)));
        VyOdfWriteStore odfStore(store.get());
        VyXmlWriter *const manifest = odfStore.manifestWriter();
        store->addDataToFile(file("frame.xml"), "content.xml");
        store->addDataToFile(file("chart.xml"), "Object 1/content.xml");
        manifest->addManifestEntry("content.xml", "text/xml");
        // The type stands at the folder of the object: this tells that the object in it is a
        // chart.
        manifest->addManifestEntry("Object 1/", VyOdf::mimeType(VyOdf::Chart));
        manifest->addManifestEntry("Object 1/content.xml", "text/xml");
        odfStore.closeManifestWriter();
        store->finalize();
    }
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Read));
    VyOdfReadStore odfStore(store.get());
    QString message;
    odfStore.loadAndParse(message);
    VyOdfLoadingContext odfContext(odfStore.styles(), store.get());
    VyShapeLoadingContext context(odfContext, documentResources);
    const VyXmlElement body = VyXml::namedItemNS(odfStore.contentDoc().documentElement(), VyXmlNS::office, "body");
    auto chart = std::make_unique<ChartShape>(documentResources);
    // The frame has to be the first child of the body's first child, so frame.xml must keep this
    // form.
    chart->loadOdf(body.firstChildElement().firstChildElement(), context);
    return chart;
}

ChartShape::ChartShape(VyDocumentResourceManager *documentResources)
    : m_documentResources(documentResources)
    , m_ranges(std::make_unique<SheetRanges>())
{
    setShapeId(Id);
    // Drafts are made without resources, and draft() hands them the sheets itself.
    if (documentResources) {
        const auto sheets = documentResources->resource(SheetAccessModel::ResourceKey);
        m_ranges->setSheets(static_cast<SheetAccessModel *>(qvariant_cast<void *>(sheets)));
    }
    // The connection belongs to this one SheetRanges; exchange() has to renew it when it puts in
    // another.
    connect(m_ranges.get(), &SheetRanges::changed, this, &ChartShape::readAgain);
}

ChartShape::~ChartShape() = default;

void ChartShape::readAgain()
{
    if (!m_chart)
        return; // nobody has seen it since the last change
    // The chart is only dropped here, not read. Many changes in a row so cost one reading, when it
    // is next needed.
    m_chart.reset();
    update();
}

// ---- Opening and saving

bool ChartShape::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    if (!VyMarkupShape::loadOdf(element, context))
        return false;
    findCells();
    return true;
}

/// They may be read only after the chart, but their rows may move before anybody looks at it.
void ChartShape::findCells()
{
    m_ranges->whenLoaded([this] {
        // A chart read earlier had no cells yet, so it is dropped. Reading it now gives m_ranges
        // its addresses, and from then on they are followed.
        m_chart.reset();
        chart();
    });
}

QByteArray ChartShape::content() const
{
    const QByteArray content = objectPart("content.xml");
    const QHash<QString, QString> moved = m_ranges->moved();
    // If nothing has moved, the part is returned byte for byte, without going through ChartEdit.
    if (moved.isEmpty())
        return content;
    ChartEdit edit(content);
    edit.moveRanges(moved);
    return edit.content();
}

void ChartShape::setContent(const QByteArray &content)
{
    setObjectPart("content.xml", content);
    // The ranges start from nothing, as the new content names cells where they are now. chart()
    // then gives them the new addresses.
    m_ranges->setAddresses({});
    m_chart.reset();
    chart();
    shapeChanged(ContentChanged);
    update();
}

void ChartShape::exchange(Document &other)
{
    // A new command brings only content. It gets ranges on the same sheets, which chart() fills
    // below.
    if (!other.cells) {
        other.cells = std::make_unique<SheetRanges>();
        other.cells->setSheets(m_ranges->sheets());
    }
    // The ranges that leave live on in the command. Still connected, they would make this chart
    // read itself again for cells it no longer shows.
    disconnect(m_ranges.get(), nullptr, this, nullptr);
    std::swap(m_ranges, other.cells);
    connect(m_ranges.get(), &SheetRanges::changed, this, &ChartShape::readAgain);
    // The part is exchanged as it is stored, not as content() gives it: the moves since then are
    // kept in the ranges that went with it.
    other.content = exchangeContent(other.content);
    m_chart.reset();
    chart();
    shapeChanged(ContentChanged);
    update();
}

bool ChartShape::showsCellsOf(const Sheet *sheet) const
{
    return m_ranges->areOn(sheet);
}

void ChartShape::changeSheet(const Sheet *from, Sheet *to)
{
    const QHash<QString, QString> addresses = m_ranges->onOtherSheet(from, to);
    // No addresses to change: the document and the chart that was read stay untouched.
    if (addresses.isEmpty())
        return;
    ChartEdit edit(objectPart("content.xml"));
    edit.moveRanges(addresses);
    setContent(edit.content());
}

void ChartShape::saveOdf(VyShapeSavingContext &context) const
{
    // Only the stored part changes for the time of saving. m_chart and the ranges are left alone,
    // so nothing is read again or repainted.
    const QByteArray asRead = exchangeContent(contentFor(context));
    VyMarkupShape::saveOdf(context);
    exchangeContent(asRead);
}

QByteArray ChartShape::contentFor(const VyShapeSavingContext &context) const
{
    // Addresses are enough where the sheets come along. Only content for elsewhere has to bring
    // its cells with it.
    if (!context.isForElsewhere() || !m_ranges->map())
        return content();
    const auto copy = draft(); // its document names the cells where they are now
    ChartEdit edit(copy->content());
    // Percentages don't take the formats of their cells, just as chart() leaves them out for the y
    // axis.
    if (!copy->chart().plotStyle.is("percentage"))
        edit.takeFormatsAlong([&](const QString &address) { return copy->m_ranges->dataStyles(address); });
    // The addresses asked for here are those of the draft's content, so the draft has to answer,
    // not this chart with its older addresses.
    edit.takeCellsAlong([&](const QString &address, Qt::ItemDataRole role) { return copy->cells(address, role); });
    return edit.content();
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
    m_ranges->setSheets(sheets);
    findCells();
}

void ChartShape::setDataArea(const QString &area, bool firstRowIsLabel, bool firstColumnIsLabel, Qt::Orientation dataDirection)
{
    const Region region = m_ranges->region(area);
    const auto draft = this->draft();
    // All is tried on the draft, so an area that can't be used leaves this chart as it is.
    if (!region.isValid() || !draft->setCells({region, firstRowIsLabel, firstColumnIsLabel, dataDirection}))
        return;
    VyUndoCommand *const command = changeTo(*draft);
    // The same content again makes no command, and so no step to undo.
    if (!command)
        return;
    if (m_documentResources && m_documentResources->undoStack()) {
        m_documentResources->undoStack()->push(command);
    } else {
        // Without an undo stack the change is made once and can't be taken back.
        command->redo();
        delete command;
    }
}

std::unique_ptr<ChartShape> ChartShape::draft() const
{
    auto draft = std::make_unique<ChartShape>(nullptr);
    draft->copyFrom(*this);
    // The draft has ranges of its own on the same sheets, so setting its cells doesn't disturb
    // those of this chart.
    draft->m_ranges->setSheets(m_ranges->sheets());
    // content() and not the stored part: the draft begins with the addresses as they are now.
    draft->setContent(content());
    return draft;
}

VyUndoCommand *ChartShape::changeTo(const ChartShape &draft)
{
    const QByteArray content = draft.content();
    // Both sides come from content(), so cells that have merely moved don't count as a change.
    return content == this->content() ? nullptr : new ChartCommand(this, content);
}

bool ChartShape::setCells(const ChartCells &cells)
{
    // Content that already says the same is not written anew.
    if (cells == this->cells())
        return true;
    ChartEdit edit(content());
    // ChartEdit works on a copy of the content, so a refused source leaves the chart as it was.
    if (!edit.setSource(cells.source()))
        return false;
    setContent(edit.content());
    return true;
}

ChartCells ChartShape::cells() const
{
    ChartSource source = ChartEdit(content()).source();
    const auto canonical = [this](const QString &address) { // other programs write a cell as a range from itself to itself
        const Region region = m_ranges->region(address);
        // Writing a region of one rectangle anew gives the same text for both forms, so that
        // sources can be compared. Addresses with several rectangles, or none, stay as they were
        // written.
        return region.rects().size() == 1 ? Region(region.firstRange(), region.firstSheet()).saveOdf() : address;
    };
    source.categories = canonical(source.categories);
    for (ChartSource::Line &line : source.lines)
        line = {canonical(line.values), canonical(line.name)};
    return ChartCells::of(source, m_ranges->map());
}

ChartDesign ChartShape::design() const
{
    return ChartEdit(content()).design();
}

void ChartShape::setDesign(const ChartDesign &design)
{
    if (design == this->design())
        return;
    // The cells are read before the design changes and set again after it, so that a change of
    // kind doesn't lose any. Without an area there is nothing to set again.
    const ChartCells cells = this->cells(); // some kinds have no use for all of them
    ChartEdit edit(content());
    edit.setDesign(design);
    if (!cells.area.isEmpty())
        edit.setSource(cells.source());
    setContent(edit.content());
}

QVector<QVariant> ChartShape::cells(const QString &address, Qt::ItemDataRole role) const
{
    // Addresses that m_ranges doesn't have are looked up in the table that the chart's own
    // document brings along.
    if (!m_ranges->contains(address))
        return m_table->cells(address, role);
    if (address != m_chart->categoriesRange || m_chart->series.isEmpty())
        return m_ranges->cells(address, role);
    const QRect values = m_ranges->region(m_chart->series.first().valuesRange).firstRange();
    // Categories run in the direction of the values: five columns by one row is wider than high,
    // so horizontal. A single cell counts as vertical.
    return m_ranges->categories(address, values.width() > values.height() ? Qt::Horizontal : Qt::Vertical, role);
}

/// Those that are gone or hidden are not shown, nor does what is left take their places.
void ChartShape::forgetCellsOutOfSight()
{
    auto &series = m_chart->series;
    // A series goes if its values are gone or hidden, whatever its other ranges are.
    series.erase(std::remove_if(series.begin(), series.end(), [this](const ChartSeries &one) { return m_ranges->isGone(one.valuesRange) || m_ranges->isHidden(one.valuesRange); }), series.end());
    for (ChartSeries &one : series) {
        // Only the address of the name is cleared. chart() then uses the name written in the
        // document or, without one, the name of the cells.
        if (m_ranges->isGone(one.nameRange))
            one.nameRange.clear();
    }
    if (m_ranges->isGone(m_chart->categoriesRange))
        m_chart->categoriesRange.clear();
}

const Chart &ChartShape::chart()
{
    if (m_chart)
        return *m_chart;
    VyXmlDocument content, styles;
    content.setContent(objectPart("content.xml"), true);
    styles.setContent(objectPart("styles.xml"), true);
    // The picture shows the old chart and must not outlive it.
    m_picture = Picture();
    m_chart = std::make_unique<Chart>(ChartReader(content, styles, [this](const QString &name) { return objectPart(name); }).read());
    m_ranges->setShowsHiddenCells(m_chart->showsHiddenCells());
    // The addresses are collected while all series are still there. So cells of a hidden series
    // are followed as well, and the series can come back when they are shown.
    m_ranges->setAddresses(addresses(*m_chart));

    m_table = std::make_unique<LocalTable>(content);
    // This needs the addresses set above, and comes before any cells are read, so that nothing is
    // read for series that go.
    forgetCellsOutOfSight();

    // Cells on sheets give their numbers directly; those of the local table come as variants and
    // are converted one by one.
    const auto numbers = [&](const QString &address) {
        if (m_ranges->contains(address))
            return m_ranges->numbers(address);
        const QVector<QVariant> values = cells(address, Qt::EditRole);
        QVector<double> numbers(values.size());
        std::transform(values.begin(), values.end(), numbers.begin(), ChartSeries::number);
        return numbers;
    };
    const auto places = [&](const QString &address, int count) {
        QVector<double> places = address.isEmpty() ? QVector<double>() : numbers(address);
        // With 3 texts and 4 values the places are 1, 2, 3, 4. One finite number is enough to keep
        // the list as it is, with its gaps.
        if (std::none_of(places.begin(), places.end(), [](double place) { return qIsFinite(place); })) { // texts, or nothing: they are counted
            places.resize(qMax(count, places.size()));
            std::iota(places.begin(), places.end(), 1);
        }
        return places;
    };
    const auto texts = [&](const QString &address) {
        QStringList texts;
        for (const QVariant &text : cells(address, Qt::DisplayRole))
            texts.append(text.toString());
        return texts;
    };
    m_chart->categories = texts(m_chart->categoriesRange);
    for (ChartSeries &series : m_chart->series) {
        // Cells come first, then the name in the document, then the column or row of the values. A
        // name over several cells is joined with spaces.
        if (!series.nameRange.isEmpty())
            series.name = texts(series.nameRange).join(' ');
        else if (series.name.isEmpty())
            series.name = nameOfCells(m_ranges->region(series.valuesRange).firstRange());
        series.values = numbers(series.valuesRange);
        // Bubbles have two domains: the first is taken as plain numbers, the second as places.
        // Other series have their places in the first, and isBubble serves as the index, 0 or 1.
        // In both cases the places come last in series.domains.
        const bool isBubble = series.chartClass == "bubble";
        if (isBubble)
            series.domains.append(numbers(series.domainRanges.value(0)));
        if (isBubble || !series.domainRanges.isEmpty())
            series.domains.append(places(series.domainRanges.value(isBubble), series.values.size()));
        series.style.followCells([this, range = series.valuesRange](double number) { return m_ranges->text(range, number); });
    }
    for (ChartAxis &axis : m_chart->axes) {
        // The x axis takes its number format from the last domain of the first series, as that is
        // the one with the places.
        const QStringList domains = m_chart->series.value(0).domainRanges;
        if (axis.dimension == "x" && !domains.isEmpty())
            axis.style.followCells([this, range = domains.last()](double number) { return m_ranges->text(range, number); });
        // The first series on the same y axis lends it the format of its cells. With percentages
        // the axis shows shares, which that format wouldn't suit.
        const auto isOnAxis = [&](const ChartSeries &series) { return series.isSecondary == axis.isSecondary; };
        const auto first = std::find_if(m_chart->series.begin(), m_chart->series.end(), isOnAxis);
        if (axis.dimension == "y" && first != m_chart->series.end() && !m_chart->plotStyle.is("percentage"))
            axis.style.followCells([this, range = first->valuesRange](double number) { return m_ranges->text(range, number); });
    }
    return *m_chart;
}

// ---- Painting

void ChartShape::paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    painter.save();
    applyConversion(painter, converter);
    // The kept picture is tried first, then painting the chart itself. What neither can do is left
    // to the base class, after the painter has been restored.
    const bool isPainted = paintPicture(painter) || paintChart(painter, size());
    painter.restore();
    if (!isPainted)
        VyMarkupShape::paint(painter, converter, context);
}

/// The picture of last time, for everything that is painted around the chart, or moves under it. False where it takes no picture.
bool ChartShape::paintPicture(QPainter &painter)
{
    constexpr int manyPoints = 2000;
    constexpr double mostPixels = 4e6;
    constexpr int margin = 4;
    const QTransform toDevice = painter.deviceTransform();
    const QSizeF pixels = toDevice.mapRect(QRectF(QPointF(), size())).size();
    const QVector<ChartSeries> &series = chart().series;
    const int points = std::accumulate(series.begin(), series.end(), 0, [](int sum, const ChartSeries &one) { return sum + one.values.size(); });
    const bool isOnScreen = painter.paintEngine() && painter.paintEngine()->type() == QPaintEngine::Raster;
    // A picture is worth it only for many points, and only where its pixels fit the device one to
    // one: on a raster, without rotation or mirroring. At 4 million pixels it ends, so 2000 x 2000
    // is still kept but 2400 x 1800 is not.
    if (points < manyPoints || !isOnScreen || toDevice.type() > QTransform::TxScale || toDevice.m11() <= 0 || toDevice.m22() <= 0
        || pixels.width() * pixels.height() > mostPixels || !ChartPainter::canPaint(*m_chart))
        return false;

    const QPoint corner(qFloor(toDevice.dx()), qFloor(toDevice.dy()));
    // The fraction of the position stays in the scale. At 100.3 the corner is 100, the chart
    // begins at 4.3 in the image, and the image is drawn at 96.
    const QTransform scale = toDevice * QTransform::fromTranslate(margin - corner.x(), margin - corner.y());
    QStringList numbers;
    // The number is only a sample: if it gives other text than last time, the format of some cells
    // has changed and the labels in the picture are out of date.
    for (const ChartSeries &one : series) {
        for (const QString &range : QStringList(one.valuesRange) + one.domainRanges)
            numbers.append(m_ranges->text(range, 1234.56789));
    }
    // Moving by whole pixels leaves the scale the same, so the picture is used again. Another
    // size, zoom or fraction of a pixel needs a new one.
    if (m_picture.image.isNull() || m_picture.size != size() || !qFuzzyCompare(m_picture.scale, scale) || m_picture.numbers != numbers) {
        // The margin leaves room for lines that reach over the edge, and one more pixel for the
        // fraction.
        QImage image(pixels.toSize() + QSize(2 * margin + 1, 2 * margin + 1), QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        // At 96 dpi this is 96 / 0.0254, rounded to 3780 dots per metre.
        image.setDotsPerMeterX(qRound(painter.device()->logicalDpiX() / 0.0254)); // or letters had another size
        image.setDotsPerMeterY(qRound(painter.device()->logicalDpiY() / 0.0254));
        QPainter picture(&image);
        picture.setRenderHints(painter.renderHints());
        picture.setTransform(scale);
        ChartPainter(*m_chart, picture, size()).paint();
        m_picture = {image, size(), scale, numbers};
    }
    // What the painter applies after its world transform. Its inverse in the next line cancels it,
    // so that the image lands on whole device pixels, unscaled.
    const QTransform behindWorld = painter.worldTransform().inverted() * toDevice;
    painter.setWorldTransform(QTransform::fromTranslate(corner.x() - margin, corner.y() - margin) * behindWorld.inverted());
    painter.drawImage(0, 0, m_picture.image);
    return true;
}

bool ChartShape::paintChart(QPainter &painter, const QSizeF &size)
{
    // chart() reads the chart if needed, so m_chart is there for the painter below.
    if (!ChartPainter::canPaint(chart()))
        return false;
    ChartPainter(*m_chart, painter, size).paint();
    return true;
}
