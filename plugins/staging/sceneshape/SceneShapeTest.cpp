// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SceneShapeFactory.h"
#include "Vector3D.h"

#include <QtTest>
#include <VyEmbeddedDocumentSaver.h>
#include <VyGenStyles.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyShape.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeSavingContext.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

namespace
{
// Checks how vectors and scenes come through being read and written. The main path is in saved():
// the scene is wrapped in a document with the namespaces and a style named deep, the factory
// decides on it, and a default shape loads it and writes it to a buffer. scenesComeBack() looks
// for an expected part in that markup, while looks() inspects the styles gathered on the way.
// Empty markup means that the scene was declined.
VyXmlDocument document(const QByteArray &scene)
{
    VyXmlDocument document;
    document.setContent("<office:document xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\""
                        " xmlns:style=\"urn:oasis:names:tc:opendocument:xmlns:style:1.0\""
                        " xmlns:draw=\"urn:oasis:names:tc:opendocument:xmlns:drawing:1.0\""
                        " xmlns:svg=\"urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0\""
                        " xmlns:dr3d=\"urn:oasis:names:tc:opendocument:xmlns:dr3d:1.0\"><office:automatic-styles>"
                        "<style:style style:name=\"deep\" style:family=\"graphic\"><style:graphic-properties dr3d:depth=\"2cm\" "
                        "dr3d:back-scale=\"80%\" draw:fill-color=\"#00ff00\"/></style:style></office:automatic-styles>"
                        + scene + "</office:document>");
    return document;
}

/// The scene after it was opened and saved; what its styles say goes into `styles`.
QByteArray saved(QByteArray scene, QByteArray *styles = nullptr)
{
    const QByteArray start = "<dr3d:scene";
    // supports() demands a size, so the outermost scene gets one here and the rows can leave it
    // out. Inner scenes stay without, since a size there would have the whole scene declined.
    if (scene.startsWith(start))
        scene.insert(start.size(), " svg:width=\"4cm\" svg:height=\"3cm\"");
    const VyXmlDocument source = document(scene);
    VyOdfStylesReader reader;
    reader.createStyleMap(source, false);
    VyOdfLoadingContext odfContext(reader, nullptr);
    VyShapeLoadingContext context(odfContext, nullptr);
    // The first child holds the automatic styles; the scene comes after it.
    const VyXmlElement element = source.documentElement().firstChildElement().nextSiblingElement();
    const SceneShapeFactory factory;
    const std::unique_ptr<VyShape> shape(factory.createDefaultShape());
    if (!factory.supports(element, context) || !shape->loadOdf(element, context))
        return QByteArray();

    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    VyGenStyles mainStyles;
    VyEmbeddedDocumentSaver saver;
    VyShapeSavingContext saving(writer, mainStyles, saver);
    shape->saveOdf(saving);
    if (styles) {
        QBuffer styleBuffer;
        VyXmlWriter styleWriter(&styleBuffer);
        mainStyles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, &styleWriter);
        *styles = (styleWriter.device(), styleBuffer.data());
    }
    // The comma calls device() before the data is read, and drops its result.
    return (writer.device(), buffer.data());
}
}

class SceneShapeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void vectors_data();
    void vectors();
    void scenesComeBack_data();
    void scenesComeBack();
    void looks();
};

void SceneShapeTest::vectors_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("written");

    QTest::newRow("spaces") << "(1   2.5 -3)" << "(1 2.5 -3)";
    // Six significant digits, the default of QString::number, would make this 2714.29.
    QTest::newRow("many digits") << "(2714.28571428571 0 0)" << "(2714.28571428571 0 0)";
    // Too few numbers give a fixed vector, not the given ones filled up with zeros.
    QTest::newRow("two numbers") << "(1 2)" << "(0 0 1)";
    QTest::newRow("empty") << "()" << "(0 0 1)";
    // Three parts are enough here, and the one that is no number counts as 0.
    QTest::newRow("no number") << "(a 1 2)" << "(0 1 2)";
}

void SceneShapeTest::vectors()
{
    QFETCH(QString, text);
    QTEST(Vector3D::fromText(text).toText(), "written");
}

void SceneShapeTest::scenesComeBack_data()
{
    QTest::addColumn<QByteArray>("scene");
    QTest::addColumn<QByteArray>("kept"); // empty: the scene is left to those who keep markup

    // The expected part runs across the end of the start tag, which shows the light to be inside
    // the scene.
    QTest::newRow("camera and light") << QByteArray("<dr3d:scene dr3d:vrp=\"(0 0 1)\"><dr3d:light dr3d:direction=\"(1 0 0)\"/></dr3d:scene>")
                                      << QByteArray("dr3d:vrp=\"(0 0 1)\"><dr3d:light");
    // The size is missing in the source and comes back as the default. The transform moves to the
    // front, as SolidObject writes it before the sphere adds its own attributes.
    QTest::newRow("ball") << QByteArray("<dr3d:scene><dr3d:sphere dr3d:center=\"(1 2 3)\" dr3d:transform=\"scale (2 2 2)\"/></dr3d:scene>")
                          << QByteArray("dr3d:transform=\"scale (2 2 2)\" dr3d:center=\"(1 2 3)\" dr3d:size=\"(5000 5000 5000)\"/>");
    QTest::newRow("scene in a scene") << QByteArray("<dr3d:scene><dr3d:scene dr3d:transform=\"rotatex (1)\"><dr3d:cube/></dr3d:scene></dr3d:scene>")
                                      << QByteArray("dr3d:transform=\"rotatex (1)\"><dr3d:cube");
    QTest::newRow("title") << QByteArray("<dr3d:scene><svg:title>A</svg:title></dr3d:scene>") << QByteArray();
    // draw:transform is on none of the factory's lists, so this attribute alone makes it decline.
    QTest::newRow("turned on its page") << QByteArray("<dr3d:scene draw:transform=\"rotate (1)\"/>") << QByteArray();
    QTest::newRow("title of an object") << QByteArray("<dr3d:scene><dr3d:cube><svg:title>A</svg:title></dr3d:cube></dr3d:scene>") << QByteArray();
    QTest::newRow("no scene") << QByteArray("<dr3d:sphere/>") << QByteArray();
    QTest::newRow("a scene of others") << QByteArray("<draw:scene/>") << QByteArray();
}

void SceneShapeTest::scenesComeBack()
{
    QFETCH(QByteArray, scene);
    QFETCH(QByteArray, kept);
    const QByteArray markup = saved(scene);
    // Needed besides the next check, which an empty expectation would always pass, as every string
    // contains the empty one.
    QCOMPARE(markup.isEmpty(), kept.isEmpty());
    // Namespace declarations between the attributes would break up the expected part.
    QVERIFY2(QString(markup).remove(QRegularExpression(" xmlns:\\w+=\"[^\"]*\"")).contains(kept), markup);
}

void SceneShapeTest::looks()
{
    QByteArray styles;
    saved("<dr3d:scene><dr3d:extrude draw:style-name=\"deep\" svg:d=\"M0 0h1v1z\" svg:viewBox=\"0 0 1 1\"/></dr3d:scene>", &styles);
    // 2cm is 2 / 2.54 * 72 = 56.69... points; the open end leaves the number of digits to the
    // writer.
    QVERIFY2(styles.contains("dr3d:depth=\"56.69"), styles);
    QVERIFY2(styles.contains("dr3d:back-scale=\"80%\""), styles);
    // The scene's own classes do not read this property, so it has to come through the style
    // handling of VyShape.
    QVERIFY2(styles.contains("draw:fill-color=\"#00ff00\""), styles);
}

QTEST_MAIN(SceneShapeTest)
#include "SceneShapeTest.moc"
