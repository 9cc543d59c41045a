// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCanvasControllerWidget.h"
#include "VyColorPopupAction.h"
#include "VyCsvImportDialog.h"
#include "VyDpi.h"
#include "VyPageLayoutDialog.h"
#include "VyPostscriptPaintDevice.h"
#include "VyUnitDoubleSpinBox.h"
#include "VyZoomAction.h"
#include "VyZoomController.h"
#include "VyZoomHandler.h"

#include <KActionCollection>

#include <QComboBox>
#include <QFontMetricsF>
#include <QLineEdit>
#include <QScrollBar>
#include <QSignalSpy>
#include <QToolButton>
#include <QtTest>

// Checks the widgets by what they return, show and send, partly with simulated keys and clicks. Qt
// Test runs the private slots one after the other, but dividesText() once for each row that
// dividesText_data() adds. Each test makes the widgets that it needs, while the resolution in
// zoomKeepsTheTopLeft() is set on a shared object. Checks within a test often build on those
// before them, so their order counts.
class VyWidgetsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void textIsMeasuredInPoints();
    void unitBoxKeepsTheLength();
    void zoomKeepsTheTopLeft();
    void zoomTakesAnyPercentage();
    void colorComesWithEachChoice();
    void marginsLeaveRoom();

    void dividesText_data();
    void dividesText();
    void csvFollowsItsSettings();
    void csvOfOthers();
    void separatorsStayApart();
};

void VyWidgetsTest::textIsMeasuredInPoints()
{
    VyPostscriptPaintDevice device;
    QFont font;
    font.setPointSizeF(12);
    // At 72 dots per inch a point is a pixel: 12 * 72 / 72 = 12.
    QCOMPARE(QFontInfo(QFont(font, &device)).pixelSize(), 12);
}

void VyWidgetsTest::unitBoxKeepsTheLength()
{
    constexpr double third = 100.0 / 3;
    VyUnitDoubleSpinBox box;
    box.changeValue(third);
    // Read back, as the box rounds to its ten decimals.
    const double value = box.value();
    for (const VyUnit::Type unit : {VyUnit::Inch, VyUnit::Centimeter, VyUnit::Millimeter})
        box.setUnit(VyUnit(unit));
    // 100 / 3 * 25.4 / 72 = 11.759, which is shown with two decimals.
    QCOMPARE(box.text(), "11.76 mm");
    QTest::keyClick(&box, Qt::Key_Return);
    // QCOMPARE would let a small difference between doubles pass.
    QVERIFY(box.value() == value);

    box.setUnit(VyUnit(VyUnit::Inch));
    box.selectAll();
    QTest::keyClicks(&box, "2");
    box.setUnit(VyUnit(VyUnit::Point)); // the 2 was meant in inches
    QCOMPARE(box.value(), 144.0);
    QCOMPARE(box.text(), "144.00 pt");

    box.setMaximum(200);
    box.selectAll();
    QTest::keyClicks(&box, "300");
    QTest::keyClick(&box, Qt::Key_Return);
    // 300 can be typed but not kept; whether the box falls back or stops at its maximum is left
    // open.
    QVERIFY(box.value() <= 200);
}

void VyWidgetsTest::zoomKeepsTheTopLeft()
{
    // One point is one pixel at zoom 1, so the numbers below can be worked out by hand.
    VyDpi::self()->setDpi(72, 72);
    VyZoomHandler handler;
    KActionCollection actions(static_cast<QObject *>(nullptr));
    VyCanvasControllerWidget canvas(&actions, nullptr);
    canvas.setCanvasMode(VyCanvasController::Spreadsheet);
    canvas.resize(100, 100);
    canvas.show();
    VyZoomController controller(&canvas, &handler, &actions);
    controller.setDocumentSize(QSizeF(1000, 1000));
    canvas.verticalScrollBar()->setValue(300);

    qreal zoomSeen = 0;
    // Read inside the signal: the handler must have the new zoom by the time others hear of it.
    connect(&controller, &VyZoomController::zoomChanged, this, [&] { zoomSeen = handler.zoomedResolutionX(); });
    controller.setZoom(VyZoomMode::Constant, 2);
    QCOMPARE(zoomSeen, 2.0);
    // 300 * 2: what was at the top edge stays there.
    QCOMPARE(canvas.verticalScrollBar()->value(), 600);
    QCOMPARE(canvas.verticalScrollBar()->maximum() + canvas.viewport()->height(), 2000);

    actions.action("view_zoom_out")->trigger();
    QCOMPARE(handler.zoom(), 1.5);
    actions.action("view_zoom_in")->trigger();
    QCOMPARE(handler.zoom(), 2.0);
}

void VyWidgetsTest::zoomTakesAnyPercentage()
{
    VyZoomAction action;
    const std::unique_ptr<QWidget> widget(action.createWidget(nullptr));
    const auto box = qobject_cast<QComboBox *>(widget.get());
    // The spy can record an argument only if its type is registered.
    qRegisterMetaType<VyZoomMode::Mode>("VyZoomMode::Mode");
    QSignalSpy spy(&action, &VyZoomAction::chosen);
    box->setEditText("130 %");
    QTest::keyClick(box, Qt::Key_Return);
    QCOMPARE(spy.size(), 1);
    QCOMPARE(spy.first().at(1).toDouble(), 1.3);

    action.show(VyZoomMode::Constant, 1.3);
    QCOMPARE(box->currentText(), "130%");
    box->setEditText("a lot");
    QTest::keyClick(box, Qt::Key_Return);
    // Still the one from before: a text without a number sends nothing and gives way to the last
    // zoom shown.
    QCOMPARE(spy.size(), 1);
    QCOMPARE(box->currentText(), "130%");
}

void VyWidgetsTest::colorComesWithEachChoice()
{
    VyColorPopupAction action;
    QVector<QColor> chosen;
    connect(&action, &VyColorPopupAction::colorChanged, this, [&](const VyColor &color) { chosen << color.toQColor(); });
    action.setCurrentColor(Qt::yellow);
    QCOMPARE(chosen.size(), 0);

    QWidget parent;
    const auto button = qobject_cast<QToolButton *>(action.requestWidget(&parent));
    QTest::mouseClick(button, Qt::LeftButton, Qt::NoModifier, QPoint(5, button->height() / 2));
    QTest::mouseClick(button, Qt::LeftButton, Qt::NoModifier, QPoint(5, button->height() / 2));
    QCOMPARE(chosen, QVector<QColor>({Qt::yellow, Qt::yellow}));
}

void VyWidgetsTest::marginsLeaveRoom()
{
    VyPageLayout layout;
    layout.leftMargin = 100000;
    VyPageLayoutDialog dialog(nullptr, layout);
    layout = dialog.pageLayout();
    // Less, not equal: the dialog leaves 30 points between them.
    QVERIFY(layout.leftMargin + layout.rightMargin < layout.width);
}

void VyWidgetsTest::dividesText_data()
{
    QTest::addColumn<QByteArray>("text");
    QTest::addColumn<QString>("delimiter");
    QTest::addColumn<QString>("fields"); // of a line between bars, lines between slashes

    QTest::newRow("nothing") << QByteArray() << "," << "";
    QTest::newRow("all ends of lines") << QByteArray("a\r\nb\rc\nd") << "," << "a/b/c/d";
    // The missing field comes out empty, and the line break at the end begins no further line.
    QTest::newRow("short line") << QByteArray("a,b\nc\n") << "," << "a|b/c|";
    QTest::newRow("quoted delimiter and line break") << QByteArray("\"a,\nb\",c") << "," << "a,\nb|c";
    QTest::newRow("doubled quote") << QByteArray("\"say \"\"hi\"\"\",c") << "," << "say \"hi\"|c";
    QTest::newRow("text behind the quote") << QByteArray("\"a\"b,c") << "," << "ab|c";
    // Without its end the quote is an ordinary character, and the line ends at its break.
    QTest::newRow("unclosed quote") << QByteArray("x,\"a\"\"\nb,c") << "," << "x|\"a\"\"/b|c";
    QTest::newRow("only an opening quote") << QByteArray("a,\"") << "," << "a|\"";
    QTest::newRow("last field empty") << QByteArray("a,") << "," << "a|";
    QTest::newRow("empty line") << QByteArray("a\n\nb") << "," << "a//b";
    // Without a delimiter, quotes mean nothing either and stay in the text.
    QTest::newRow("no delimiter") << QByteArray("\"a\",b\nc") << "" << "\"a\",b/c";
    QTest::newRow("long delimiter") << QByteArray("a:b::c") << "::" << "a:b|c";
    // In two literals, or the "a" would count as a further digit of \xBF.
    QTest::newRow("byte-order mark") << QByteArray("\xEF\xBB\xBF"
                                                   "a,b")
                                     << "," << "a|b";
    QTest::newRow("delimiter of several bytes") << QByteArray("a€b") << "€" << "a|b";
    // The length is given, as the text would end at its null character otherwise.
    QTest::newRow("null character") << QByteArray("a\0b,c", 5) << "," << QString("a") + QChar(0) + "b|c";
    constexpr int many = 1 << 20; // the text is decoded bit by bit
    QTest::newRow("long text with letters of two bytes") << "a," + QByteArray("ä").repeated(many) + 'b' << "," << "a|" + QString("ä").repeated(many) + 'b';
    // Here the letters start at odd bytes, so that a piece of 1 << 20 bytes ends between the two
    // bytes of one; above they start at even ones, and the cut falls between letters.
    QTest::newRow("the same, shifted") << "," + QByteArray("ä").repeated(many) << "," << '|' + QString("ä").repeated(many);
}

void VyWidgetsTest::dividesText()
{
    QFETCH(QByteArray, text);
    QFETCH(QString, delimiter);
    VyCsvImportDialog dialog;
    dialog.setDelimiter(delimiter);
    dialog.setData(text);

    QStringList lines;
    for (int row = 0; row < dialog.rows(); ++row) {
        QStringList fields;
        for (int column = 0; column < dialog.cols(); ++column)
            fields << dialog.text(row, column);
        lines << fields.join('|');
    }
    QTEST(lines.join('/'), "fields");
    QCOMPARE(dialog.text(dialog.rows(), 0), QString());
}

void VyWidgetsTest::csvFollowsItsSettings()
{
    VyCsvImportDialog dialog;
    dialog.setData({});
    dialog.setData("a;b\nc;d");
    QCOMPARE(dialog.cols(), 1);
    dialog.setDelimiter(";");
    QCOMPARE(dialog.cols(), 2);
    dialog.setDataType(1, VyCsvImportDialog::Text);
    QCOMPARE(dialog.dataType(1), VyCsvImportDialog::Text);
    QCOMPARE(dialog.dataType(2), VyCsvImportDialog::Generic);
}

/// A file of another country, or of an older program, is read as it was meant.
void VyWidgetsTest::csvOfOthers()
{
    VyCsvImportDialog dialog;
    dialog.setDelimiter(";");
    dialog.setDecimalSymbol(",");
    dialog.setDelimiter(",");
    // The comma takes over as delimiter, so the decimal symbol becomes "." and pushes the
    // thousands separator to ",".
    QCOMPARE(dialog.decimalSymbol() + dialog.thousandsSeparator(), QString(".,"));
    dialog.setDelimiter("\t");
    // The remembered "," is back and pushes the separator to "." in turn.
    QCOMPARE(dialog.decimalSymbol() + dialog.thousandsSeparator(), QString(",."));

    // 0xF6 is no UTF-8, so the dialog turns to windows-1252, where 0x80 is the euro sign.
    dialog.setData("K\xF6ln\t\x80");
    QCOMPARE(dialog.text(0, 0) + dialog.text(0, 1), QString::fromUtf8("Köln€"));
    dialog.setData("K\xF6ln\t\x80");
    QCOMPARE(dialog.text(0, 0), QString::fromUtf8("Köln"));
}

void VyWidgetsTest::separatorsStayApart()
{
    VyCsvImportDialog dialog;
    dialog.setDecimalSymbol(",");
    // It was "," from the start and had to move.
    QCOMPARE(dialog.thousandsSeparator(), ".");
    dialog.setThousandsSeparator(",");
    QCOMPARE(dialog.decimalSymbol(), ".");
    // Not in the list, so select() has to add it.
    dialog.setThousandsSeparator(QChar(0x202F)); // as some countries have it
    QCOMPARE(dialog.thousandsSeparator(), QString(QChar(0x202F)));
}

// The class is declared in a source file, so what moc makes of it has to be included below.
QTEST_MAIN(VyWidgetsTest)
#include "VyWidgetsTest.moc"
