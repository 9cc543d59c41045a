// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VessaDocument.h"
#include "VessaFactory.h"
#include "VessaPart.h"
#include "VessaView.h"

#include <KAboutData>
#include <KActionCollection>
#include <KActionMenu>
#include <KLocalizedString>
#include <QClipboard>
#include <QDomDocument>
#include <QGraphicsItem>
#include <QGraphicsScene>
#include <QGuiApplication>
#include <QMenu>
#include <QMimeData>
#include <QPainter>
#include <QtTest>
#include <VyAsk.h>
#include <VyCanvasController.h>
#include <VyComponentData.h>
#include <VyMainWindow.h>
#include <VyMarkupShape.h>
#include <VyPACanvas.h>
#include <VyPAPage.h>
#include <VySelection.h>
#include <VyShapeManager.h>
#include <VyShapePaintingContext.h>
#include <VyShapeRegistry.h>
#include <VyStore.h>
#include <VyViewConverter.h>

/// Works with flowcharts as a person would.
class VessaPartTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void init();
    void cleanup();
    void insertShapes();
    void insertText();
    void copiedShapes();
    void copiedConnectors();
    void draggedConnectors();
    void droppedPictures();
    void deletedShapeComesBackInItsPlace();
    void tableThatCalculates();
    void tableFromAnotherDrawing();
    void closedWhileTyping();
    void turnPages();
    void readOnlyDocument();
    void partOfAGraphicsScene();
    void missingComponents();

private:
    void open();
    QAction *action(const char *name) { return m_view->actionCollection()->action(name); }
    void openChart();
    void insert(const QString &name);
    void openTable(const VyShape *table);
    void typeIntoTable(Qt::Key key);
    // Those of the active page only. Inserted and pasted shapes come last, and the indexes in the
    // tests rely on that.
    QList<VyShape *> shapes() { return m_view->activePage()->shapes(); }

    // One folder for the whole run, not for each test: openChart() writes the same file name
    // again.
    const QTemporaryDir m_folder;
    std::unique_ptr<VessaFactory> m_factory;
    // Becomes null by itself when the window is deleted, so cleanup() doesn't delete it twice
    // after a test that closed it.
    QPointer<VyMainWindow> m_window;
    // Belongs to the window once open() has run; before that, cleanup() has to delete it.
    VessaPart *m_part = nullptr;
    VessaDocument *m_document = nullptr;
    VessaView *m_view = nullptr;
    // Taken from the front, one for each question. A test fills it before it triggers the action
    // that asks.
    QList<VyAsk::Answer> m_answers;
    // What was asked since init(), so that a test can also tell that nothing more was asked.
    QList<VyAsk::Question> m_asked;
};

void VessaPartTest::initTestCase()
{
    KLocalizedString::setApplicationDomain("orvanta");
    // This already creates the factory's static description; the constructor below then builds the
    // component data on it.
    KAboutData::setApplicationData(VessaFactory::aboutData());
    m_factory = std::make_unique<VessaFactory>();
    // A real dialog would wait for a person. Instead the question is noted and gets the next
    // prepared answer, or No when none is left.
    VyAsk::setHandler([this](const VyAsk::Question &question) {
        m_asked.append(question);
        return m_answers.isEmpty() ? VyAsk::Answer{VyAsk::No, QString()} : m_answers.takeFirst();
    });
}

// Leaves a part with a document but no window, so that a test can fill the document or make it
// read-only before open().
void VessaPartTest::init()
{
    // VessaFactory declares its own protected create(), which hides the template of the base
    // class; the cast makes that reachable. It ends in VessaFactory::create(), so the document is
    // there too.
    m_part = qobject_cast<VessaPart *>(static_cast<KPluginFactory *>(m_factory.get())->create<VyPart>());
    QVERIFY(m_part);
    m_document = static_cast<VessaDocument *>(m_part->document());
    m_asked.clear();
}

// Call it after the document has its content. From here on the window owns the part, and m_view is
// valid as long as the window is.
void VessaPartTest::open()
{
    m_window = new VyMainWindow(VessaFactory::componentData());
    m_window->setPart(m_part);
    m_view = qobject_cast<VessaView *>(m_window->activeView());
    QVERIFY(m_view);
    m_window->show();
}

// Runs after each test, and tableFromAnotherDrawing() calls it halfway to start over. If a test
// has closed the window itself, it must set m_part to null, since deleting null does nothing.
void VessaPartTest::cleanup()
{
    m_answers.clear();
    if (m_window)
        delete m_window; // and the part with it
    else
        delete m_part;
}

// Finds the entry by the text shown in the menu and triggers it, so the name must match that text
// exactly. An unknown name fails the test.
void VessaPartTest::insert(const QString &name)
{
    const auto entries = qobject_cast<KActionMenu *>(action("insert"))->menu()->actions();
    for (QAction *entry : entries) {
        if (entry->text() == name)
            return entry->trigger();
    }
    QFAIL(qPrintable(name));
}

// Paints the shape alone, at its own size and without its page, so that shapes in different places
// or documents can be compared pixel by pixel.
static QImage picture(VyShape *shape)
{
    QImage image(shape->size().toSize(), QImage::Format_RGB32);
    // A new QImage holds whatever was in memory; without this, two pictures of the same shape
    // could differ.
    image.fill(Qt::white);
    QPainter painter(&image);
    VyShapePaintingContext context;
    shape->paint(painter, VyViewConverter(), context);
    return image;
}

void VessaPartTest::insertShapes()
{
    m_document->initEmpty();
    open();
    for (const char *name : {"Process", "Decision", "Terminator", "Arrow"})
        insert(name);
    QCOMPARE(shapes().size(), 4);
    // A second shape must not cover the first one exactly.
    QVERIFY(shapes()[0]->boundingRect().center() != shapes()[1]->boundingRect().center());
    QCOMPARE(static_cast<VyPACanvas *>(m_view->canvas())->shapeManager()->selection()->selectedShapes(), QList<VyShape *>{shapes()[3]});

    // After the first undo 3 shapes are left, then 2, 1 and 0.
    for (int left = 3; left >= 0; --left) {
        m_document->undoStack()->undo(); // each was one step
        QCOMPARE(shapes().size(), left);
    }
    // With all four steps taken back the document counts as unchanged again.
    QVERIFY(!m_document->isModified());
    // Only the first step returns, so the file below holds the Process shape and nothing else.
    m_document->undoStack()->redo();

    static_cast<VyMarkupShape *>(shapes()[0])->setText("Begin");
    const QTemporaryDir folder;
    QVERIFY(m_document->saveNativeFormat(folder.filePath("chart.odg")));
    // Reading needs no part and no window.
    VessaDocument again(nullptr);
    QVERIFY(again.openFile(folder.filePath("chart.odg")));
    const auto saved = again.pages().first()->shapes();
    QCOMPARE(saved.size(), 1);
    QCOMPARE(static_cast<VyMarkupShape *>(saved.first())->text(), QString("Begin"));
    // Rounded to whole points, so that tiny differences from writing lengths as text don't count.
    QCOMPARE(saved.first()->boundingRect().toRect(), shapes()[0]->boundingRect().toRect());
    QCOMPARE(picture(saved.first()), picture(shapes()[0])); // its letters too
}

void VessaPartTest::insertText()
{
    m_document->initEmpty();
    open();
    // In the order of the questions: the first Text becomes a shape, the second is cancelled,
    // Picture gets a path that doesn't exist, and the last Ok closes the message about it. That
    // makes four questions and one shape.
    m_answers = {{VyAsk::Ok, "Words"}, {VyAsk::Cancel, ""}, {VyAsk::Ok, "/nowhere.png"}, {VyAsk::Ok, ""}};
    insert("Text");
    insert("Text");
    insert("Picture");
    QCOMPARE(m_asked.size(), 4); // the last one says that there is no such picture
    QCOMPARE(shapes().size(), 1);
    QCOMPARE(static_cast<VyMarkupShape *>(shapes().first())->text(), QString("Words"));
}

void VessaPartTest::copiedShapes()
{
    m_document->initEmpty();
    open();
    insert("Process");
    insert("Decision");
    static_cast<VyMarkupShape *>(shapes()[0])->setText("Begin");
    VySelection *selection = static_cast<VyPACanvas *>(m_view->canvas())->shapeManager()->selection();
    selection->select(shapes()[0]); // the other one is already
    action("edit_copy")->trigger();
    action("edit_paste")->trigger();
    // The copies follow the originals in the same order: 2 is the copy of 0, and 3 the copy of 1.
    QCOMPARE(shapes().size(), 4);
    QCOMPARE(picture(shapes()[2]), picture(shapes()[0]));
    QCOMPARE(shapes()[2]->size(), shapes()[0]->size());
    QVERIFY(shapes()[2]->position() != shapes()[0]->position());
    // Both copies are shifted by the same distance, so they lie to each other as the originals do.
    QCOMPARE((shapes()[3]->position() - shapes()[2]->position()).toPoint(), (shapes()[1]->position() - shapes()[0]->position()).toPoint());
    // The copies are selected now instead of the originals.
    QCOMPARE(selection->selectedShapes(), shapes().mid(2));
    m_document->undoStack()->undo();
    QCOMPARE(shapes().size(), 2);

    QVERIFY(action("edit_paste")->isEnabled());
    // Text replaces the copied shapes on the clipboard, and with no cell being edited there is
    // nothing to paste it into.
    QGuiApplication::clipboard()->setText("1"); // a cell would take it
    QVERIFY(!action("edit_paste")->isEnabled());
    selection->select(shapes()[1]);
    // Cutting fills the clipboard with a shape again and leaves nothing selected: one shape stays,
    // copying is disabled, and pasting makes it two.
    action("edit_cut")->trigger();
    QCOMPARE(shapes().size(), 1);
    QVERIFY(!action("edit_copy")->isEnabled());
    action("edit_paste")->trigger();
    QCOMPARE(shapes().size(), 2);
}

/// Two boxes and the line between them, as other programs write them.
void VessaPartTest::openChart()
{
    const QString file = m_folder.filePath("chart.odg");
    const std::unique_ptr<VyStore> store(VyStore::createStore(file, VyStore::Write, m_document->nativeMimeType()));
    // The boxes reach from x 50 to 100 and from 200 to 250, both from y 50 to 70. The line joins
    // the middles of the facing sides, (100, 60) and (200, 60); draggedConnectors() counts on
    // these numbers.
    store->addDataToFile("<office:document-content xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\" "
                         "xmlns:svg=\"urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0\" "
                         "xmlns:draw=\"urn:oasis:names:tc:opendocument:xmlns:drawing:1.0\"><office:body><office:drawing><draw:page>"
                         "<draw:rect xml:id=\"id1\" draw:id=\"id1\" svg:x=\"50pt\" svg:y=\"50pt\" svg:width=\"50pt\" svg:height=\"20pt\"/>"
                         "<draw:rect xml:id=\"id2\" draw:id=\"id2\" svg:x=\"200pt\" svg:y=\"50pt\" svg:width=\"50pt\" svg:height=\"20pt\"/>"
                         "<draw:connector draw:type=\"line\" draw:start-shape=\"id1\" draw:end-shape=\"id2\" svg:x1=\"100pt\" svg:y1=\"60pt\" svg:x2=\"200pt\" svg:y2=\"60pt\"/>"
                         "</draw:page></office:drawing></office:body></office:document-content>",
                         "content.xml");
    // The store object lives until the end of this function, so the file has to be completed here
    // before it is opened.
    QVERIFY(store->finalize());
    QVERIFY(m_document->openFile(file));
    open();
}

void VessaPartTest::copiedConnectors()
{
    openChart();
    const auto line = [this](int number) { return static_cast<VyMarkupShape *>(shapes()[number]); };
    VySelection *selection = static_cast<VyPACanvas *>(m_view->canvas())->shapeManager()->selection();
    for (VyShape *shape : shapes())
        selection->select(shape);
    action("edit_copy")->trigger();
    action("edit_paste")->trigger();
    QCOMPARE(shapes().size(), 6);
    // Shapes 0 and 1 are the boxes and 2 is their line; 3, 4 and 5 are the copies in the same
    // order. The copied line must end at the copied boxes and not at the originals.
    for (int box = 0; box < 6; ++box)
        QCOMPARE(line(5)->endsAt(shapes()[box]), box == 3 || box == 4);
    // Copying must not take the original line off its own boxes.
    QVERIFY(line(2)->endsAt(shapes()[0]) && line(2)->endsAt(shapes()[1]));

    // Without one of its boxes the copy hangs on the other one's copy only.
    selection->deselectAll();
    selection->select(shapes()[1]);
    selection->select(shapes()[2]);
    action("edit_copy")->trigger();
    action("edit_paste")->trigger();
    for (int box = 0; box < 8; ++box)
        QCOMPARE(line(7)->endsAt(shapes()[box]), box == 6);

    QVERIFY(m_document->saveNativeFormat(m_folder.filePath("saved.odg")));
    QByteArray content;
    QVERIFY(std::unique_ptr<VyStore>(VyStore::createStore(m_folder.filePath("saved.odg"), VyStore::Read))->extractFile("content.xml", content));
    // An xml:id may occur only once in a document, so copies of a box with an id need ids of their
    // own.
    QSet<QString> ids;
    auto all = QRegularExpression("xml:id=\"([^\"]*)\"").globalMatch(content);
    while (all.hasNext()) {
        const QString id = all.next().captured(1);
        QVERIFY2(!ids.contains(id), qPrintable(id));
        ids.insert(id);
    }
    // As many as there are boxes: two from the file, two from the first paste and one from the
    // second.
    QCOMPARE(ids.size(), 5);
}

/// Nobody pulls a line off its boxes, with or without one of them.
void VessaPartTest::draggedConnectors()
{
    openChart();
    auto *canvas = static_cast<VyPACanvas *>(m_view->canvas());
    // Takes document points. The converter turns them into view pixels, and the controller's
    // offset moves these to where the page lies on the canvas.
    const auto drag = [&](const QPointF &from, const QPointF &way) {
        const QPoint origin(canvas->canvasController()->canvasOffsetX(), canvas->canvasController()->canvasOffsetY());
        const QPoint start = canvas->viewConverter()->documentToView(from).toPoint() + origin;
        const QPoint end = canvas->viewConverter()->documentToView(from + way).toPoint() + origin;
        QTest::mousePress(canvas, Qt::LeftButton, {}, start);
        // The event names the left button as held, which is what makes the movement a drag.
        QMouseEvent move(QEvent::MouseMove, end, Qt::NoButton, Qt::LeftButton, {});
        QApplication::sendEvent(canvas, &move);
        QTest::mouseRelease(canvas, Qt::LeftButton, {}, end);
    };
    VyShape *line = shapes()[2];
    const QRectF before = line->boundingRect();
    // (150, 60) is the middle of the line. Pulling it down by 60 must neither move it nor leave an
    // undo step.
    drag({150, 60}, {0, 60});
    QCOMPARE(line->boundingRect(), before);
    QCOMPARE(m_document->undoStack()->count(), 0);

    canvas->shapeManager()->selection()->select(shapes()[1]); // the line is selected already
    // (225, 60) is the middle of the second box. Moved by 30 its left side goes from 200 to 230,
    // and the line, still starting at 100, becomes 130 long.
    drag({225, 60}, {30, 0});
    QCOMPARE(line->boundingRect().toRect(), QRect(100, 60, 130, 0));
    QCOMPARE(shapes()[1]->position().toPoint(), QPoint(230, 50));
    // Box and line moved in one step, so a single undo brings both back.
    m_document->undoStack()->undo();
    QCOMPARE(line->boundingRect().toRect(), before.toRect());
}

void VessaPartTest::droppedPictures()
{
    m_document->initEmpty();
    open();
    QImage image(20, 10, QImage::Format_RGB32);
    image.fill(Qt::red);
    QVERIFY(image.save(m_folder.filePath("red.png")));
    // It is called a picture but holds plain text, so only reading it shows that it is none.
    QFile broken(m_folder.filePath("broken.png"));
    QVERIFY(broken.open(QIODevice::WriteOnly) && broken.write("no picture") > 0);
    // Closing writes the buffered bytes to the disk before the file is dropped.
    broken.close();

    auto *canvas = static_cast<VyPACanvas *>(m_view->canvas());
    const auto drop = [&](const QString &file) {
        // May live on the stack, because sendEvent() returns only after the event has been
        // handled.
        QMimeData data;
        data.setUrls({QUrl::fromLocalFile(file)});
        QDragEnterEvent enter(canvas->rect().center(), Qt::CopyAction, &data, Qt::LeftButton, {});
        QApplication::sendEvent(canvas, &enter);
        QDropEvent event(canvas->rect().center(), Qt::CopyAction, &data, Qt::LeftButton, {});
        QApplication::sendEvent(canvas, &event);
    };
    drop(m_folder.filePath("red.png"));
    QCOMPARE(shapes().size(), 1);
    QCOMPARE(m_document->undoStack()->count(), 1);
    drop(broken.fileName());
    QCOMPARE(shapes().size(), 1);
    // The one question is about the broken file; the good picture was added without any.
    QCOMPARE(m_asked.size(), 1);
}

void VessaPartTest::deletedShapeComesBackInItsPlace()
{
    m_document->initEmpty();
    open();
    insert("Process");
    insert("Decision");
    const QList<VyShape *> before = shapes();
    auto *canvas = static_cast<VyPACanvas *>(m_view->canvas());
    // The shape inserted last is still selected, and deleting would be enabled because of it.
    canvas->shapeManager()->selection()->deselectAll();
    QVERIFY(!action("edit_delete")->isEnabled());
    canvas->shapeManager()->selection()->select(before[0]);
    QVERIFY(action("edit_delete")->isEnabled());
    action("edit_delete")->trigger();
    // Pointers are compared here and below: undo has to bring back the same object at the same
    // index, not a copy at the end.
    QCOMPARE(shapes(), QList<VyShape *>{before[1]});
    QCOMPARE(canvas->shapeManager()->shapes(), shapes());
    m_document->undoStack()->undo();
    QCOMPARE(shapes(), before);
    // The shape manager may follow the page a little later, so this is tried again until it fits
    // or time runs out.
    QTRY_COMPARE(canvas->shapeManager()->shapes(), before);
    action("edit_select_all")->trigger();
    action("edit_delete")->trigger();
    QVERIFY(shapes().isEmpty());
    m_document->undoStack()->undo();
    QCOMPARE(shapes(), before);
}

/// Into the first cell, where the field stays open.
void VessaPartTest::openTable(const VyShape *table)
{
    auto *canvas = static_cast<VyPACanvas *>(m_view->canvas());
    const VyCanvasController *controller = canvas->canvasController();
    const QPointF corner = canvas->viewConverter()->documentToView(table->position());
    // Eight pixels right of and below the table's corner is inside its first cell.
    const QPoint cell = corner.toPoint() + QPoint(controller->canvasOffsetX() + 8, controller->canvasOffsetY() + 8);
    QTest::mouseDClick(canvas, Qt::LeftButton, Qt::NoModifier, cell);
    QTest::mouseRelease(canvas, Qt::LeftButton, Qt::NoModifier, cell);
}

// Works on the last shape of the page, so the table has to be the one inserted last.
void VessaPartTest::typeIntoTable(Qt::Key key)
{
    openTable(shapes().last());
    QTest::keyClick(m_view->canvas(), key);
}

void VessaPartTest::tableThatCalculates()
{
    m_document->initEmpty();
    open();
    insert("Table");
    QCOMPARE(shapes().size(), 1);
    typeIntoTable(Qt::Key_5);
    const QTemporaryDir folder;
    const QString file = folder.filePath("table.odg");
    const auto savedContent = [&] {
        QByteArray content;
        if (m_document->saveNativeFormat(file))
            std::unique_ptr<VyStore>(VyStore::createStore(file, VyStore::Read))->extractFile("content.xml", content);
        return content;
    };
    QVERIFY(savedContent().contains("office:value=\"5\"")); // though nobody pressed Enter
    // Saving has turned the typed 5 into an undo step of its own, and this takes back that step,
    // not the table.
    m_document->undoStack()->undo();
    QVERIFY(!savedContent().contains("office:value=\"5\""));

    typeIntoTable(Qt::Key_6);
    // The 6 is not a step yet, so the last step is the insertion of the table.
    m_document->undoStack()->undo(); // the table goes, and with it what was being typed
    QVERIFY(shapes().isEmpty());
    m_document->undoStack()->redo();
    QCOMPARE(shapes().size(), 1);
    // The table returns as it was inserted; the abandoned input must not return with it.
    QVERIFY(!savedContent().contains("office:value=\"6\""));
}

/// What it reads comes along, and doesn't mix with what is called the same here.
void VessaPartTest::tableFromAnotherDrawing()
{
    // Return puts the text into the cell; the click on the empty corner of the canvas then leaves
    // the table.
    const auto typeInto = [this](int table, const QString &text) {
        openTable(shapes().at(table));
        QTest::keyClicks(m_view->canvas(), text);
        QTest::keyClick(m_view->canvas(), Qt::Key_Return);
        QTest::mouseClick(m_view->canvas(), Qt::LeftButton, Qt::NoModifier, {2, 2}); // beside it
    };
    m_document->initEmpty();
    open();
    insert("Table");
    insert("Table");
    typeInto(0, "first");
    // The second table reads the first one, whose sheet is Sheet1. Only the second is copied
    // below, so what it reads has to travel with it.
    typeInto(1, "=Sheet1!A1");
    static_cast<VyPACanvas *>(m_view->canvas())->shapeManager()->selection()->select(shapes()[1]);
    action("edit_copy")->trigger();
    cleanup();

    // A new part, document and window; the clipboard still holds the table from the previous one.
    init();
    m_document->initEmpty();
    open();
    insert("Table");
    // This document has a Sheet1 too, with other content in A1. A pasted formula that kept its old
    // reference would read this cell.
    typeInto(0, "stranger");
    action("edit_paste")->trigger();
    // The sheet that came along does not show up as a shape: there are only the table that was
    // here and the pasted one.
    QCOMPARE(shapes().size(), 2);
    QVERIFY(m_document->saveNativeFormat(m_folder.filePath("pasted.odg")));
    QByteArray content;
    std::unique_ptr<VyStore>(VyStore::createStore(m_folder.filePath("pasted.odg"), VyStore::Read))->extractFile("content.xml", content);
    QCOMPARE(content.count(">stranger<"), 1);
    // The sheet that came along is now Sheet1_1, the formula points to it, and it still holds the
    // text from the other drawing.
    QVERIFY(content.contains("[$Sheet1_1.A1]") && content.contains(">first<"));
}

void VessaPartTest::closedWhileTyping()
{
    m_document->initEmpty();
    open();
    insert("Table");
    typeIntoTable(Qt::Key_5);
    delete m_window; // and with it field, tool, table and workbook
    // The window took the part with it, and cleanup() would otherwise delete it a second time.
    m_part = nullptr;
}

void VessaPartTest::turnPages()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("pages.odg");
    const std::unique_ptr<VyStore> store(VyStore::createStore(file, VyStore::Write, m_document->nativeMimeType()));
    store->addDataToFile("<office:document-content xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\" "
                         "xmlns:draw=\"urn:oasis:names:tc:opendocument:xmlns:drawing:1.0\"><office:body><office:drawing>"
                         "<draw:page draw:name=\"first\"/><draw:page draw:name=\"second\"/></office:drawing></office:body></office:document-content>",
                         "content.xml");
    QVERIFY(store->finalize());
    QVERIFY(m_document->openFile(file));
    open();
    QCOMPARE(m_view->activePage()->name(), QString("first"));
    QVERIFY(m_view->activePage()->size().width() > 500); // the usual paper, since the file says nothing
    QVERIFY(!action("go_previous")->isEnabled());
    insert("Table");
    typeIntoTable(Qt::Key_5);
    // The 5 is still being typed and not counted yet. Turning the page hands it over as one step;
    // the 6 and Return after that must add none.
    const int steps = m_document->undoStack()->count();
    action("go_next")->trigger();
    QTest::keyClick(m_view->canvas(), Qt::Key_6); // no longer for the table
    QTest::keyClick(m_view->canvas(), Qt::Key_Return);
    QCOMPARE(m_document->undoStack()->count(), steps + 1);
    QCOMPARE(m_view->activePage()->name(), QString("second"));
    QVERIFY(!action("go_next")->isEnabled());
    insert("Process");
    // New shapes go to the page that is shown, not to the first one.
    QCOMPARE(m_document->pages()[1]->shapeCount(), 1);

    // Whoever takes back a step sees it.
    VyUndoStack *const stack = m_document->undoStack();
    QStringList seen;
    // The last steps are the 5 on the first page and Process on the second. Undoing Process shows
    // "second", undoing the 5 "first"; redoing shows the same pages in reverse.
    for (const auto step : {&VyUndoStack::undo, &VyUndoStack::undo, &VyUndoStack::redo, &VyUndoStack::redo}) {
        (stack->*step)();
        seen.append(m_view->activePage()->name());
    }
    QCOMPARE(seen, QStringList({"second", "first", "first", "second"}));
}

void VessaPartTest::readOnlyDocument()
{
    m_document->initEmpty();
    // Set before the window opens, so the view finds the part read-only from the start.
    m_part->setReadWrite(false);
    open();
    QVERIFY(!action("insert")->isEnabled());
    QVERIFY(!m_document->canChangeShapes());
}

void VessaPartTest::partOfAGraphicsScene()
{
    m_document->initEmpty();
    QGraphicsScene scene;
    QGraphicsItem *item = m_part->createCanvasItem(); // goes with the scene, before the document
    scene.addItem(item);
    QCOMPARE(item->boundingRect().size().toSize(), m_document->pages().first()->size().toSize());

    QImage image(item->boundingRect().size().toSize(), QImage::Format_RGB32);
    // The grey background shows whether the item paints at all: white at (50, 50) can only come
    // from the page. The returned image keeps its pixels when the next call fills again, since
    // QImage copies shared data before changing it.
    const auto picture = [&] {
        image.fill(Qt::gray);
        QPainter painter(&image);
        scene.render(&painter, image.rect(), item->boundingRect());
        return image;
    };
    const QImage before = picture();
    QCOMPARE(before.pixelColor(50, 50), QColor(Qt::white));
    auto *shape = new VyMarkupShape;
    QDomDocument markup;
    markup.appendChild(markup.createElementNS("urn:oasis:names:tc:opendocument:xmlns:drawing:1.0", "draw:rect"));
    shape->setMarkup(markup);
    // There is no view here, so the item itself has to show the change in the document.
    m_document->addShape(shape);
    QVERIFY(picture() != before);
}

void VessaPartTest::missingComponents()
{
    VyShapeRegistry *registry = VyShapeRegistry::instance();
    // The registry is shared by the whole process, so the two factories are kept and added again
    // at the end.
    VyShapeFactoryBase *text = registry->value("TextShapeID");
    VyShapeFactoryBase *picture = registry->value("PictureShape");
    registry->remove("TextShapeID");
    registry->remove("PictureShape");
    // Only starts a timer: the message and the exit wait for the event loop below.
    m_part->showStartUpWidget(nullptr);
    // Runs until showErrorAndDie() has asked and called exit(), whose code comes back here.
    QCOMPARE(QCoreApplication::exec(), 10);
    QCOMPARE(m_asked.size(), 1);
    // Both components are missing, but there is one message, and it is the later one about
    // pictures.
    QVERIFY(m_asked.first().text.contains("picture"));
    registry->add(text);
    registry->add(picture);
}

QTEST_MAIN(VessaPartTest)
#include "VessaPartTest.moc"
