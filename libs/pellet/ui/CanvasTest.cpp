// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestCanvas.h"
#include "VyPointerEvent.h"
#include "VySelection.h"
#include "VyShapePresenceCommand.h"

#include <QScrollBar>
#include <QtTest>

Q_DECLARE_METATYPE(VyCanvasController::CanvasMode)

namespace
{
const QRectF under(100, 100, 80, 40);
const QRectF above(140, 120, 80, 40);

/// Presses, moves in steps and releases, in pixels of the canvas.
void drag(QWidget *canvas, const QPoint &from, const QPoint &to, Qt::KeyboardModifiers modifiers = {})
{
    const auto send = [&](QEvent::Type type, const QPoint &pos, Qt::MouseButton button, Qt::MouseButtons buttons) {
        QMouseEvent event(type, pos, canvas->mapToGlobal(pos), button, buttons, modifiers);
        QCoreApplication::sendEvent(canvas, &event);
    };
    send(QEvent::MouseButtonPress, from, Qt::LeftButton, Qt::LeftButton);
    for (int step = 1; step <= 4 && from != to; ++step)
        send(QEvent::MouseMove, from + (to - from) * step / 4, Qt::NoButton, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, to, Qt::LeftButton, Qt::NoButton);
}
}

/// The built-in tool and the canvas it works on.
class CanvasTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init()
    {
        document = std::make_unique<TestDocument>();
        document->page.addShape(new TestBox(under));
        document->page.addShape(new TestBox(above));
    }

    void oneDragIsOneStep_data()
    {
        QTest::addColumn<QVector<QPoint>>("clicks");
        QTest::addColumn<QPoint>("from");
        QTest::addColumn<QPoint>("to");
        QTest::addColumn<int>("steps");
        QTest::addColumn<QRectF>("result");

        const QPoint inside(110, 110);
        const QVector<QPoint> selected{inside};
        QTest::newRow("move") << QVector<QPoint>() << inside << QPoint(210, 130) << 1 << under.translated(100, 20);
        QTest::newRow("resize at a corner") << selected << QPoint(96, 96) << QPoint(76, 86) << 1 << under.adjusted(-20, -10, 0, 0);
        QTest::newRow("resize at an edge") << selected << QPoint(96, 120) << QPoint(56, 200) << 1 << under.adjusted(-40, 0, 0, 0);
        QTest::newRow("an edge stops at the other") << selected << QPoint(96, 120) << QPoint(350, 120) << 1 << QRectF(179, 100, 1, 40);
        QTest::newRow("not before the document begins") << QVector<QPoint>() << inside << QPoint(-100, 130) << 1 << QRectF(0, 120, 80, 40);
        QTest::newRow("a trembling click") << QVector<QPoint>() << inside << QPoint(111, 111) << 0 << under;
        QTest::newRow("there and back") << QVector<QPoint>() << inside << inside << 0 << under;
        QTest::newRow("beside") << QVector<QPoint>() << QPoint(20, 20) << QPoint(300, 200) << 0 << under;
    }
    void oneDragIsOneStep()
    {
        QFETCH(QVector<QPoint>, clicks);
        QFETCH(QPoint, from);
        QFETCH(QPoint, to);
        QFETCH(int, steps);
        QFETCH(QRectF, result);

        TestWindow window(*document);
        for (const QPoint &click : clicks)
            drag(window.canvas, click, click);
        drag(window.canvas, from, to);
        QCOMPARE(document->stack.count(), steps);
        QCOMPARE(box(0), result);
        document->stack.undo();
        QCOMPARE(box(0), under);
        document->stack.redo();
        QCOMPARE(box(0), result);
    }

    void worksWhereverTheCanvasIsScrolled_data()
    {
        QTest::addColumn<VyCanvasController::CanvasMode>("mode");
        QTest::addColumn<qreal>("zoom");
        QTest::addColumn<QSizeF>("page");
        QTest::addColumn<QPoint>("scrolled");
        QTest::addColumn<QPoint>("begin");

        const auto sheet = VyCanvasController::Spreadsheet;
        const auto page = VyCanvasController::Centered;
        QTest::newRow("sheet") << sheet << 1.0 << QSizeF(2000, 2000) << QPoint(60, 50) << QPoint(-60, -50);
        QTest::newRow("sheet, zoomed") << sheet << 2.0 << QSizeF(2000, 2000) << QPoint(160, 150) << QPoint(-160, -150);
        QTest::newRow("small sheet") << sheet << 1.0 << QSizeF(300, 200) << QPoint(0, 0) << QPoint(0, 0);
        QTest::newRow("page") << page << 1.0 << QSizeF(2000, 2000) << QPoint(60, 50) << QPoint(-60, -50);
        QTest::newRow("page, zoomed") << page << 0.5 << QSizeF(2000, 500) << QPoint(20, 0) << QPoint(-20, 25);
        QTest::newRow("small page") << page << 1.0 << QSizeF(300, 200) << QPoint(0, 0) << QPoint(50, 50);
    }
    void worksWhereverTheCanvasIsScrolled()
    {
        QFETCH(VyCanvasController::CanvasMode, mode);
        QFETCH(qreal, zoom);
        QFETCH(QSizeF, page);
        QFETCH(QPoint, scrolled);
        QFETCH(QPoint, begin);

        TestWindow window(*document, zoom, mode);
        window.controller.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        window.controller.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        window.controller.updateDocumentSize((page * zoom).toSize());
        window.controller.horizontalScrollBar()->setValue(scrolled.x());
        window.controller.verticalScrollBar()->setValue(scrolled.y());
        QCOMPARE(QPoint(window.controller.canvasOffsetX(), window.controller.canvasOffsetY()), begin);
        QCOMPARE(window.canvas->documentOffset(), -begin);
        QCOMPARE(window.canvas->geometry(), window.controller.viewport()->rect());

        const QPoint inside = (under.topLeft() * zoom + begin + QPointF(5, 5)).toPoint();
        QCOMPARE(window.canvas->viewToDocument(inside), under.topLeft() + QPointF(5, 5) / zoom);
        drag(window.canvas, inside, inside + QPoint(40, 20));
        QCOMPARE(box(0), under.translated(QPointF(40, 20) / zoom));
    }

    void aZoomOrAResizeKeepsTheRangeRight()
    {
        TestWindow window(*document);
        const QScrollBar *bar = window.controller.verticalScrollBar();
        window.controller.updateDocumentSize(QSize(100, 1000));
        QCOMPARE(bar->maximum(), 1000 - window.controller.viewport()->height());
        QCOMPARE(bar->pageStep(), window.controller.viewport()->height());
        window.controller.resize(400, 500);
        QTRY_COMPARE(bar->maximum(), 1000 - window.controller.viewport()->height());

        window.controller.ensureVisible(QRectF(0, 700, 10, 10), true);
        QCOMPARE(bar->value() + bar->pageStep(), 710);
        window.controller.ensureVisible(QRectF(0, 600, 10, 10), true);
        QCOMPARE(bar->value() + bar->pageStep(), 710);
        window.controller.ensureVisible(QRectF(0, 20, 10, 10), true);
        QCOMPARE(bar->value(), 20);
        window.controller.updateDocumentSize(QSize(100, 100));
        QCOMPARE(window.canvas->documentOffset(), QPoint());
    }

    void scrollsByTheBarsOfTheView()
    {
        QWidget view;
        auto *bar = new QScrollBar(&view);
        TestWindow window(*document);
        window.controller.setVerticalScrollBar(bar);
        window.controller.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        bar->setParent(&view);
        connect(bar, &QScrollBar::valueChanged, &window.controller, &VyCanvasController::updateCanvasOffsetY);
        window.controller.updateDocumentSize(QSize(100, 1000));
        QSignalSpy moves(&window.controller, &VyCanvasController::moveDocumentOffset);
        bar->setValue(50);
        QCOMPARE(moves.count(), 1);
        QCOMPARE(window.canvas->documentOffset(), QPoint(0, 50));
    }

    void scrollsWhileADragIsHeldOutside()
    {
        TestWindow window(*document);
        window.controller.updateDocumentSize(QSize(2000, 2000));
        QWidget *canvas = window.canvas;
        QTest::mousePress(canvas, Qt::LeftButton, {}, {110, 110});
        const QPoint outside(110, canvas->height() + 30);
        QMouseEvent move(QEvent::MouseMove, outside, Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(canvas, &move);
        QTRY_VERIFY(window.canvas->documentOffset().y() > 60);
        QTest::mouseRelease(canvas, Qt::LeftButton, {}, outside);
        QCOMPARE(box(0).y(), under.y() + outside.y() + window.canvas->documentOffset().y() - 110);
        QCOMPARE(document->stack.count(), 1);
        const QPoint offset = window.canvas->documentOffset();
        QTest::qWait(250);
        QCOMPARE(window.canvas->documentOffset(), offset);
    }

    void selectsSeveral()
    {
        TestWindow window(*document);
        const VySelection *selection = window.canvas->shapeManager()->selection();
        QSignalSpy changes(window.canvas->toolProxy(), &VyToolProxy::selectionChanged);
        drag(window.canvas, {150, 130}, {150, 130}); // where both are
        QCOMPARE(selection->selectedShapes(), {shape(1)});
        QCOMPARE(changes.last().first().toBool(), true);
        drag(window.canvas, {110, 110}, {110, 110}, Qt::ControlModifier);
        QCOMPARE(selection->selectedShapes(), (QList<VyShape *>{shape(1), shape(0)}));
        drag(window.canvas, {110, 110}, {120, 120}); // together
        QCOMPARE(box(0), under.translated(10, 10));
        QCOMPARE(box(1), above.translated(10, 10));
        drag(window.canvas, {20, 20}, {20, 20});
        QVERIFY(selection->selectedShapes().isEmpty());
        QCOMPARE(changes.last().first().toBool(), false);
        drag(window.canvas, {20, 20}, {200, 200}); // the band holds only one of them
        QCOMPARE(selection->selectedShapes(), {shape(0)});
    }

    void deletedShapesComeBackToTheirPlace()
    {
        TestWindow window(*document);
        VyShape *first = shape(0);
        drag(window.canvas, {110, 110}, {110, 110});
        QTest::keyClick(window.canvas, Qt::Key_Delete);
        QCOMPARE(document->page.shapes(), {shape(0)});
        QVERIFY(document->page.shapes() != QList<VyShape *>{first});
        QVERIFY(window.canvas->shapeManager()->selection()->selectedShapes().isEmpty());
        document->stack.undo();
        QCOMPARE(document->page.shapes().indexOf(first), 0);
        QCOMPARE(document->page.shapeCount(), 2);
        document->stack.redo();
        QCOMPARE(document->page.shapeCount(), 1);
        QTest::keyClick(window.canvas, Qt::Key_Delete); // nothing is selected
        QCOMPARE(document->stack.count(), 1);
    }

    void newShapesGoToTheirPage()
    {
        TestPage other;
        auto *added = new TestBox(under);
        document->stack.push(new VyShapePresenceCommand(document.get(), added, true, nullptr, &other));
        QCOMPARE(other.shapes(), {added});
        document->stack.undo();
        QCOMPARE(other.shapeCount(), 0);
        document->stack.clear(); // and the shape with it, or the sanitizer complains
    }

    void shapesMayDieAtAnyTime()
    {
        TestWindow window(*document);
        QWidget *canvas = window.canvas;
        drag(canvas, {110, 110}, {110, 110});
        delete shape(0);
        QVERIFY(window.canvas->shapeManager()->selection()->selectedShapes().isEmpty());

        QTest::mousePress(canvas, Qt::LeftButton, {}, {150, 130});
        QMouseEvent move(QEvent::MouseMove, QPoint(250, 230), Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(canvas, &move);
        delete shape(0);
        QCoreApplication::sendEvent(canvas, &move);
        QTest::mouseRelease(canvas, Qt::LeftButton, {}, {250, 230});
        QCOMPARE(document->stack.count(), 0);
        canvas->grab();
    }

    void callsADragOff_data()
    {
        QTest::addColumn<bool>("byKey");
        QTest::newRow("Escape") << true;
        QTest::newRow("another page") << false;
    }
    void callsADragOff()
    {
        QFETCH(bool, byKey);
        TestWindow window(*document);
        QTest::mousePress(window.canvas, Qt::LeftButton, {}, {110, 110});
        QMouseEvent move(QEvent::MouseMove, QPoint(250, 230), Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(window.canvas, &move);
        QVERIFY(box(0) != under);
        if (byKey)
            QTest::keyClick(window.canvas, Qt::Key_Escape);
        else
            window.canvas->shapeManager()->setShapes({});
        QCOMPARE(box(0), under);
        QTest::mouseRelease(window.canvas, Qt::LeftButton, {}, {250, 230});
        QCOMPARE(document->stack.count(), 0);
    }

    void onlySelectsWhatMustStay()
    {
        document->isProtected = true;
        TestWindow window(*document);
        drag(window.canvas, {110, 110}, {210, 130});
        QCOMPARE(window.canvas->shapeManager()->selection()->selectedShapes(), {shape(0)});
        drag(window.canvas, {96, 96}, {50, 50});
        QTest::keyClick(window.canvas, Qt::Key_Delete);
        QCOMPARE(document->stack.count(), 0);
        QCOMPARE(box(0), under);
    }

    void keepsToTheGridAndTheProportions()
    {
        TestWindow window(*document);
        window.canvas->snaps = true;
        drag(window.canvas, {110, 110}, {123, 127});
        QCOMPARE(box(0), QRectF(110, 120, 80, 40));
        window.canvas->snaps = false;
        drag(window.canvas, {194, 164}, {234, 164}, Qt::ShiftModifier);
        QCOMPARE(box(0), QRectF(110, 120, 120, 60));
    }

    void framesStandWhereTheCanvasShowsTheShape()
    {
        TestWindow window(*document);
        drag(window.canvas, {110, 110}, {110, 110});
        const QColor frame = window.canvas->palette().color(QPalette::Highlight);
        const int width = window.canvas->width();
        const int edge = qRound(under.left());
        QCOMPARE(window.canvas->grab().toImage().pixelColor(edge, 110), frame);
        window.canvas->setLayoutDirection(Qt::RightToLeft);
        const QImage mirrored = window.canvas->grab().toImage();
        QVERIFY(mirrored.pixelColor(width - edge, 110) == frame || mirrored.pixelColor(width - edge - 1, 110) == frame);
    }

    void copiesOfEventsAreAcceptedTogether()
    {
        QMouseEvent event(QEvent::MouseButtonPress, QPoint(3, 4), Qt::RightButton, Qt::RightButton, {});
        VyPointerEvent original(&event, QPointF(1, 2));
        VyPointerEvent copy(&original, QPointF(5, 6));
        copy.ignore();
        QVERIFY(!original.isAccepted() && !event.isAccepted());
        original.accept();
        QVERIFY(copy.isAccepted());
        QCOMPARE(copy.point, QPointF(5, 6));
        QCOMPARE(copy.pos(), QPoint(3, 4));
    }

private:
    VyShape *shape(int place) const { return document->page.shapes().at(place); }
    QRectF box(int place) const { return static_cast<TestBox *>(shape(place))->box(); }

    std::unique_ptr<TestDocument> document;
};

QTEST_MAIN(CanvasTest)
#include "CanvasTest.moc"
