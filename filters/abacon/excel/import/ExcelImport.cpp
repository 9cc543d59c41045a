// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ExcelImport.h"

#include "DrawingConverter.h"
#include "MemoryXml.h"
#include "SheetConverter.h"
#include "StyleConverter.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <DocBase.h>
#include <ExcelReader.h>
#include <Formula.h>
#include <FormulaDecoder.h>
#include <FormulaStorage.h>
#include <LoadingInfo.h>
#include <Map.h>
#include <NamedAreaManager.h>
#include <OdfFormula.h>
#include <RecalcManager.h>
#include <records/PropertySet.h>
#include <Region.h>
#include <Sheet.h>
#include <UserProperties.h>
#include <VyDocumentInfo.h>
#include <VyFilterChain.h>
#include <Workbook.h>

#include <algorithm>
#include <cmath>
#include <KLocalizedString>
#include <QDebug>
#include <vector>

using namespace Orvanta::Abacon;

namespace
{
// Reads an xls file into a Brantel::Workbook and fills the engine's document from it. Settings and
// document information come first, then all sheets and names, then cells, drawings and at last the
// calculation; later steps rely on what earlier ones have put in place. Information, named
// formulas and view settings are written as small pieces of ODF in memory, because the document
// already has loaders for these. Each stage adds to the losses counted in the workbook, which are
// reported once the drawings are done.
const QByteArray xlsType = "application/vnd.ms-excel";
const QByteArray odsType = "application/vnd.oasis.opendocument.spreadsheet";

// How much of the work is done after each stage, in percent
constexpr int readShare = 40, sheetsShare = 40;

// The workbook's generation is the index into this list, so the order matters; a negative one
// means unknown.
constexpr const char *generators[] = {"Excel 95", "Excel 97", "Excel 2000", "Excel 2002", "Excel 2003", "Excel 2007", "Excel 2010"};

/// What stands there beside the usual information is kept.
VyXmlDocument moreInfo(const Brantel::Workbook &workbook, const QString &author)
{
    // Built as ODF because the document information is loaded from that.
    MemoryXml meta("office:document-meta");
    VyXmlWriter &xml = meta.writer();
    xml.startElement("office:meta");
    if (!author.isEmpty()) {
        xml.startElement("meta:initial-creator");
        xml.addTextNode(author);
        xml.endElement();
    }
    writeUserProperties(readUserProperties(workbook.moreSummary), xml);
    xml.endElement();
    return meta.finish();
}

void fillDocumentInfo(VyDocumentInfo &info, const Brantel::Workbook &workbook)
{
    constexpr int authorProperty = 4;
    // The numbers are those of the properties in the summary of an Office file, the names are the
    // keys of VyDocumentInfo. The author has the number 4 and is handled apart, as it doesn't
    // belong to the general information.
    constexpr std::pair<int, const char *> keys[] = {
        {2, "title"},
        {3, "subject"},
        {5, "keyword"},
        {6, "comments"},
        {9, "editing-cycles"},
        {11, "print-date"},
        {12, "creation-date"},
        {13, "date"},
    };
    const MSO::PropertySet summary = readSummary(workbook.summary);
    const QString author = propertyText(summary, authorProperty);
    info.loadOdf(moreInfo(workbook, author));
    for (const auto &[property, key] : keys) {
        // A property that is missing or empty leaves the document's value alone.
        if (const QString text = propertyText(summary, property); !text.isEmpty())
            info.setAboutInfo(key, text);
    }
    if (!author.isEmpty())
        info.setAuthorInfo("creator", author);
    const int generation = workbook.generation;
    // Generation 1, for example, gives "Orvanta xls Filter/Excel 97".
    info.setOriginalGenerator(QString("Orvanta xls Filter/") + (generation < 0 ? "Unknown" : generators[generation]));
}

void setCalculation(CalculationSettings &settings, const Brantel::Workbook &workbook)
{
    // Dates are stored as days since a reference date. Without this, those of such a workbook
    // would come out about four years too early.
    if (workbook.is1904)
        settings.setReferenceDate(QDate(1904, 1, 1));
    settings.setPrecisionAsShown(workbook.calculatesAsShown);
    // All sheets say the same, but charts say nothing.
    const auto iterating = std::find_if(workbook.sheets.begin(), workbook.sheets.end(), [](const auto &sheet) { return sheet->iterates; });
    // If no sheet iterates, the engine's own settings stay.
    if (iterating != workbook.sheets.end())
        settings.setIteration((*iterating)->mostIterations, (*iterating)->iterationDifference);
}

void addNamedAreas(Map &map, const Brantel::Workbook &workbook)
{
    for (const Brantel::NamedArea &area : workbook.namedAreas) {
        const Region region(Region::loadOdf(area.address), &map);
        // The address can only be resolved if its sheet exists in the map, so the sheets have to
        // be added before.
        if (region.isValid() && region.lastSheet())
            map.namedAreaManager()->insert(region, area.name);
        else
            qDebug() << "invalid area" << area.address;
    }
}

void addNamedFormulas(Map &map, const Brantel::Workbook &workbook)
{
    // The first sheet gives the base cell below, so there has to be one.
    if (workbook.namedFormulas.isEmpty() || workbook.sheets.empty())
        return;
    MemoryXml body("office:spreadsheet");
    VyXmlWriter &xml = body.writer();
    // Relative references in the formulas count from this cell. Brantel::nameCell counts from 0
    // and the engine from 1, so (1, 1) is added.
    const QString baseCell = Odf::convertRefToBase(Region::quotedSheetName(workbook.sheets.front()->name), QRect(Brantel::nameCell + QPoint(1, 1), QSize(1, 1)));
    xml.startElement("table:named-expressions");
    for (const Brantel::NamedFormula &named : workbook.namedFormulas) {
        xml.startElement("table:named-expression");
        xml.addAttribute("table:name", named.name);
        xml.addAttribute("table:base-cell-address", baseCell);
        // The prefix marks the expression as OpenFormula.
        xml.addAttribute("table:expression", "of:=" + named.formula);
        xml.endElement();
    }
    xml.endElement();
    map.namedAreaManager()->loadOdf(body.finish().documentElement());
}

// One entry of the view settings, with the name and the type that the ODF settings use.
struct ViewItem {
    const char *name, *type;
    int value;
};

/// How large a sheet is shown, how its window is divided, and where each part begins. Nothing for one that is shown as usual.
std::vector<ViewItem> viewOf(const Brantel::Sheet &sheet)
{
    enum Mode {
        Whole,
        Divided,
        Frozen,
    };
    constexpr int bottomLeft = 2, bottomRight = 3;
    // If a sheet has both, frozen cells win over a movable division.
    const QPoint first = sheet.firstVisibleCell, parts = sheet.frozenCells.isNull() ? sheet.splitAt : sheet.frozenCells;
    // An empty list lets keepViews() leave the sheet out altogether.
    if (parts.isNull() && first.isNull() && sheet.zoom == 100)
        return {};
    const bool hasColumns = parts.x() > 0, hasRows = parts.y() > 0;
    QPoint split = parts, moving = sheet.firstMovingCell;
    Mode mode = Divided;
    if (!sheet.frozenCells.isNull()) {
        mode = Frozen;
        // Frozen cells are counted from the first visible one, while the settings want a position
        // on the sheet. With row 10 as the first visible one and 2 frozen rows, the split is at
        // row 12, and the moving part can't start before that.
        split += first;
        moving = QPoint(std::max(moving.x(), split.x()), std::max(moving.y(), split.y()));
    }
    // A sheet that isn't divided counts as the bottom left part. So its first row goes into
    // PositionBottom: one that starts at row 20 gets a PositionTop of 0 and a PositionBottom of
    // 20. Its first column is always in PositionLeft.
    return {
        {"ZoomType", "short", 0}, // as the value says
        {"ZoomValue", "int", sheet.zoom},
        {"HorizontalSplitMode", "short", hasColumns ? mode : Whole},
        {"VerticalSplitMode", "short", hasRows ? mode : Whole},
        {"HorizontalSplitPosition", "int", hasColumns ? split.x() : 0},
        {"VerticalSplitPosition", "int", hasRows ? split.y() : 0},
        {"PositionLeft", "int", first.x()},
        {"PositionRight", "int", hasColumns ? moving.x() : 0},
        {"PositionTop", "int", hasRows ? first.y() : 0},
        {"PositionBottom", "int", hasRows ? moving.y() : first.y()},
        {"ActiveSplitRange", "short", hasColumns ? bottomRight : bottomLeft},
    };
}

/// The engine has neither panes nor a zoom of each sheet, but keeps the settings that other programs have for them.
void keepViews(DocBase &document, const Brantel::Workbook &workbook)
{
    MemoryXml settings("office:document-settings");
    VyXmlWriter &xml = settings.writer();
    const auto start = [&xml](const char *element, const QString &name = QString()) {
        xml.startElement(element);
        if (!name.isEmpty())
            xml.addAttribute("config:name", name);
    };
    start("office:settings");
    start("config:config-item-set", "ooo:view-settings");
    start("config:config-item-map-indexed", "Views");
    start("config:config-item-map-entry");
    // These are settings for all sheets: those of the sheet in front.
    const size_t active = size_t(workbook.activeSheet);
    // Stands in with its default values when the active sheet is a chart or doesn't exist. A
    // negative index becomes a huge number in the cast above and so counts as one that doesn't
    // exist.
    const Brantel::Sheet usual;
    const Brantel::Sheet &front = active >= workbook.sheets.size() || workbook.sheets[active]->chart ? usual : *workbook.sheets[active];
    xml.addConfigItem("IsOutlineSymbolsSet", front.showsOutline);
    xml.addConfigItem("ShowZeroValues", front.showsZeros);
    xml.addConfigItem("HasColumnRowHeaders", front.showsHeaders);
    start("config:config-item-map-named", "Tables");
    for (const auto &sheet : workbook.sheets) {
        const std::vector<ViewItem> items = viewOf(*sheet);
        if (items.empty())
            continue;
        start("config:config-item-map-entry", sheet->name);
        for (const ViewItem &item : items) {
            start("config:config-item", item.name);
            xml.addAttribute("config:type", item.type);
            xml.addTextNode(QString::number(item.value));
            xml.endElement();
        }
        xml.endElement();
    }
    // Closes the four elements opened at the top and the "Tables" map; the number has to change if
    // another level is added.
    for (int open = 5; open > 0; --open)
        xml.endElement();
    document.loadOdfSettings(settings.finish());
}

/// Programs fill in templates without calculating. Then some zero isn't one any more.
bool hasFormerResults(const Map &map)
{
    // A sample is enough, as one wrong zero settles it. At most 1000 formulas are looked at on
    // each sheet, and at most 100 zeros are calculated in the whole workbook.
    constexpr int mostFormulas = 1000, mostZeros = 100;
    constexpr double rounding = 1e-9;
    int zeros = 0;
    for (const Sheet *sheet : map.sheetList()) {
        const FormulaStorage &formulas = *sheet->formulaStorage();
        // Sheets that aren't calculated automatically are passed over, since there a stored result
        // may differ on purpose.
        const int count = sheet->isAutoCalculationEnabled() ? std::min(formulas.count(), mostFormulas) : 0;
        for (int i = 0; i < count && zeros < mostZeros; ++i) {
            const Value stored = Cell(sheet, formulas.col(i), formulas.row(i)).value();
            // Volatile formulas may well give something else than before, so they prove nothing.
            if (!stored.isNumber() || stored.asFloat() != 0 || formulas.data(i).isVolatile())
                continue;
            ++zeros;
            const Value result = formulas.data(i).eval().element(0, 0);
            // A tiny remainder still counts as zero: 0.1 + 0.2 - 0.3 gives about 5.6e-17. An empty
            // text counts as zero as well, while any other text shows that the stored result is
            // out of date.
            if (result.isString() ? !result.asString().isEmpty() : result.isNumber() && std::abs(double(result.asFloat())) > rounding)
                return true;
        }
    }
    return false;
}

QStringList lossesOf(const Brantel::Workbook &workbook)
{
    QStringList losses;
    if (!workbook.isComplete)
        losses << i18n("The file ends too early: what stood behind is missing.");
    if (workbook.lostFormulas > 0)
        losses << i18np("One formula could not be read; its result stays.", "%1 formulas could not be read; their results stay.", workbook.lostFormulas);
    if (workbook.lostTexts > 0)
        losses << i18np("The text of one cell could not be read.", "The texts of %1 cells could not be read.", workbook.lostTexts);
    // No number is given, because the same damage can be counted twice: once when parsing stops,
    // and again when the outermost group is missing.
    if (workbook.lostDrawings > 0)
        losses << i18n("Pictures or drawings could not be read, or not all of them.");
    if (workbook.macPictures > 0)
        losses << i18np("One picture is in the old format of the Macintosh (PICT) and can't be shown.", "%1 pictures are in the old format of the Macintosh (PICT) and can't be shown.", workbook.macPictures);
    return losses;
}
}

ExcelImport::ExcelImport(QObject *parent, const QVariantList &)
    : VyFilter(parent)
{
}

VyFilter::ConversionStatus ExcelImport::convert(const QByteArray &from, const QByteArray &to)
{
    if (from != xlsType || to != odsType)
        return StatusNotHandled;
    VyDocument *const target = m_chain->outputDocument();
    if (!target)
        return StatusFailed;
    auto *const document = qobject_cast<DocBase *>(target);
    if (!document) {
        qWarning() << "document isn't a Orvanta::Abacon::Doc but a" << target->metaObject()->className();
        return StatusWrongElement;
    }
    document->setOutputMimeType(to);
    Q_EMIT sigProgress(0);

    Brantel::Workbook workbook;
    // Reading fills the first 40 percent of the progress, so half of the reading shows as 20.
    const auto showReading = [this](int percent) { Q_EMIT sigProgress(percent * readShare / 100); };
    switch (Brantel::loadWorkbook(m_chain->inputFile(), workbook, [this](const VyAsk::Opens &opens) { return unlock(opens); }, showReading)) {
    case Brantel::LoadResult::Unreadable:
        return StatusUnreadable;
    case Brantel::LoadResult::TooOld:
        setErrorMessage(i18n("Workbooks of Excel 4 and older versions cannot be read."));
        return StatusUnreadable;
    case Brantel::LoadResult::PasswordNeeded:
        return StatusPasswordProtected;
    case Brantel::LoadResult::Ok:
        break;
    }
    Map &map = *document->map();
    setCalculation(*map.calculationSettings(), workbook);
    fillDocumentInfo(*document->documentInfo(), workbook);
    if (!workbook.sheets.empty()) {
        // The map has one default for all sheets, and the first sheet provides it.
        map.setDefaultColumnWidth(workbook.sheets.front()->defaultColumnWidth);
        map.setDefaultRowHeight(workbook.sheets.front()->defaultRowHeight);
    }

    // All sheets and names are there before a formula asks for them.
    QVector<Sheet *> sheets;
    // sheets[i] belongs to workbook.sheets[i] from here on; the loop below and DrawingConverter
    // rely on that.
    for (const auto &sheet : workbook.sheets)
        sheets.append(map.addNewSheet(sheet->name));
    addNamedAreas(map, workbook);
    addNamedFormulas(map, workbook);
    keepViews(*document, workbook);

    StyleConverter styles(workbook, map);
    for (int i = 0; i < sheets.size(); ++i) {
        SheetConverter(workbook, *workbook.sheets[i], *sheets[i], styles).convert();
        // With four sheets, the second one brings the progress to 40 + 40 × 2 / 4 = 60. The last
        // 20 percent are left for the drawings and the calculation.
        Q_EMIT sigProgress(readShare + sheetsShare * (i + 1) / sheets.size());
    }
    // Needs the finished cells: lists show their contents, and the frames of comments are added to
    // the texts that stand there.
    DrawingConverter(workbook, *document).convert(sheets);
    // Must come after the drawings, which still add to the counts.
    for (const QString &loss : lossesOf(workbook))
        Q_EMIT sigLoss(loss);

    // A document needs at least one sheet, even if the workbook had none.
    if (map.count() == 0)
        map.addNewSheet();
    map.completeLoading(nullptr);
    // Without stored results, the loaded formulas are calculated. With them the results are
    // trusted, unless the sample shows that some are out of date; then the whole map is
    // calculated.
    if (!workbook.isCalculated)
        map.recalcManager()->recalcLoaded();
    else if (hasFormerResults(map))
        map.recalcManager()->recalcMap();
    map.loadingInfo()->setInitialActiveSheet(map.sheet(workbook.activeSheet));
    document->refreshCharts();
    // The file holds only a checksum of the password, so that is what the map is given.
    if (workbook.protection.isOn)
        map.setProtectedBySum(workbook.protection.passwordSum);
    // Filling the document has changed it, but the user hasn't, so closing it shouldn't ask
    // whether to save.
    document->setModified(false);
    Q_EMIT sigProgress(100);
    return StatusOk;
}
