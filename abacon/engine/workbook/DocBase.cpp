// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocBase.h"

#include "BindingModel.h"
#include "CalculationSettings.h"
#include "LoadingInfo.h"
#include "Map.h"
#include "NativeDocument.h"
#include "OdfSettingsMerge.h"
#include "Sheet.h"
#include "SheetAccessModel.h"
#include "SheetOdfExtras.h"
#include "WorkbookPackage.h"
#include "WorkbookSteps.h"

#include <VyAhead.h>
#include <VyDocumentResourceManager.h>
#include <VyGenStyles.h>
#include <VyOasisSettings.h>
#include <VyOdf.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyOdfFonts.h>
#include <VyOdfScripts.h>
#include <VyOdfStylesReader.h>
#include <VyOdfWriteStore.h>
#include <VyProgressUpdater.h>
#include <VyShapeFactoryBase.h>
#include <VyShapeRegistry.h>
#include <VyShapeSavingContext.h>
#include <VyStore.h>
#include <VyStyleManager.h>
#include <VyStoreDevice.h>
#include <VyUndoCommand.h>
#include <VyUnit.h>
#include <VyUpdater.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <KLocalizedString>

#include <QBuffer>
#include <QDebug>
#include <QPointer>
#include <QScopeGuard>
#include <QUrl>

namespace Orvanta::Abacon
{
// What a document owns besides its base class. Some members exist to carry parts of a loaded file
// through to the next save: the settings, scripts and fonts are filled by loadOdf() and written
// out again by saveOdfHelper(). Members are destroyed from the last to the first, so their order
// matters.
struct DocBase::Private {
    explicit Private(DocBase *doc)
        : nativeDocument(doc) { }

    NativeDocument nativeDocument;
    QStringList spellCheckIgnoreList;
    // The settings as they were loaded. Saving merges them with the newly written ones.
    VyXmlDocument loadedSettings;
    VyOdfScripts scripts;
    VyOdfFonts fonts;
    // The workbook goes first, then the model over its sheets, then the resources that both use.
    std::unique_ptr<VyDocumentResourceManager> resourceManager = std::make_unique<VyDocumentResourceManager>();
    std::unique_ptr<SheetAccessModel> sheetAccessModel;
    std::unique_ptr<Map> map;
};

// The order of the steps matters: the resource manager gets the undo stack first, the map is
// created next, and the model comes last because it is built over the map.
DocBase::DocBase(VyPart *part)
    : VyDocument(part, new WorkbookSteps)
    , d(std::make_unique<Private>(this))
{
    setNativeMimeType(VyOdf::mimeType(VyOdf::Spreadsheet));
    d->resourceManager->setUndoStack(undoStack());
    d->map = std::make_unique<Map>(this, 1);
    // The cast holds because the base class was given a WorkbookSteps as its undo stack. The map
    // can't be passed there, as it does not exist yet.
    static_cast<WorkbookSteps *>(undoStack())->setMap(map());
    d->map->textStyleManager()->setUndoStack(undoStack());
    connect(d->map.get(), &Map::commandAdded, this, &VyDocument::addCommand);
    // Lets each registered shape factory prepare its resources in this document's manager.
    for (VyShapeFactoryBase *factory : VyShapeRegistry::instance()->values())
        factory->newDocumentResourceManager(d->resourceManager.get());
    d->sheetAccessModel = std::make_unique<SheetAccessModel>(d->map.get());
}

// The body runs before the private data goes, so the sheets still exist while the commands are
// deleted.
DocBase::~DocBase()
{
    // A command may hold what belongs to a sheet.
    undoStack()->clear();
}

Map *DocBase::map() const
{
    return d->map.get();
}

VyDocumentResourceManager *DocBase::resourceManager() const
{
    return d->resourceManager.get();
}

SheetAccessModel *DocBase::sheetAccessModel() const
{
    return d->sheetAccessModel.get();
}

int DocBase::syntaxVersion() const
{
    return d->map->syntaxVersion();
}

// Returns the list itself, so callers change it in place, even through a const document. Words
// must not contain a comma, which separates them in the saved settings.
QStringList &DocBase::spellCheckIgnoreList() const
{
    return d->spellCheckIgnoreList;
}

void DocBase::setReadWrite(bool readWrite)
{
    d->map->setReadWrite(readWrite);
    VyDocument::setReadWrite(readWrite);
}

void DocBase::paintContent(QPainter &, const QRect &)
{
}

// Reads the native XML format. The configuration is set up only after a successful load, which
// also fills the list of ignored words.
bool DocBase::loadXML(const VyXmlDocument &document, VyStore *)
{
    if (!d->nativeDocument.load(document, d->spellCheckIgnoreList))
        return false;
    initConfig();
    return true;
}

// The document counts as unmodified only if there is something to save; a null result leaves the
// flag as it was.
QDomDocument DocBase::saveXML()
{
    const QDomDocument document = d->nativeDocument.save(d->spellCheckIgnoreList);
    if (!document.isNull())
        setModified(false);
    return document;
}

// Asks the native document for a part it has kept under this name. Without one, the caller's
// document stays untouched and the result is false.
bool DocBase::docData(const QString &name, QDomDocument &part)
{
    const QDomDocument kept = d->nativeDocument.takePart(name);
    if (!kept.isNull())
        part = kept;
    return !kept.isNull();
}

bool DocBase::completeLoading(VyStore *store)
{
    return d->map->completeLoading(store);
}

// Empty here, for derived classes to override. It runs near the end of a successful load, in both
// formats, when the map has been filled.
void DocBase::initConfig()
{
}

// Another hook, called by saveOdfSettings() inside the entry of the view; the one below is called
// inside the entry of each sheet. Overrides must close the elements they open.
void DocBase::saveOdfViewSettings(VyXmlWriter &)
{
}

void DocBase::saveOdfViewSheetSettings(Sheet *, VyXmlWriter &)
{
}

// Returns false so that loadOdf() can report an error and leave in one statement.
bool DocBase::failLoading(const QString &message)
{
    setErrorMessage(message);
    d->map->deleteLoadingInfo();
    return false;
}

// Checks that the content is a spreadsheet, then loads the cells, the settings, the scripts and
// the fonts in that order. The configuration and the charts follow, as they depend on what was
// loaded. A failure drops the loading info.
bool DocBase::loadOdf(VyOdfReadStore &odfStore)
{
    // A QPointer turns null if the updater is deleted during the load, so the check before the
    // last progress report is needed.
    QPointer<VyUpdater> updater;
    if (progressUpdater()) {
        updater = progressUpdater()->startSubtask(1, "Orvanta::Abacon::DocBase::loadOdf");
        // Announced now, or the bar would stand still until the calculation has made up for its late start.
        progressUpdater()->startSubtask(1, "Orvanta::Abacon::RecalcManager::recalc");
    }
    if (updater)
        updater->setProgress(0);

    // Empties the words of a document loaded before; a file without such settings would otherwise
    // keep them.
    d->spellCheckIgnoreList.clear();

    const VyXmlElement body = VyXml::namedItemNS(odfStore.contentDoc().documentElement(), VyXmlNS::office, "body");
    if (body.isNull())
        return failLoading(i18n("Invalid OASIS OpenDocument file. No office:body tag found."));
    const VyXmlElement spreadsheet = VyXml::namedItemNS(body, VyXmlNS::office, "spreadsheet");
    if (spreadsheet.isNull()) {
        // The element inside the body names the kind of document, so the message can tell the user
        // what was found.
        const QString found = body.lastChildElement().localName();
        if (found.isEmpty())
            return failLoading(i18n("Invalid OASIS OpenDocument file. No tag found inside office:body."));
        return failLoading(i18n("This document is not a spreadsheet, but %1. Please try opening it with the appropriate application.",
                                tagNameToDocumentType(found)));
    }

    // Set before the cells are read, so that the settings already know the file during the load.
    d->map->calculationSettings()->setFileName(url().toDisplayString());

    VyOdfLoadingContext context(odfStore.styles(), odfStore.store());
    if (!d->map->loadOdf(spreadsheet, context)) {
        d->map->deleteLoadingInfo();
        return false;
    }
    // The settings are optional; without them the document keeps its unit.
    if (!odfStore.settingsDoc().isNull())
        loadOdfSettings(odfStore.settingsDoc());
    d->scripts.load(odfStore.contentDoc().documentElement(), *odfStore.store());
    d->fonts.load(odfStore.contentDoc().documentElement(), *odfStore.store());
    initConfig();
    refreshCharts();

    if (updater)
        updater->setProgress(100);
    return true;
}

// Announces a change of the whole range of each binding model, so that charts connected to it
// fetch their data again. The access model has one column per sheet; where it holds no
// BindingModel, the cast gives null and the column is skipped.
void DocBase::refreshCharts()
{
    for (int column = 0; column < d->map->count(); ++column) {
        const QModelIndex index = d->sheetAccessModel->index(0, column);
        const auto model = qvariant_cast<QPointer<QAbstractItemModel>>(index.data());
        if (auto *bindingModel = qobject_cast<BindingModel *>(model)) {
            Q_EMIT bindingModel->dataChanged(bindingModel->index(0, 0),
                                             bindingModel->index(bindingModel->rowCount() - 1, bindingModel->columnCount() - 1));
        }
    }
}

void DocBase::loadOdfSettings(const VyXmlDocument &settingsDoc)
{
    d->loadedSettings = settingsDoc;
    VyOasisSettings settings(settingsDoc);
    const VyOasisSettings::Items viewSettings = settings.itemSet("view-settings");
    // Tells a known unit from a missing or unknown symbol, in which case the current unit stays.
    bool isUnit = false;
    const VyUnit unit = VyUnit::fromSymbol(viewSettings.parseConfigItemString("unit"), &isUnit);
    if (isUnit)
        setUnit(unit);
    d->map->loadOdfSettings(settings);
    loadOdfIgnoreList(settings);
}

void DocBase::loadOdfIgnoreList(const VyOasisSettings &settings)
{
    const VyOasisSettings::Items configuration = settings.itemSet("configuration-settings");
    // Empty parts are skipped: "a,,b" gives two words, and an empty string gives an empty list
    // instead of one empty word.
    if (!configuration.isNull())
        d->spellCheckIgnoreList = configuration.parseConfigItemString("SpellCheckerIgnoreList").split(',', Qt::SkipEmptyParts);
}

bool DocBase::saveOdf(SavingContext &documentContext)
{
    return saveOdfHelper(documentContext, SaveAll, nullptr);
}

// Writes the content and the styles of the package. Returns false as soon as a writer is missing
// or a step fails; an entry goes into the manifest only after content.xml has been closed.
bool saveWorkbook(Map &map, VyOdfDocument::SavingContext &context, const QByteArray &scripts, const QByteArray &fonts)
{
    VyOdfWriteStore &odfStore = context.odfStore;
    VyXmlWriter *manifest = odfStore.manifestWriter();
    VyXmlWriter *content = odfStore.contentWriter();
    VyXmlWriter *body = odfStore.bodyWriter();
    if (!manifest || !content || !body)
        return false;

    map.flushDamages(); // the results of what was typed last
    VyGenStyles mainStyles;
    // Refers to mainStyles, where styles are gathered while the map is written. That is why the
    // styles are written out only after the body.
    VyShapeSavingContext savingContext(*body, mainStyles, context.embeddedSaver);
    body->startElement("office:body");
    body->startElement("office:spreadsheet");
    map.saveOdf(*body, savingContext);
    body->endElement();
    body->endElement();

    // Scripts go before the font declarations and the automatic styles, the order OpenDocument
    // prescribes for the content.
    if (!scripts.isEmpty())
        content->addCompleteElement(scripts);
    if (!fonts.isEmpty())
        mainStyles.insertRawOdfStyles(VyGenStyles::FontFaceDecls, fonts);
    mainStyles.saveOdfStyles(VyGenStyles::FontFaceDecls, content);
    mainStyles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, content);
    if (!answerOf([&] { return odfStore.closeContentWriter(); }, [&] { map.mayGoOn(); })) // which compresses the rest of it
        return false;
    manifest->addManifestEntry("content.xml", "text/xml");

    // The shared data is saved only if the styles were, since && stops at the first failure.
    return mainStyles.saveOdfStylesDotXml(odfStore.store(), manifest) && savingContext.saveDataCenter(odfStore.store(), manifest);
}

// Saves the workbook first, then the settings, the scripts and the fonts. The flag and the last
// argument are not used.
bool DocBase::saveOdfHelper(SavingContext &documentContext, SaveFlag, QString *)
{
    d->map->calculationSettings()->setFileName(url().toDisplayString());
    emit savingBegins();
    // Emits savingEnds on whatever path the function is left, so each savingBegins has its
    // counterpart.
    const auto end = qScopeGuard([this] { emit savingEnds(); });
    bool isSaved = false;
    // Two results are kept apart: the return value tells whether the user stopped the work, and
    // isSaved whether the writing succeeded. It stays false if the work was stopped before an
    // answer came.
    if (!d->map->untilStopped([&] { isSaved = saveWorkbook(*d->map, documentContext, d->scripts.bindings, d->fonts.faces); }))
        setErrorMessage("USER_CANCELED");
    if (!isSaved)
        return false;

    VyStore *store = documentContext.odfStore.store();
    VyXmlWriter *manifest = documentContext.odfStore.manifestWriter();
    QByteArray settings;
    {
        // The writer is declared after the buffer and so is destroyed before it. Both are gone
        // when the block ends, and only then is the byte array used.
        QBuffer buffer(&settings);
        const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-settings"));
        saveOdfSettings(*writer);
        writer->endElement();
        writer->endDocument();
    }
    // Maps a sheet's present name to the one it was loaded with, so that loaded settings can be
    // matched after renaming: if "Sheet1" is now "Costs", the entry is "Costs" to "Sheet1".
    QHash<QString, QString> loadedNames;
    for (const Sheet *sheet : d->map->sheetList())
        loadedNames.insert(sheet->sheetName(), sheet->odfExtras().loadedName);
    if (!store->addDataToFile(withLoadedSettings(settings, d->loadedSettings, loadedNames), "settings.xml"))
        return false;
    manifest->addManifestEntry("settings.xml", "text/xml");

    if (!d->scripts.saveFiles(*store, *manifest) || !d->fonts.saveFiles(*store, *manifest))
        return false;

    // Reached only when every part has been written; an earlier return leaves the document marked
    // as modified.
    setModified(false);
    return true;
}

// Writes two sets: the view settings, with one entry per sheet inside a single view, and the
// configuration. Each element opened must be closed in reverse order, or later items end up in the
// wrong set.
void DocBase::saveOdfSettings(VyXmlWriter &settingsWriter)
{
    settingsWriter.startElement("office:settings");

    settingsWriter.startElement("config:config-item-set");
    settingsWriter.addAttribute("config:name", "ooo:view-settings");
    saveUnitOdf(settingsWriter);
    settingsWriter.startElement("config:config-item-map-indexed");
    settingsWriter.addAttribute("config:name", "Views");
    settingsWriter.startElement("config:config-item-map-entry");
    settingsWriter.addConfigItem("ViewId", "View1");
    // The item is left out when the loading info names no active sheet.
    if (const Sheet *activeSheet = d->map->loadingInfo()->initialActiveSheet())
        settingsWriter.addConfigItem("ActiveTable", activeSheet->sheetName());
    saveOdfViewSettings(settingsWriter);
    settingsWriter.startElement("config:config-item-map-named");
    settingsWriter.addAttribute("config:name", "Tables");
    for (Sheet *sheet : d->map->sheetList()) {
        settingsWriter.startElement("config:config-item-map-entry");
        settingsWriter.addAttribute("config:name", sheet->sheetName());
        saveOdfViewSheetSettings(sheet, settingsWriter);
        sheet->saveOdfSettings(settingsWriter);
        settingsWriter.endElement();
    }
    settingsWriter.endElement(); // Tables
    settingsWriter.endElement(); // the entry
    settingsWriter.endElement(); // Views
    settingsWriter.endElement();

    settingsWriter.startElement("config:config-item-set");
    settingsWriter.addAttribute("config:name", "ooo:configuration-settings");
    // Joined with commas, which loadOdfIgnoreList() splits again.
    settingsWriter.addConfigItem("SpellCheckerIgnoreList", d->spellCheckIgnoreList.join(','));
    settingsWriter.endElement();

    settingsWriter.endElement();
}
}
