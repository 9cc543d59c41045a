// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TableTool.h"

#include "RoomForNames.h"
#include "SheetsEditor.h"

#include <ApplicationSettings.h>
#include <BindingManager.h>
#include <Cell.h>
#include <CellContents.h>
#include <CellStorage.h>
#include <CellTip.h>
#include <Formula.h>
#include <Limits.h>
#include <Map.h>
#include <PasteCommand.h>
#include <PrintSettings.h>
#include <WorkbookPackage.h>

#include <VyAsk.h>
#include <VyCanvasBase.h>
#include <VyDocumentResourceManager.h>
#include <VyEmbeddedDocumentSaver.h>
#include <VyOdf.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyOdfWriteStore.h>
#include <VyShapeBasedDocumentBase.h>
#include <VyShapeController.h>
#include <VyStore.h>
#include <VyUndoCommand.h>
#include <VyUndoStack.h>
#include <VyViewConverter.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

#include <KLocalizedString>

#include <QAction>
#include <QClipboard>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFileInfo>
#include <QGridLayout>
#include <QGuiApplication>
#include <QHelpEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>
#include <QSpinBox>
#include <QToolBar>
#include <QToolTip>

#include <functional>

namespace Orvanta::Abacon
{
namespace
{
/// Another count of columns or rows. The sheet notes what their widths and heights were.
class TableSizeCommand : public VyUndoCommand
{
public:
    // The change is kept rather than run here; it runs on the first redo, so building the command
    // alters nothing.
    TableSizeCommand(const QString &text, TableShape *table, std::function<void(TableShape &)> change)
        : VyUndoCommand(text), m_table(table), m_change(std::move(change))
    {
    }

    void redo() override
    {
        // The first run has no children and goes on to record. Once recording has left child
        // commands under this one, a redo replays them instead of calling the change a second
        // time. There is no undo of its own here: that is left to the base class.
        if (childCount() > 0)
            return VyUndoCommand::redo();
        Map *const map = m_table ? m_table->map() : nullptr;
        if (!map)
            return;
        // The change has to run between start and stop, as stopUndoRecording() hands what was
        // recorded in the meantime to this command. A change made outside the pair would not be
        // undone with it.
        map->startUndoRecording();
        m_change(*m_table);
        map->stopUndoRecording(this);
    }

private:
    // Commands can stay on the undo stack longer than the shape lives. The pointer turns null
    // then, and redo() does nothing on its first run.
    const QPointer<TableShape> m_table;
    const std::function<void(TableShape &)> m_change;
};

// Lets a table show another sheet, with the counts of columns and rows that go with it. Sheets are
// kept by name and looked up whenever they are needed, so no pointer to a sheet is held between
// undo and redo.
class ShowTableSheetCommand : public VyUndoCommand
{
public:
    // The table must have a sheet, and its map must know the name: both are used without a check.
    // It must also be built before the table switches, since the old state and the print region
    // are read from the sheets as they are now.
    ShowTableSheetCommand(TableShape *table, const QString &name, const QSize &cells)
        : VyUndoCommand(i18nc("(qtundo-format)", "Show Sheet"))
        , m_table(table)
        , m_old{table->sheet()->sheetName(), cellsOf(*table)}
        , m_new{name, cells}
        , m_region(table->map()->findSheet(name)->printSettings()->printRegion())
    {
    }
    void redo() override { show(m_new); }
    void undo() override
    {
        // The table returns to its old sheet first; then the sheet it showed in between gets back
        // the print region it had when the command was made. If that sheet is no longer found
        // under its name, only the table is set back.
        show(m_old);
        Sheet *const sheet = m_table ? m_table->map()->findSheet(m_new.sheet) : nullptr;
        if (!sheet)
            return;
        PrintSettings settings = *sheet->printSettings(); // which says how much of it tables show
        settings.setPrintRegion(m_region);
        sheet->setPrintSettings(settings);
    }

    // Width stands for columns and height for rows: a table of 5 columns and 8 rows gives QSize(5,
    // 8). growTo() and sizeOfNews() count in the same way.
    static QSize cellsOf(const TableShape &table) { return {table.columnCount(), table.rowCount()}; }

private:
    struct Shown {
        QString sheet;
        QSize cells;
    };
    void show(const Shown &shown)
    {
        if (m_table)
            m_table->showSheet(shown.sheet, shown.cells);
    }

    const QPointer<TableShape> m_table;
    const Shown m_old, m_new;
    const Region m_region;
};

/// False if nobody knows its password.
bool unlock(VyStore &store, const QString &path)
{
    // A store that needs no password passes at once, without a question. Otherwise each password
    // given is tried on the store itself, and the callback's result says whether it fits.
    QString password;
    return !store.needsPassword()
        || VyAsk::password(QFileInfo(path).fileName(), password, [&](const QString &given) { return store.unlock(given); });
}

// Returns an empty string on success, otherwise the text to show to the user. The store must be
// open for reading and already unlocked.
QString importInto(Map &map, VyStore &store)
{
    VyOdfReadStore odfStore(&store);
    QString message;
    // A bad store is never parsed. The parser's own message is preferred, and the store's error
    // text stands in when there is none.
    if (store.bad() || !odfStore.loadAndParse(message))
        return message.isEmpty() ? store.errorString() : message;
    const VyXmlElement body = VyXml::namedItemNS(odfStore.contentDoc().documentElement(), VyXmlNS::office, "body");
    const VyXmlElement spreadsheet = VyXml::namedItemNS(body, VyXmlNS::office, "spreadsheet");
    // The names of the coming sheets are gathered before anything is loaded, because the
    // RoomForNames object needs them in advance. It is a named variable, so it lasts until this
    // function returns and covers the whole loading.
    QStringList names;
    for (VyXmlElement table = spreadsheet.firstChildElement(); !table.isNull(); table = table.nextSiblingElement()) {
        if (table.is(VyXmlNS::table, "table"))
            names.append(table.attributeNS(VyXmlNS::table, "name"));
    }
    const RoomForNames room(&map, names);
    VyOdfLoadingContext context(odfStore.styles(), &store);
    // A file of another kind has no spreadsheet element. The loop above then finds no tables, and
    // the import ends here before the map is asked to load.
    if (spreadsheet.isNull() || !map.loadOdf(spreadsheet, context))
        return i18n("The file holds no spreadsheet that can be read.");
    map.completeLoading(&store);
    map.bindingManager()->updateAllBindings(); // charts look for their cells
    return QString();
}

// The chain keeps the order of writing: the manifest is opened, the workbook saved, the manifest
// closed and the store finalized. The first step that fails stops the others and makes the result
// false.
bool exportTo(Map &map, const QString &path)
{
    const QByteArray type = VyOdf::mimeType(VyOdf::Spreadsheet);
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, type));
    if (store->bad())
        return false;
    VyOdfWriteStore odfStore(store.get());
    VyEmbeddedDocumentSaver embeddedSaver;
    VyOdfDocument::SavingContext context{odfStore, embeddedSaver};
    return odfStore.manifestWriter(type) && saveWorkbook(map, context) && odfStore.closeManifestWriter() && store->finalize();
}

// Cancelling gives an empty string, which the callers take as a sign to stop.
QString askForSpreadsheet(VyAsk::Kind kind, const QString &caption)
{
    VyAsk::Question question{kind};
    question.caption = caption;
    question.mimeTypes = QStringList(VyOdf::mimeType(VyOdf::Spreadsheet));
    const VyAsk::Answer answer = VyAsk::ask(question);
    return answer.button == VyAsk::Ok ? answer.text : QString();
}
}

TableTool::TableTool(VyCanvasBase *canvas)
    : CellToolBase(canvas)
    , m_selection(canvas)
{
    setObjectName("TableTool");
    action("selectAll")->setShortcuts(QList<QKeySequence>()); // the window has the key, for cells and shapes alike
    // The name given to addAction() is the one by which createOptionWidgets() finds the action
    // again for its tool bar.
    const auto add = [this](const char *name, const char *icon, const QString &text, const QString &iconText, void (TableTool::*slot)()) {
        auto *action = new QAction(QIcon::fromTheme(icon), text, this);
        action->setIconText(iconText);
        connect(action, &QAction::triggered, this, slot);
        addAction(name, action);
    };
    add("import", "document-import", i18n("Import OpenDocument Spreadsheet File"), i18n("Import"), &TableTool::importDocument);
    add("export", "document-export", i18n("Export OpenDocument Spreadsheet File"), i18n("Export"), &TableTool::exportDocument);
}

TableTool::~TableTool() = default;

// Waking and sleeping

void TableTool::activate(ToolActivation activation, const QSet<VyShape *> &shapes)
{
    m_table = nullptr;
    // Shapes of other kinds make the cast null, so the search goes on until a table is found. A
    // set has no fixed order: with several tables selected, any one of them may be taken.
    for (VyShape *shape : shapes) {
        if (!m_table)
            m_table = dynamic_cast<TableShape *>(shape);
    }
    if (!m_table || !m_table->sheet()) {
        qDebug("No table shape found in selection.");
        return done();
    }
    // Done before the connections below, so that resetting the selection doesn't yet call the
    // slots that repaint or enlarge the table.
    selectSheet();
    useCursor(Qt::ArrowCursor);
    m_table->update();
    CellToolBase::activate(activation, shapes);
    connect(&m_selection, &Selection::changed, this, &TableTool::repaintDecorations);
    connect(&m_selection, &Selection::aboutToPick, this, [this] { m_isLed = true; });
    connect(&m_selection, &Selection::changed, this, &TableTool::showCursor);
    connect(&m_selection, &Selection::visibleSheetRequested, this, &TableTool::show);
    connect(m_table, &TableShape::takenOut, this, &TableTool::leave);
    connect(m_table, &TableShape::sheetChanged, this, &TableTool::selectSheet);
    connect(m_table, &TableShape::countsChanged, this, &TableTool::stayWithin);
    connect(m_table, &TableShape::sheetChanged, this, &TableTool::listSheets);
}

void TableTool::deactivate()
{
    // The base class goes first, while the table can still answer for its size, place and view.
    // Repainting needs the table as well, so the pointer is cleared last.
    CellToolBase::deactivate();
    repaintDecorations();
    // Without this, a later change of sheet would still reach selectSheet(), which uses the table
    // without a check.
    if (m_table)
        disconnect(m_table, nullptr, this, nullptr);
    m_table = nullptr;
}

/// The table has gone; what is being typed has no place any more.
void TableTool::leave()
{
    deleteEditor(false);
    done();
}

/// Fewer rows may be shown than before.
void TableTool::stayWithin()
{
    // Each coordinate is limited by itself: with 8 rows left, a cursor at column 3, row 12 goes to
    // column 3, row 8. A cursor that is still inside leaves the selection as it is.
    const QPoint cell = selection()->cursor(), nearest(std::min(cell.x(), maxCol()), std::min(cell.y(), maxRow()));
    if (cell != nearest)
        selection()->initialize(nearest, m_table->sheet());
    repaintDecorations();
}

/// Find, links and addresses lead to cells that the table doesn't show yet.
void TableTool::showCursor()
{
    // The flag, set when the selection is about to pick, is cleared on the first change whatever
    // the outcome. Ordinary moves of the cursor therefore don't enlarge the table, nor does
    // picking cells for a formula.
    if (std::exchange(m_isLed, false) && !m_selection.referenceSelection())
        growTo({selection()->cursor().x(), selection()->cursor().y()});
}

/// Where somebody is to see its cells.
void TableTool::show(Sheet *sheet)
{
    // While a formula is picking cells the table keeps its sheet, because sheetActivated() would
    // finish the editing.
    if (sheet && m_table && sheet != m_table->sheet() && !m_selection.referenceSelection())
        sheetActivated(sheet->sheetName());
}

/// The selection begins anew: where it was before, this table may have no cells.
void TableTool::selectSheet()
{
    // The editor is closed while the selection still points to the sheet it was opened on; only
    // then do the active and the origin sheet change together.
    deleteEditor(true);
    m_selection.setActiveSheet(m_table->sheet());
    m_selection.setOriginSheet(m_table->sheet());
    m_selection.clear();
}

bool TableTool::event(QEvent *event)
{
    if (event->type() == QEvent::ToolTip)
        showTip(*static_cast<QHelpEvent *>(event));
    return CellToolBase::event(event);
}

void TableTool::showTip(const QHelpEvent &event)
{
    // The mouse position is turned into document units before the table's corner is taken off, as
    // cellAt() expects a place within the table. Columns and rows count from 1, so a null point
    // can stand for no cell.
    const QPoint place = m_table ? cellAt(canvas()->viewToDocument(event.pos()) - offset()) : QPoint();
    if (place.isNull())
        return;
    const Cell cell = CellTip::cellSeenAt(Cell(m_table->sheet(), place), m_table->view());
    // The rectangle ties the tip to the cell: Qt hides it once the mouse leaves that area.
    QToolTip::showText(event.globalPos(), CellTip::text(cell, m_table->view()), canvas()->canvasWidget(), placeOf(cell).toRect());
}

/// As in the tables of texts: Tab goes on in the next row, and behind the last one there is always another.
void TableTool::keyPressEvent(QKeyEvent *event)
{
    if (!m_table)
        return CellToolBase::keyPressEvent(event);
    const Cell cell = selection()->cursorCell(); // where one types, also while a formula takes up others
    // Merged cells count up to their far edge. A cell in column 2 with one more column merged into
    // it has its right edge at 3, so in a table of 3 columns Tab already leaves the row there.
    const int right = cell.column() + cell.mergedXCells(), bottom = cell.row() + cell.mergedYCells();
    const bool isTab = event->key() == Qt::Key_Tab && right >= maxCol();
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    const bool goesDown = isTab || (isReturn && m_table->map()->settings()->moveToValue() == MoveTo::Down);
    if (!goesDown || event->modifiers() != Qt::NoModifier)
        return CellToolBase::keyPressEvent(event);

    // True only if the key would lead below the last row and the sheet has room for another. In a
    // table of 8 rows that is the case for a cell ending in row 8.
    const bool needsRow = bottom >= maxRow() && maxRow() < lastRow;
    // With an open editor, the text and the new row become separate commands, and the macro lets
    // one undo take back both. Without an editor there is only the row, which needs no macro.
    VyUndoStack *const stack = needsRow && editor() ? undoStack() : nullptr;
    if (stack)
        stack->beginMacro(i18nc("(qtundo-format)", "Enter Text"));
    CellToolBase::keyPressEvent(event);
    // The base class has had the key by now and normally closed the editor. If it is still open,
    // the entry isn't finished, so no row is added and the cursor stays.
    if (needsRow && !editor())
        growTo({maxCol(), maxRow() + 1});
    if (stack)
        stack->endMacro();
    // This overrides where the base class put the cursor. Tab in column 3, row 8 of a 3 by 8 table
    // adds row 9 and goes to column 1, row 9; Return keeps the column. At the sheet's last row the
    // limit holds the cursor there.
    if (!editor())
        selection()->initialize(QPoint(isTab ? 1 : cell.column(), std::min(bottom + 1, maxRow())), m_table->sheet());
}

/// How many columns and rows it takes to show all that the cells didn't hold before.
static QSize sizeOfNews(const CellContents &now, const CellContents &before)
{
    // Starts as -1 by -1 and takes the larger value in each direction: news in column 5, row 2 and
    // in column 3, row 9 gives 5 by 9. Without news it stays negative, and growTo() does nothing.
    QSize size;
    const auto add = [&size](int column, int row) { size = size.expandedTo({column, row}); };
    now.values.forEachCell([&](int column, int row, const Value &value) {
        // Results of formulas are left out, since they may change merely because other cells did.
        // Formulas are compared by themselves below.
        if (!now.formulas.contains(column, row) && !(value == before.values.lookup(column, row)))
            add(column, row);
    });
    now.formulas.forEachCell([&](int column, int row, const Formula &formula) {
        if (!(formula == before.formulas.lookup(column, row, Formula::empty())))
            add(column, row);
    });
    return size;
}

/// What doesn't fit into the table makes it larger, but not what it has hidden since it became smaller.
bool TableTool::paste()
{
    // All conditions are checked before a macro begins, so a paste that isn't handled here leaves
    // no empty entry. An open editor gets the paste through the base class alone.
    VyUndoStack *const stack = m_table && !editor() && PasteCommand::supports(QGuiApplication::clipboard()->mimeData()) ? undoStack() : nullptr;
    if (!stack)
        return CellToolBase::paste();
    // Has to be taken before pasting, as the growth is worked out from the difference. Cells that
    // lie beyond the table but didn't change therefore don't enlarge it.
    const CellContents before = m_table->sheet()->cellStorage()->contents();
    stack->beginMacro(i18nc("(qtundo-format)", "Paste"));
    const bool isPasted = CellToolBase::paste();
    growTo(sizeOfNews(m_table->sheet()->cellStorage()->contents(), before));
    stack->endMacro();
    return isPasted;
}

void TableTool::growTo(const QSize &cells)
{
    // One direction too small is enough to go on. If both are, the undo text speaks of the
    // columns.
    if (cells.width() <= maxCol() && cells.height() <= maxRow())
        return;
    const QString text = cells.width() > maxCol() ? i18nc("(qtundo-format)", "Change Columns") : i18nc("(qtundo-format)", "Add Row");
    canvas()->addCommand(new TableSizeCommand(text, m_table, [cells](TableShape &table) { table.growTo(cells); }));
}

// Null if there is no document or no resource manager; callers then go on without grouping or
// marking anything.
VyUndoStack *TableTool::undoStack() const
{
    const VyShapeBasedDocumentBase *document = canvas()->shapeController()->shapeControllerBase();
    const VyDocumentResourceManager *resources = document ? document->resourceManager() : nullptr;
    return resources ? resources->undoStack() : nullptr;
}

// Where the cells are

void TableTool::repaintDecorations()
{
    if (!m_table)
        return;
    // Four pixels of the view are converted to document units, so the margin looks the same at
    // every zoom.
    const QPointF handle = canvas()->viewConverter()->viewToDocument(QPointF(4, 4)); // at the cursor, half beside the table
    const QRectF box = m_table->boundingRect().adjusted(-handle.x(), -handle.y(), handle.x(), handle.y());
    // The area painted last time is included, or remains of the cursor would stay behind when the
    // table moves or shrinks.
    canvas()->updateCanvas(box | m_decorated);
    m_decorated = box;
}

Selection *TableTool::selection()
{
    return &m_selection;
}

QPointF TableTool::offset() const
{
    return m_table ? m_table->boundingRect().topLeft() : QPointF();
}

QSizeF TableTool::size() const
{
    return m_table ? m_table->size() : QSizeF();
}

QPointF TableTool::canvasOffset() const
{
    return QPointF();
}

int TableTool::maxCol() const
{
    return m_table ? m_table->columnCount() : 0;
}

int TableTool::maxRow() const
{
    return m_table ? m_table->rowCount() : 0;
}

// The sheet asked for makes no difference: the table has one view for whatever it shows.
SheetView *TableTool::sheetView(const Sheet *) const
{
    return m_table ? m_table->view() : nullptr;
}

// Options

/// Without a table, too: then somebody wants to know how much room they will take.
QList<QWidget *> TableTool::createOptionWidgets()
{
    QList<QWidget *> widgets = CellToolBase::createOptionWidgets();
    auto *panel = new QWidget;
    panel->setObjectName("TableTool/Table Options");
    panel->setWindowTitle(i18n("Table Options"));
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins(0, 0, 0, 0);
    auto *grid = new QGridLayout;
    layout->addLayout(grid);

    const auto addLabel = [&](int row, const QString &text, const QString &toolTip, QWidget *buddy) {
        auto *label = new QLabel(text);
        label->setToolTip(toolTip);
        label->setBuddy(buddy);
        grid->addWidget(label, row, 0);
    };
    m_sheets = new QComboBox;
    // This signal comes only when the user chooses an entry, so refilling the list in listSheets()
    // doesn't switch the sheet.
    connect(m_sheets, &QComboBox::textActivated, this, &TableTool::sheetActivated);
    if (m_table) {
        listSheets();
        // The callback holds a guarded pointer, because it may be called when the tool is already
        // gone.
        followSheets(m_table->map(), m_sheets, [tool = QPointer<TableTool>(this)] {
            if (tool)
                tool->listSheets();
        });
    }
    auto *edit = new QPushButton(QIcon::fromTheme("table"), QString());
    edit->setFixedHeight(m_sheets->sizeHint().height());
    connect(edit, &QPushButton::clicked, this, &TableTool::sheetsBtnClicked);
    auto *sheetRow = new QHBoxLayout;
    sheetRow->setSpacing(3);
    sheetRow->addWidget(m_sheets, 1);
    sheetRow->addWidget(edit);
    grid->addLayout(sheetRow, 0, 1);
    addLabel(0, i18n("Sheet:"), i18n("Selected Sheet"), m_sheets);

    // Without a table the box gets its range and label, but neither a value nor connections.
    const auto addCount = [&](int row, const QString &text, const QString &toolTip, int most, int (TableShape::*value)() const, void (TableTool::*slot)(int)) {
        auto *count = new QSpinBox;
        count->setRange(1, most);
        count->setKeyboardTracking(false); // "12" is no wish for one column
        grid->addWidget(count, row, 1);
        addLabel(row, text, toolTip, count);
        if (!m_table)
            return;
        // Set before connecting, so that the first value doesn't count as a wish of the user.
        count->setValue((m_table->*value)());
        connect(count, QOverload<int>::of(&QSpinBox::valueChanged), this, slot);
        // The spin box is the context, so the connection ends with it. The table can be held as a
        // plain pointer, as only its own signal runs this code.
        connect(m_table, &TableShape::countsChanged, count, [table = m_table.data(), count, value] { // after undo, too
            // Otherwise a count that comes from the table would be sent back to the slot as if it
            // had been typed.
            const QSignalBlocker blocker(count);
            count->setValue((table->*value)());
        });
    };
    addCount(2, i18n("Columns:"), i18n("Number of columns"), lastColumn, &TableShape::columnCount, &TableTool::changeColumns);
    addCount(3, i18n("Rows:"), i18n("Number of rows"), lastRow, &TableShape::rowCount, &TableTool::changeRows);
    grid->setRowStretch(4, 1);

    auto *bar = new QToolBar;
    bar->setMovable(false);
    bar->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    bar->addAction(action("import"));
    bar->addAction(action("export"));
    layout->addWidget(bar);
    return widgets << panel;
}

void TableTool::changeColumns(int count)
{
    // An equal count would only put an empty step on the undo stack.
    if (!m_table || count == m_table->columnCount())
        return;
    // What is being typed is finished first, so that it comes before the new size in the order of
    // undo.
    finishEditing();
    canvas()->addCommand(new TableSizeCommand(i18nc("(qtundo-format)", "Change Columns"), m_table, [count](TableShape &table) { table.setColumnCount(count); }));
}

void TableTool::changeRows(int count)
{
    if (!m_table || count == m_table->rowCount())
        return;
    finishEditing();
    canvas()->addCommand(new TableSizeCommand(i18nc("(qtundo-format)", "Change Rows"), m_table, [count](TableShape &table) { table.setRowCount(count); }));
}

void TableTool::sheetActivated(const QString &name)
{
    // The command below relies on the name being known to the map. Choosing the present sheet
    // again makes no command.
    if (!m_table || !m_table->map()->findSheet(name) || name == m_table->sheet()->sheetName())
        return;
    finishEditing();
    // What another table shows of it already is shown here, too.
    const Sheet *const sheet = m_table->map()->findSheet(name);
    // Cells count from 1, so the right and bottom edges of a region are counts as well: QRect(1,
    // 1, 5, 8) gives 5 columns and 8 rows. If no table shows the sheet, or its region is empty,
    // this table keeps its own counts.
    const QVector<QRect> shown = sheet->printSettings()->printRegion().rects();
    const bool isShown = TableShape::isShown(sheet) && !shown.isEmpty();
    canvas()->addCommand(new ShowTableSheetCommand(m_table, name, isShown ? QSize(shown.last().right(), shown.last().bottom()) : ShowTableSheetCommand::cellsOf(*m_table)));
}

void TableTool::listSheets()
{
    // There is no list until the options have been created, and none after their widgets are
    // deleted.
    if (!m_sheets || !m_table)
        return;
    const QSignalBlocker blocker(m_sheets);
    m_sheets->clear();
    m_sheets->addItems(m_table->map()->visibleSheets());
    m_sheets->setCurrentIndex(m_sheets->findText(m_table->sheet()->sheetName())); // none if it is hidden
}

void TableTool::sheetsBtnClicked()
{
    if (!m_table)
        return;
    finishEditing();
    // The canvas widget owns the dialog and could be destroyed while it runs. The guarded pointer
    // is null then, and deleting it does nothing.
    QPointer<QDialog> dialog = new QDialog(canvas()->canvasWidget());
    dialog->setWindowTitle(i18n("Sheets"));
    auto *layout = new QVBoxLayout(dialog);
    layout->addWidget(new SheetsEditor(m_table->map()));
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    layout->addWidget(buttons);
    dialog->exec();
    delete dialog;
}

// Files

void TableTool::importDocument()
{
    const QString path = m_table ? askForSpreadsheet(VyAsk::OpenFile, i18n("Import")) : QString();
    // The table is checked again after each question, since it may have been removed while a
    // dialog was open.
    if (path.isEmpty() || !m_table)
        return;
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Read));
    if (!unlock(*store, path) || !m_table)
        return;
    finishEditing();
    Map *const map = m_table->map();
    // The sheets known so far are noted, so that the new ones can be told apart after loading.
    const QList<Sheet *> before = map->sheetList();
    // An error is shown but doesn't end the import: sheets that arrived before it are still
    // listed, and one may be shown.
    const QString error = importInto(*map, *store);
    if (!error.isEmpty())
        VyAsk::ask({VyAsk::Error, error, i18n("Import")});
    // What came can't be undone, but closing has to ask.
    if (VyUndoStack *const stack = undoStack())
        stack->resetClean();
    listSheets();
    const QList<Sheet *> sheets = map->sheetList();
    for (Sheet *sheet : sheets) {
        if (before.contains(sheet) || sheet->isHidden())
            continue;
        // Only the first new sheet that isn't hidden is shown, through a command that can be
        // undone. The table gets at least one column and one row, even if the printed area is
        // empty.
        canvas()->addCommand(new ShowTableSheetCommand(m_table, sheet->sheetName(), sheet->printedArea().size().expandedTo({1, 1})));
        return;
    }
}

void TableTool::exportDocument()
{
    const QString path = m_table ? askForSpreadsheet(VyAsk::SaveFile, i18n("Export")) : QString();
    if (path.isEmpty() || !m_table)
        return;
    // Text still in the editor has to reach the sheet before the workbook is written, or the file
    // would lack it.
    finishEditing();
    if (!exportTo(*m_table->map(), path))
        VyAsk::ask({VyAsk::Error, i18n("The file cannot be written. Is the disk full?"), i18n("Export")});
}
}
