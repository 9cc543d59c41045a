// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Map.h"

#include "CalculationSettings.h"
#include "CellStorage.h"
#include "DependencyManager.h"
#include "DocBase.h"
#include "Formula.h"
#include "FormulaStorage.h"
#include "Global.h"
#include "KeptElements.h"
#include "LoadingInfo.h"
#include "MovableText.h"
#include "NamedAreaManager.h"
#include "NamedExpressions.h"
#include "OdfLoadingContext.h"
#include "OdfSavingContext.h"
#include "OdfValue.h"
#include "RecalcManager.h"
#include "ReferenceEdit.h"
#include "RowColumnFormat.h"
#include "Sheet.h"
#include "StyleManager.h"
#include "Validity.h"
#include "ValidityStorage.h"
#include "DatabaseManager.h"

#include <VyCharacterStyle.h>
#include <VyDocumentResourceManager.h>
#include <VyGenStyles.h>
#include <VyOasisSettings.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyParagraphStyle.h>
#include <VyProgressUpdater.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeSavingContext.h>
#include <VyStyleManager.h>
#include <VyStyleStack.h>
#include <VyTextSharedLoadingData.h>
#include <VyUpdater.h>
#include <VyXml.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <KLocalizedString>

#include <QDebug>
#include <QHash>
#include <QPointer>
#include <QSet>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// Under this key the shapes' resource manager holds the text styles.
constexpr int textStyleManagerKey = 10004;

// Reads the text styles into the given manager and then strips the built-in defaults from the
// default paragraph style and all character styles that were read. The stripping has to follow the
// loading, as the character styles are only there afterwards. The shared data is handed to the
// context and not deleted here.
void loadTextStyles(VyShapeLoadingContext &context, VyStyleManager *manager)
{
    auto *data = new VyTextSharedLoadingData;
    context.addSharedData("VyTextSharedLoadingId", data);
    data->loadOdfStyles(context, manager);
    manager->defaultParagraphStyle()->removeHardCodedDefaults();
    // Each call yields only one of the two sets of character styles, so both are asked for.
    for (const bool stylesDotXml : {true, false}) {
        for (VyCharacterStyle *style : data->characterStyles(stylesDotXml))
            style->removeHardCodedDefaults();
    }
}

/// What other programs give a column of which a file says nothing
constexpr double widthOfUnsaidColumns = 64;

/// The size that the default style of columns or rows sets; -1 without one.
double defaultSize(const VyOdfStylesReader &reader, const char *family, const char *property)
{
    // No default style is an ordinary case. Callers tell it by the negative result and choose
    // their own fallback.
    const VyXmlElement *style = reader.defaultStyle(family);
    if (!style)
        return -1;
    VyStyleStack stack;
    stack.push(*style);
    // The family doubles as the kind of properties to look into, because ODF names these after it,
    // as in "table-column-properties".
    stack.setTypeProperties(family);
    return OdfValue::lineSize(stack.property(VyXmlNS::style, property));
}

// The counterpart of defaultSize: what is written here is what loading takes as the default size
// of columns or rows. The size is in points.
void saveDefaultSize(VyGenStyles &styles, VyGenStyle::Type type, const char *family, const char *property, double size)
{
    VyGenStyle style(type, family);
    style.addPropertyPt(property, size);
    style.setDefaultStyle(true);
    styles.insert(style, "Default", VyGenStyles::KeepName);
}

/// Hundreds of thousands of formulas may be asked, and most read nothing but cells, in brackets.
bool hasDottedName(const QString &formula)
{
    // The loop ends one character early, so that looking at the character after a dot stays within
    // the text. "=[.A1]*1.5" gives false: the bracket is skipped and the other dot belongs to a
    // number. "=Data.Rates*2" gives true. A dot in a string may also give true, which costs only a
    // closer look at the formula.
    for (int i = 0; i + 1 < formula.length(); ++i) {
        // Jumps to the closing bracket. Without one, indexOf gives -1, and the maximum keeps the
        // position from moving backwards, which would loop forever.
        if (formula.at(i) == '[')
            i = std::max(formula.indexOf(']', i), i);
        else if (formula.at(i) == '.' && !formula.at(i + 1).isDigit())
            return true;
    }
    return false;
}

/// Other programs write "Data.Rates" for a name that belongs to another sheet. Whether it isn't just a name with a dot shows when all
/// names are known.
void findOwners(const Map &map)
{
    // Keys are in lower case, since names are looked up regardless of case.
    QHash<QString, QString> owned; // "data.rates": "Data!Rates"
    const NamedAreaManager *const manager = map.namedAreaManager();
    for (const Sheet *sheet : map.sheetList()) {
        for (const QString &name : sheet->names().names()) {
            const QString written = sheet->sheetName() + '.' + name;
            // A name of the whole workbook that is spelled with the dot goes first, and such
            // formulas are left alone.
            if (!manager->contains(written) && !manager->expressions().contains(written))
                owned.insert(written.toLower(), Region::quotedSheetName(sheet->sheetName()) + '!' + name);
        }
    }
    // Without names that belong to sheets there is nothing to replace, and the walk through all
    // formulas is saved.
    if (owned.isEmpty())
        return;
    const auto withOwners = [&](const Formula &formula) { return formula.withNames([&](const Token &token) { return owned.value(token.text().toLower()); }); };
    for (Sheet *sheet : map.sheetList()) {
        // Changed formulas are gathered first and stored after the walk, so that the formula
        // storage isn't altered while it is being gone through.
        QVector<Formula> changed;
        sheet->formulaStorage()->forEachCell([&](int column, int row, const Formula &formula) {
            // A null string means that the formula needs no change, either because it has no
            // dotted name or because replacing made no difference.
            const QString expression = hasDottedName(formula.text().text()) ? withOwners(formula) : QString();
            if (expression.isNull() || expression == formula.expression())
                return;
            changed.append(Formula(sheet, Cell(sheet, column, row)));
            changed.last().setExpression(expression);
        });
        for (const Formula &formula : qAsConst(changed))
            sheet->cellStorage()->setFormula(formula.cell().column(), formula.cell().row(), formula);
    }
    // The texts of rules come without the equals sign that a formula needs, so it is put in front
    // and cut off again. The first sheet surely exists here, because a name in the table above had
    // a sheet as its owner.
    ReferenceEdit::editRules(&map, [&](QString *text, QString *, const QRect &) {
        Formula formula(map.sheet(0));
        formula.setExpression('=' + *text);
        *text = withOwners(formula).mid(1);
    });
}

// A table without a name doesn't become a sheet. In a whole workbook it is kept like any other
// unknown element.
bool isTable(const VyXmlElement &element)
{
    return element.nodeName() == "table:table" && !element.attributeNS(VyXmlNS::table, "name").isEmpty();
}

/// Names new sheets. Files can hold thousands, so the names that others have are not looked for among the sheets.
class SheetNames
{
public:
    // Reads the sheets once. Names given later are known only if they came from takeFree, so one
    // object should name all sheets of a run.
    explicit SheetNames(const Map &map)
    {
        for (const Sheet *sheet : map.sheetList())
            m_taken.insert(sheet->sheetName().toCaseFolded());
    }

    /// `name`, or the first numbered one that no sheet has.
    QString takeFree(const QString &name)
    {
        QString free = name;
        // The last number is remembered for each wanted name, so a thousand equal names don't each
        // count from 1 again. With "Data" taken, the next ones become "Data_1" and "Data_2". Names
        // that differ only in case clash as well, so the loop goes on until the folded name is
        // free.
        for (int &number = m_lastNumbers[name]; m_taken.contains(free.toCaseFolded());)
            free = QString("%1_%2").arg(name).arg(++number);
        m_taken.insert(free.toCaseFolded());
        return free;
    }

private:
    QSet<QString> m_taken;
    QHash<QString, int> m_lastNumbers; // by wanted name
};
}

// Loads in a fixed order: styles, then all sheets while still empty, then their cells, and last
// the names and database ranges. On failure it returns false and leaves the message with the
// document, if there is one. Sheets added until then are not removed here.
bool Map::loadOdf(const VyXmlElement &body, VyOdfLoadingContext &odfContext)
{
    // What is pasted into a workbook brings its tables and styles, not its settings.
    const bool isWholeWorkbook = count() == 0;
    VyOdfStylesReader &stylesReader = odfContext.stylesReader();

    setLoading(true);
    styleManager()->loadOdfStyleTemplate(stylesReader, this, !isWholeWorkbook);

    OdfLoadingContext tableContext(odfContext);
    tableContext.validationElements = Validity::preloadValidities(body);
    // Both contexts live on the stack, and the table context only points to this one, so neither
    // may be used after this function returns.
    VyShapeLoadingContext shapeContext(odfContext, resourceManager());
    tableContext.shapeContext = &shapeContext;

    loadTextStyles(shapeContext, textStyleManager());
    // Stored as an untyped pointer, so whoever reads it must cast it back to exactly the type that
    // textStyleManager() returns.
    if (resourceManager())
        resourceManager()->setResource(textStyleManagerKey, QVariant::fromValue<void *>(textStyleManager()));

    if (isWholeWorkbook) {
        const double columnWidth = defaultSize(stylesReader, "table-column", "column-width");
        setDefaultColumnWidth(columnWidth >= 0 ? columnWidth : widthOfUnsaidColumns);
        // Columns fall back to a fixed width, but rows without a default height are marked to be
        // fitted instead.
        const double rowHeight = defaultSize(stylesReader, "table-row", "row-height");
        if (rowHeight >= 0)
            setDefaultRowHeight(rowHeight);
        else
            loadingInfo()->setFitsRows(true);
        calculationSettings()->loadOdf(body);
        if (body.hasAttributeNS(VyXmlNS::table, "structure-protected"))
            loadOdfProtection(body);
    }

    // Every way out after setLoading(true) has to switch loading off again. Failures do so by
    // returning through here.
    const auto fail = [this](const QString &message) {
        if (doc())
            doc()->setErrorMessage(message);
        setLoading(false);
        return false;
    };
    if (VyXml::namedItemNS(body, VyXmlNS::table, "table").isNull())
        return fail(i18n("This document has no sheets (tables)."));

    // All sheets exist before the first formula is read.
    QList<QPair<VyXmlElement, Sheet *>> tables;
    SheetNames names(*this);
    // Counts all child nodes of the tables, so columns count too and a group counts as one. It is
    // only an estimate for the progress, and is needed before the first sheet is loaded.
    int rows = 0;
    for (VyXmlElement child = body.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (isTable(child)) {
            tables.append({child, addNewSheet(names.takeFree(child.attributeNS(VyXmlNS::table, "name")))});
            rows += child.childNodesCount();
        } else if (isWholeWorkbook) {
            // Elements that aren't sheets are kept, to be written back when saving. With pasted
            // content they are dropped, as they belong to the other workbook.
            keptElements().keep(child);
        }
    }
    setTotalRowsToLoad(rows);
    if (isWholeWorkbook)
        keptElements().learnRecordedChanges(this);

    // Filled by the call below, next to the automatic styles that it returns. The sheets need
    // both.
    QHash<QString, Conditions> conditionalStyles;
    const QHash<QString, Style> autoStyles = styleManager()->loadOdfAutoStyles(stylesReader, conditionalStyles, parser());
    for (const auto &table : qAsConst(tables))
        table.second->loadOdf(table.first, tableContext, autoStyles, conditionalStyles);
    // A stop is looked for once all sheets have returned, and before the size, so a user who
    // cancels isn't told that the document is too large. The message is a fixed code that callers
    // compare, therefore it isn't translated.
    if (!mayGoOn())
        return fail("USER_CANCELED");
    if (tableContext.isTooLarge())
        return fail(i18n("This document is too large: it repeats its cells many millions of times."));
    // The check for a table above also accepts one without a name, which yields no sheet. A
    // workbook needs at least one.
    if (count() == 0)
        addNewSheet();
    // Which automatic styles are in use is known only after the cells have been loaded.
    styleManager()->releaseUnusedAutoStyles();

    // The names of the whole workbook must be there before findOwners, which gives them precedence
    // over those of sheets.
    loadOdfFunctions(body);
    findOwners(*this);

    setLoading(false);
    return true;
}

void Map::loadOdfFunctions(const VyXmlElement &body)
{
    databaseManager()->loadOdf(body);
    namedAreaManager()->loadOdf(body);
}

bool Map::saveOdf(VyXmlWriter &xmlWriter, VyShapeSavingContext &savingContext)
{
    VyGenStyles &mainStyles = savingContext.mainStyles();
    styleManager()->saveOdf(mainStyles, calculationSettings()->defaultDecimalPrecision());
    saveDefaultSize(mainStyles, VyGenStyle::TableColumnStyle, "table-column", "style:column-width", defaultColumnFormat()->width());
    saveDefaultSize(mainStyles, VyGenStyle::TableRowStyle, "table-row", "style:row-height", defaultRowFormat()->height());

    // This writes an attribute of the element that is still open, so it must come before any child
    // element.
    saveOdfProtection(xmlWriter, "table:structure-protected");

    OdfSavingContext tableContext(savingContext);
    // ODF wants the recorded changes first, then the declarations, the tables and finally the
    // names and ranges. The declarations also collect the validities, which the cells refer to by
    // name.
    keptElements().writeRecordedChanges(xmlWriter, this);
    saveOdfDeclarations(xmlWriter, tableContext);
    for (Sheet *sheet : sheetList())
        sheet->saveOdf(tableContext);
    saveOdfFunctions(xmlWriter);
    return true;
}

void Map::collectValidities(OdfSavingContext &tableContext) const
{
    for (const Sheet *sheet : sheetList()) {
        // Asks for the whole sheet, so validities of empty cells are found as well.
        auto validities = sheet->validityStorage()->intersectingPairs(Region(wholeSheet()));
        // By their places: the storage knows only which was written last, and undoing writes, too.
        std::stable_sort(validities.begin(), validities.end(), [](const auto &a, const auto &b) {
            // From top to bottom, then from left to right: one starting in row 2, column 5 goes
            // before one in row 3, column 1. Thus the file doesn't depend on the order of edits.
            return std::pair(a.first.top(), a.first.left()) < std::pair(b.first.top(), b.first.left());
        });
        for (const auto &validity : qAsConst(validities))
            tableContext.validationStyles.insert(GenValidationStyle(&validity.second, converter(), sheet));
    }
}

// The order is that of the ODF schema: calculation settings, validations, label ranges. The
// validities must be collected before they are written.
void Map::saveOdfDeclarations(VyXmlWriter &writer, OdfSavingContext &tableContext) const
{
    calculationSettings()->saveOdf(writer);
    collectValidities(tableContext);
    tableContext.validationStyles.writeStyle(writer);
    keptElements().write(writer, {"label-ranges"});
}

// Follows the ODF schema as well, so the names go before the database ranges, although loading
// takes them the other way round.
void Map::saveOdfFunctions(VyXmlWriter &writer) const
{
    namedAreaManager()->saveOdf(writer);
    databaseManager()->saveOdf(writer);
    keptElements().write(writer, {"data-pilot-tables", "consolidation", "dde-links"});
    keptElements().writeAdditions(writer);
}

void Map::loadOdfSettings(VyOasisSettings &settings)
{
    // Only the first view is read. The sheets must have been loaded by now, since both their
    // settings and the active sheet are found by sheet name.
    const VyOasisSettings::Items view = settings.itemSet("view-settings").indexedMap("Views").entry(0);
    const VyOasisSettings::NamedMap tables = view.namedMap("Tables");
    if (!tables.isNull()) {
        for (Sheet *sheet : sheetList())
            sheet->loadOdfSettings(tables);
    }
    const QString activeSheet = view.parseConfigItemString("ActiveTable");
    if (!activeSheet.isEmpty())
        loadingInfo()->setInitialActiveSheet(findSheet(activeSheet));
}

bool Map::completeLoading(VyStore *)
{
    QPointer<VyUpdater> recalcUpdater;
    if (VyProgressUpdater *const progress = doc() ? doc()->progressUpdater() : nullptr) {
        const QString name = "Orvanta::Abacon::RecalcManager::recalc";
        // A subtask of this name may already exist and is then used again, so that the
        // recalculation doesn't count twice in the progress. Without a document or an updater the
        // pointer stays null.
        recalcUpdater = progress->findChild<VyUpdater *>(name);
        if (!recalcUpdater)
            recalcUpdater = progress->startSubtask(1, name);
    }
    // The dependencies must be marked as outdated before recalculating, because the formulas have
    // only just been loaded.
    dependencyManager()->setOutdated();
    recalcManager()->recalcLoaded(recalcUpdater);
    return true;
}

bool Map::completeSaving(VyStore *, VyXmlWriter *, VyShapeSavingContext *)
{
    return true;
}
}
