// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Vy3dScene.h"
#include "VyGenStyles.h"
#include "VyOdfGraphicStyles.h"
#include "VyOdfStylesReader.h"
#include "VyOdfWriteStore.h"
#include "VyStyleStack.h"
#include "VyXmlDocument.h"
#include "VyXmlNS.h"
#include "VyXmlWriter.h"

#include <QBrush>
#include <QBuffer>
#include <QImage>
#include <QPen>
#include <QTransform>
#include <QtTest>

#include <cmath>
#include <memory>

namespace
{
/// Saves a graphic style into a document and reads it back.
class RoundTrip
{
public:
    // Runs the whole way in the constructor: save, write XML, parse it, and fill the reader and
    // the stack that the load functions ask afterwards. The type of the tool follows from the save
    // function, so brushes and pens share the code.
    template<class Tool>
    RoundTrip(void (*save)(VyGenStyle &, VyGenStyles &, const Tool &), const Tool &tool)
    {
        VyGenStyles styles;
        VyGenStyle style(VyGenStyle::GraphicAutoStyle);
        save(style, styles, tool);
        const QString name = styles.insert(style);
        QBuffer buffer;
        const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document"));
        // Both groups are needed: the shape's own style is an automatic one, while hatches,
        // gradients, pictures and dashes are inserted as styles of their own that it refers to by
        // name.
        styles.saveOdfStyles(VyGenStyles::DocumentStyles, writer.get());
        styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, writer.get());
        // Closes the root element; without it the buffer would hold no complete document to parse.
        writer->endElement();
        VyXmlDocument document;
        document.setContent(buffer.data());
        reader.createStyleMap(document, false);
        stack.setTypeProperties("graphic");
        // Relies on the style being found under the name that insert() gave it. There is no check,
        // so a style that was lost on the way breaks the test here.
        stack.push(*reader.findStyle(name, "graphic"));
    }

    VyOdfStylesReader reader;
    VyStyleStack stack;
};

// The value of draw:fill is taken from the stack, as loadOdfFillStyle() wants it from its caller.
QBrush saveAndLoad(const QBrush &brush)
{
    const RoundTrip trip(&VyOdfGraphicStyles::saveOdfFillStyle, brush);
    return VyOdfGraphicStyles::loadOdfFillStyle(trip.stack, trip.stack.property(VyXmlNS::draw, "fill"), trip.reader);
}

// The same for pens, with draw:stroke. The overloads are chosen by the argument's type.
QPen saveAndLoad(const QPen &pen)
{
    const RoundTrip trip(&VyOdfGraphicStyles::saveOdfStrokeStyle, pen);
    return VyOdfGraphicStyles::loadOdfStrokeStyle(trip.stack, trip.stack.property(VyXmlNS::draw, "stroke"), trip.reader);
}
}

class VyOdfGraphicStylesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test runs each of these slots as a test, except that transformations_data() supplies the
    // rows for transformations().
    void patterns();
    void gradientsAndPictures();
    void pens();
    void transformations_data();
    void transformations();
    void scene();
};

void VyOdfGraphicStylesTest::patterns()
{
    // Runs through the numbers of Qt's enum from no brush over solid and the dense patterns to the
    // hatches. Gradients and textures have higher numbers and are tested below.
    for (int style = Qt::NoBrush; style <= Qt::DiagCrossPattern; ++style) {
        const QBrush brush = saveAndLoad(QBrush(QColor("#123456"), Qt::BrushStyle(style)));
        QCOMPARE(int(brush.style()), style);
        // An empty brush is saved without its colour, so there is none to compare.
        if (style != Qt::NoBrush)
            QCOMPARE(brush.color().name(), QString("#123456"));
    }
    // The alpha passes through "50.1961%", which must be exact enough to give 128 again.
    QCOMPARE(saveAndLoad(QBrush(QColor(1, 2, 3, 128))).color().alpha(), 128);
}

void VyOdfGraphicStylesTest::gradientsAndPictures()
{
    QLinearGradient linear(0, 0.25, 1, 0.5);
    // Loaded gradients are in ObjectMode, so the original must be too, or the brushes would
    // differ.
    linear.setCoordinateMode(QGradient::ObjectMode);
    linear.setStops({{0, Qt::red}, {0.5, Qt::green}, {1, Qt::blue}});
    QCOMPARE(saveAndLoad(QBrush(linear)), QBrush(linear));
    // No focal point is given, so it lies in the centre, where loading puts it as well; the file
    // doesn't hold it.
    QRadialGradient radial(0.5, 0.25, 0.75);
    radial.setCoordinateMode(QGradient::ObjectMode);
    radial.setStops({{0, Qt::red}, {1, Qt::blue}});
    QCOMPARE(saveAndLoad(QBrush(radial)), QBrush(radial));

    QImage picture(3, 2, QImage::Format_ARGB32);
    picture.fill(Qt::red);
    QBrush brush;
    brush.setTextureImage(picture);
    // Decoding a PNG may choose another pixel format, so the formats are made equal before the
    // pixels are compared.
    QCOMPARE(saveAndLoad(brush).textureImage().convertToFormat(picture.format()), picture);
}

void VyOdfGraphicStylesTest::pens()
{
    // From NoPen to DashDotDotLine. Each dashed style must come back under its own name, not as a
    // custom pattern with equal lengths.
    for (int style = Qt::NoPen; style <= Qt::DashDotDotLine; ++style) {
        const QPen pen(QColor("#123456"), 2.5, Qt::PenStyle(style), Qt::RoundCap, Qt::MiterJoin);
        const QPen read = saveAndLoad(pen);
        QCOMPARE(int(read.style()), style);
        // Of an invisible pen only the style is saved; its colour and width are lost.
        if (style != Qt::NoPen)
            QCOMPARE(read, pen);
    }
    QPen own(Qt::red, 2);
    // Fits what a file can say: two dashes of 300%, one of 50%, and the same gap of 100%
    // everywhere. A pattern with unequal gaps would not come back unchanged.
    own.setDashPattern({3, 1, 3, 1, 0.5, 1});
    QCOMPARE(saveAndLoad(own).dashPattern(), own.dashPattern());
}

void VyOdfGraphicStylesTest::transformations_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QPointF>("target"); // of the point 10, 0
    QTest::newRow("nothing") << "" << QPointF(10, 0);
    // The quarter turn takes (10, 0) to (0, -10), upwards on the page. One inch is 72 points, so
    // the move ends at (72, -8).
    QTest::newRow("turned against the clock, then moved") << "rotate (1.5707963267949) translate (1in 2pt)" << QPointF(72, -8);
    QTest::newRow("moved, then turned") << "translate(0 10pt) rotate(1.5707963267949)" << QPointF(10, -10);
    // Twice 10 plus 1 is 21, and twice 0 plus 2 is 2: the offsets are added after the scaling.
    QTest::newRow("matrix") << "matrix(2 0 0 2 1pt 2pt)" << QPointF(21, 2);
    QTest::newRow("one factor for both") << "scale(3)" << QPointF(30, 0);
}

void VyOdfGraphicStylesTest::transformations()
{
    QFETCH(QString, text);
    QFETCH(QPointF, target);
    const QTransform transformation = VyOdfGraphicStyles::loadTransformation(text);
    // Compares with a tolerance, because the angle in the text is a rounded quarter turn.
    const QPointF difference = transformation.map(QPointF(10, 0)) - target;
    QVERIFY(std::hypot(difference.x(), difference.y()) < 1e-6);
    // Whatever list was read, it is saved as a single matrix, and that must give the same
    // transformation.
    QCOMPARE(VyOdfGraphicStyles::loadTransformation(VyOdfGraphicStyles::saveTransformation(transformation)), transformation);
    QVERIFY(!VyOdfGraphicStyles::saveTransformation(transformation, false).contains("pt"));
}

void VyOdfGraphicStylesTest::scene()
{
    VyXmlDocument document;
    // The prefix is "d" on purpose of the check below: elements are known by namespace, and the
    // output has the usual prefix.
    QVERIFY(document.setContent("<d:scene xmlns:d='urn:oasis:names:tc:opendocument:xmlns:dr3d:1.0' d:distance='1cm' d:transform='t'><d:light d:direction='(0 0 1)'/><d:cube/></d:scene>"));
    const std::unique_ptr<Vy3dScene> scene(load3dScene(document.documentElement()));
    QVERIFY(scene);
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    writer.startElement("dr3d:scene");
    scene->saveOdfAttributes(writer);
    scene->saveOdfChildren(writer);
    writer.endElement();
    // The distance is followed directly by the light, so the unreadable transform "t" is not
    // written.
    QVERIFY(buffer.data().startsWith("<dr3d:scene dr3d:distance=\"1cm\"><dr3d:light "));
    // The light is the last child written; the cube doesn't appear among the scene's children.
    QVERIFY(buffer.data().endsWith(" dr3d:direction=\"(0 0 1)\"/></dr3d:scene>"));
    // The last child is the cube, and an element that is no scene gives null.
    QVERIFY(!load3dScene(document.documentElement().lastChildElement()));
}

// Brushes, pens and images work without a GUI application, so the test needs no display.
QTEST_GUILESS_MAIN(VyOdfGraphicStylesTest)
#include "VyOdfGraphicStylesTest.moc"
