// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDocumentResourceManager.h"
#include "VyShapeContainer.h"
#include "VyShapeFactoryBase.h"
#include "VyShapeLoadingContext.h"
#include "VyShapeObserver.h"
#include "VyShapeRegistry.h"
#include "VyShapeSavingContext.h"
#include "VyViewConverter.h"

#include <QtTest>
#include <VyEmbeddedDocumentSaver.h>
#include <VyGenStyles.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyPluginLoader.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

namespace
{
/// Keeps nothing but what every shape keeps.
class Plain : public VyShapeContainer
{
public:
    void paintComponent(QPainter &, const VyViewConverter &, VyShapePaintingContext &) override { }
    // Reads with the same mask that saveOdf() writes with, so whatever is read is also meant to
    // come out again.
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override
    {
        return loadOdfAttributes(element, context, 0xffff);
    }
    void saveOdf(VyShapeSavingContext &context) const override
    {
        context.xmlWriter().startElement("draw:rect");
        saveOdfAttributes(context, 0xffff);
        context.xmlWriter().endElement();
    }
    // In the order of arrival, so that tests can check the sequence as well as the kinds.
    QVector<ChangeType> changes;

protected:
    void shapeChanged(ChangeType type, VyShape *) override { changes.append(type); }
};

// Only counts the calls, and so has to live longer than the shapes it watches.
class Witness : public VyShapeObserver
{
public:
    void shapeUpdated(const VyShape *) override { ++updates; }
    void shapeDying(VyShape *) override { ++deaths; }
    int updates = 0;
    int deaths = 0;
};
}

// Qt Test runs the private slots in the order of their declaration, with initTestCase() before all
// others.
class VyShapeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void containers();
    void changesAreTold();
    void transformationInAView();
    void attributesAndStyleSurvive();
    void deferredShape();
    void resourceManagersOfFactories();
};

void VyShapeTest::initTestCase()
{
    // Has to come before the first call of VyShapeRegistry::instance(), which looks for plug-ins
    // only once in the process.
    VyPluginLoader::addFolder(QCoreApplication::applicationDirPath() + "/testplugins");
}

void VyShapeTest::containers()
{
    // Declared before `other`, and therefore destroyed after it: the shape that `other` still
    // holds at the end can report its death to a living witness.
    Witness witness;
    Plain other;
    {
        Plain container;
        auto *stays = new Plain;
        auto *moves = new Plain;
        auto *dies = new Plain;
        for (Plain *shape : {stays, moves, dies}) {
            container.addShape(shape);
            shape->addObserver(&witness);
        }
        // Goes straight from one container to the other, without being removed from the first by
        // hand.
        other.addShape(moves);
        delete dies;
        // Neither the moved nor the deleted shape may be left behind in the list.
        QCOMPARE(container.shapes(), QList<VyShape *>{stays});
        QCOMPARE(moves->parentContainer(), &other);
    }
    // One death is the explicit delete, the other is `stays`, which went with its container at the
    // end of the block. The moved shape lives on in `other`.
    QCOMPARE(witness.deaths, 2);
    QCOMPARE(other.shapeCount(), 1);
}

void VyShapeTest::changesAreTold()
{
    Witness witness;
    Plain container;
    auto *shape = new Plain;
    shape->addObserver(&witness);
    shape->setSize({5, 5});
    // The same size again must not be told: the list below has a single SizeChanged.
    shape->setSize({5, 5});
    shape->setPosition({1, 1});
    container.addShape(shape);
    QCOMPARE(shape->changes,
             QVector<VyShape::ChangeType>({VyShape::SizeChanged, VyShape::PositionChanged, VyShape::ParentChanged}));
    // Only that the observer hears something is checked, not how often.
    QVERIFY(witness.updates > 0);
}

void VyShapeTest::transformationInAView()
{
    Plain container;
    container.setPosition({100, 0});
    auto *shape = new Plain;
    shape->setPosition({10, 20});
    shape->setSize({30, 40});
    container.addShape(shape);
    // The container's position is added to the shape's own: 100 + 10 = 110 across and 0 + 20 = 20
    // down.
    QCOMPARE(shape->boundingRect(), QRectF(110, 20, 30, 40));
    const VyViewConverter converter(2, 3);
    // The origin of the shape lies at (110, 20) in the document; with 2 and 3 pixels per point
    // that makes (220, 60).
    QCOMPARE(shape->absoluteTransformation(&converter).map(QPointF()), QPointF(220, 60));
}

void VyShapeTest::attributesAndStyleSurvive()
{
    VyXmlDocument document;
    QString message;
    const QByteArray prefix = "xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\" "
                              "xmlns:style=\"urn:oasis:names:tc:opendocument:xmlns:style:1.0\" "
                              "xmlns:draw=\"urn:oasis:names:tc:opendocument:xmlns:drawing:1.0\" "
                              "xmlns:svg=\"urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0\"";
    // The message is passed along so that a mistake in the markup shows up as a parser error, not
    // as a puzzling failure further down.
    QVERIFY2(
        document.setContent("<office:document-content " + prefix
                                + "><office:automatic-styles>"
                                  "<style:style style:name=\"gr1\" style:family=\"graphic\"><style:graphic-properties "
                                  "draw:fill-color=\"#ff0000\"/></style:style></office:automatic-styles>"
                                  "<draw:rect draw:name=\"n\" draw:z-index=\"3\" draw:style-name=\"gr1\" "
                                  "svg:width=\"10pt\" svg:height=\"20pt\" draw:transform=\"rotate(1.5707963267949) "
                                  "translate(100pt 50pt)\"/></office:document-content>",
                            &message),
        qPrintable(message));
    VyOdfStylesReader reader;
    reader.createStyleMap(document, false);
    VyOdfLoadingContext odfContext(reader, nullptr);
    VyShapeLoadingContext loadingContext(odfContext, nullptr);
    Plain shape;
    QVERIFY(shape.loadOdf(document.documentElement().lastChildElement(), loadingContext));
    // A quarter turn swaps the sides, so the box of the 10 by 20 shape is 20 wide. The angle is a
    // rounded decimal number, hence the tolerance.
    QVERIFY(qAbs(shape.boundingRect().width() - 20) < 0.001);
    // The turn lifts the shape above its origin, to between -10 and 0, and the translation by 50
    // then puts the top at 40. Turned the other way it would be at 50.
    QVERIFY(qAbs(shape.boundingRect().top() - 40) < 0.001);

    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    VyGenStyles styles;
    VyEmbeddedDocumentSaver saver;
    VyShapeSavingContext savingContext(writer, styles, saver);
    shape.saveOdf(savingContext);
    writer.device();
    // The width has to be the 10pt from before the turn; the rotation is carried by the
    // transformation alone.
    for (const char *part :
         {"draw:name=\"n\"", "draw:z-index=\"3\"", "draw:style-name=\"gr1\"", "svg:width=\"10pt\"", "draw:transform="})
        QVERIFY2(buffer.data().contains(part), buffer.data());
    // The name in the shape is of no use unless the style itself was handed to the collection
    // under that name, with its fill.
    QCOMPARE(styles.style("gr1")->property("draw:fill-color"), QString("#ff0000"));
}

void VyShapeTest::deferredShape()
{
    VyShapeFactoryBase *factory = VyShapeRegistry::instance()->value("SketchShape");
    QVERIFY(factory);
    QCOMPARE(factory->name(), QString("Shape for tests"));
    QVERIFY(factory->children().isEmpty()); // its library is not loaded yet

    VyXmlDocument document;
    // A table element lies outside the drawing namespaces, so the registry's fallback to
    // VyMarkupShape can't apply. A shape can come only from a factory.
    QVERIFY(document.setContent("<t:table xmlns:t=\"urn:oasis:names:tc:opendocument:xmlns:table:1.0\"/>"));
    VyOdfStylesReader reader;
    VyOdfLoadingContext odfContext(reader, nullptr);
    VyShapeLoadingContext context(odfContext, nullptr);
    // The caller owns what the registry creates.
    const std::unique_ptr<VyShape> shape(
        VyShapeRegistry::instance()->createShapeFromOdf(document.documentElement(), context));
    QVERIFY(shape);
    QCOMPARE(shape->shapeId(), QString("SketchShape"));
}

void VyShapeTest::resourceManagersOfFactories()
{
    const VyShapeFactoryBase *factory = VyShapeRegistry::instance()->value("SketchShape");
    // Lives outside the block, and so is still there when the list is checked.
    VyDocumentResourceManager stays;
    {
        VyDocumentResourceManager dies;
        factory->newDocumentResourceManager(&dies);
        // Added after the other one, so no later call clears out the dead entry; the getter itself
        // has to leave it out.
        factory->newDocumentResourceManager(&stays);
    }
    QCOMPARE(factory->documentResourceManagers(), QList<VyDocumentResourceManager *>{&stays});
}

// Supplies main() with an application object, which applicationDirPath() in initTestCase() needs.
QTEST_MAIN(VyShapeTest)
#include "VyShapeTest.moc"
