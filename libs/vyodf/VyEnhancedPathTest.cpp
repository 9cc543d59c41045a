// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyEnhancedPath.h"

#include <QDomDocument>
#include <QPainterPath>
#include <QtTest>

// Checks the outlines and text areas that VyEnhancedPath computes from geometry elements built in
// memory. The table in path_data() feeds path(), which compares the bounding box and then probes
// one point inside and one outside. The remaining tests parse small pieces of XML and look at
// scaling: text areas, a scale of the path's own, and what happens to corners and symbols when the
// shape is longer than its view box. Each test builds its own document, so they share no state and
// can run in any order.
class VyEnhancedPathTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test finds this by its name: the rows of path_data() are run one after the other through
    // path().
    void path_data();
    void path();
    void textArea();
    void ownScale();
    void keepsCorners();
    void keepsCornersRound();
    void keepsSymbols();
};

/// The shape is 100 points wide and high, and so is its view box.
void VyEnhancedPathTest::path_data()
{
    QTest::addColumn<QString>("path");
    // The modifiers come first, then the equations, with '|' between them; path() names the
    // equations f0, f1 and so on in that order.
    QTest::addColumn<QString>("modifiersAndEquations");
    QTest::addColumn<QRectF>("box");
    QTest::addColumn<QPointF>("inside");
    QTest::addColumn<QPointF>("outside");

    const QRectF all(0, 0, 100, 100);
    // After the first pair, M goes on as lines, which makes the triangle (0,0), (100,0),
    // (100,100). The box alone couldn't tell it from the other half of the square; the two points
    // do.
    QTest::newRow("lines go on without a letter") << "M 0 0 100 0 100 100 Z"
                                                  << "" << all << QPointF(90, 10) << QPointF(10, 90);
    // From 0 to 360 degrees the difference modulo 360 is 0, which has to count as a full turn and
    // not as an empty arc. The point (5, 5) is in the box but about 64 from the centre, beyond the
    // radius of 50.
    QTest::newRow("circle") << "U 50 50 50 50 0 360 Z N"
                            << "" << all << QPointF(50, 50) << QPointF(5, 5);
    // Angles grow clockwise as y points down, so 0 to 180 leads from (100, 50) through the bottom
    // (50, 100) to (0, 50).
    QTest::newRow("lower half of an ellipse") << "M 100 50 T 50 50 50 50 0 180 Z"
                                              << "" << QRectF(0, 50, 100, 50) << QPointF(50, 90) << QPointF(50, 40);
    // The last four numbers are points whose rays from the centre bound the arc, here at 0 and 180
    // degrees. B goes counterclockwise between them, over the top.
    QTest::newRow("arc against the clock") << "B 0 0 100 100 100 50 0 50 Z"
                                           << "" << QRectF(0, 0, 100, 50) << QPointF(50, 10) << QPointF(50, 60);
    // The same numbers as for B, but V turns the other way and so passes the bottom.
    QTest::newRow("arc with the clock") << "V 0 0 100 100 100 50 0 50 Z"
                                        << "" << QRectF(0, 50, 100, 50) << QPointF(50, 90) << QPointF(50, 40);
    // The first quarter leaves (0, 50) along y, the second leaves (50, 0) along x, and together
    // they form the upper half of a circle. Without the change of axis the second would bend
    // inwards, towards (50, 50).
    QTest::newRow("quarters take turns") << "M 0 50 Y 50 0 100 50 L 50 50 Z"
                                         << "" << QRectF(0, 0, 100, 50) << QPointF(50, 10) << QPointF(5, 5);
    // The modifier $0 is 25, so ?f0 is 50 and the rectangle fills the left half.
    QTest::newRow("modifier and equation")
        << "M 0 0 L ?f0 0 ?f0 100 0 100 Z"
        << "25|$0 *2|" << QRectF(0, 0, 50, 100) << QPointF(40, 50) << QPointF(60, 50);
    // left-1 is -1, which isn't positive, so the if takes its last argument, sqrt(9) = 3. Then ?f1
    // is 3 * min(100, 10) + 20 = 50.
    QTest::newRow("functions and names") << "M 0 0 L ?f1 0 ?f1 bottom 0 bottom Z"
                                         << "9|if(left-1,1,sqrt($0))|?f0 *min(width,10)-(-20)" << QRectF(0, 0, 50, 100)
                                         << QPointF(40, 50) << QPointF(60, 50);
    // The equations ask for each other, so evaluation has to end by itself. With the inner
    // reference counting as 0, ?f0 is 50; for (50, 20) to lie inside it must be above 37.5.
    QTest::newRow("equation that needs itself")
        << "M 0 0 L ?f0 0 100 100 Z"
        << "|?f1 +50|?f0" << QRectF(0, 0, 100, 100) << QPointF(50, 20) << QPointF(10, 90);
    // J is no command, so its 5 is skipped; the 7 waits for a second number and is dropped when Z
    // comes. What remains is the triangle of the first row.
    QTest::newRow("too few numbers, unknown letters") << "M 0 0 L 100 0 100 100 J 5 L 7 Z"
                                                      << "" << all << QPointF(90, 10) << QPointF(10, 90);
}

void VyEnhancedPathTest::path()
{
    QFETCH(QString, path);
    QFETCH(QString, modifiersAndEquations);
    QFETCH(QRectF, box);
    QFETCH(QPointF, inside);
    QFETCH(QPointF, outside);

    const QString ns = "urn:oasis:names:tc:opendocument:xmlns:drawing:1.0";
    QDomDocument document;
    QDomElement geometry = document.createElementNS(ns, "draw:enhanced-geometry");
    geometry.setAttributeNS("urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0", "svg:viewBox", "0 0 100 100");
    geometry.setAttributeNS(ns, "draw:enhanced-path", path);
    geometry.setAttributeNS(ns, "draw:modifiers", modifiersAndEquations.section('|', 0, 0));
    // "25|$0 *2|" splits into three: the modifiers are dropped here, "$0 *2" becomes f0 and the
    // empty rest f1. A row without '|' has no equations.
    const QStringList equations = modifiersAndEquations.split('|').mid(1);
    for (int i = 0; i < equations.size(); ++i) {
        QDomElement equation = document.createElementNS(ns, "draw:equation");
        equation.setAttributeNS(ns, "draw:name", "f" + QString::number(i));
        equation.setAttributeNS(ns, "draw:formula", equations[i]);
        geometry.appendChild(equation);
    }

    const QPainterPath result = VyEnhancedPath::path(geometry, QSizeF(100, 100));
    const QRectF actual = result.boundingRect();
    // Arcs are approximated by cubic curves, so the sides are compared with a tolerance of 0.1
    // instead of exactly.
    QVERIFY2(qAbs(actual.left() - box.left()) < 0.1 && qAbs(actual.top() - box.top()) < 0.1
                 && qAbs(actual.right() - box.right()) < 0.1 && qAbs(actual.bottom() - box.bottom()) < 0.1,
             qPrintable(QString("%1 %2 %3 %4").arg(actual.x()).arg(actual.y()).arg(actual.width()).arg(actual.height())));
    QVERIFY(result.contains(inside));
    QVERIFY(!result.contains(outside));
}

void VyEnhancedPathTest::textArea()
{
    const auto area = [](const QByteArray &attributes) {
        QDomDocument document;
        document.setContent("<draw:enhanced-geometry xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0' "
                            "xmlns:svg='urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0' svg:viewBox='0 0 100 100' draw:modifiers='20' "
                                + attributes + "/>",
                            true);
        return VyEnhancedPath::textArea(document.documentElement(), QSizeF(200, 100));
    };
    // The view box is stretched to twice its width: $0 = 20 becomes 40 and right = 100 becomes
    // 200, while y stays as it is. The numbers after the fourth must have no effect.
    QCOMPARE(area("draw:text-areas='$0 10 right 90 1 2 3 4'"), QRectF(40, 10, 160, 80));
    // Mirroring turns 40 to 200 into 0 to 160, so the free strip moves to the right side.
    QCOMPARE(area("draw:text-areas='$0 10 right 90' draw:mirror-horizontal='true'"), QRectF(0, 10, 160, 80));
    // No attribute, too few numbers and an empty rectangle all lead to the whole box.
    for (const char *unclear : {"", "draw:text-areas='5 5'", "draw:text-areas='0 0 0 0'"})
        QCOMPARE(area(unclear), QRectF(0, 0, 200, 100));
}

/// Some programs write points that have nothing to do with the view box.
void VyEnhancedPathTest::ownScale()
{
    QDomDocument document;
    // The last argument turns on namespace processing, which finding sub-view-size by its
    // namespace depends on; the prefix itself doesn't matter.
    document.setContent(QByteArray("<draw:enhanced-geometry xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0' "
                                   "xmlns:svg='urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0' xmlns:later='http://openoffice.org/2010/draw' "
                                   "svg:viewBox='0 0 5000 5000' later:sub-view-size='10 20' draw:enhanced-path='M 0 0 L 5 0 5 20 0 20 Z N'/>"),
                        true);
    // 10 by 20 units fill 100 by 100 points, so x is scaled by 10 and y by 5, and 5 by 20 becomes
    // 50 by 100. By the view box of 5000 it would be 0.1 by 0.4.
    QCOMPARE(VyEnhancedPath::path(document.documentElement(), QSizeF(100, 100)).boundingRect(), QRectF(0, 0, 50, 100));
}

/// A corner of 10 units is as wide as high, however long the rectangle is.
void VyEnhancedPathTest::keepsCorners()
{
    QDomDocument document;
    document.setContent(QByteArray("<draw:enhanced-geometry xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0' "
                                   "xmlns:svg='urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0' svg:viewBox='0 0 100 100' "
                                   "draw:path-stretchpoint-x='50' draw:path-stretchpoint-y='50' draw:text-areas='10 10 90 90' "
                                   "draw:enhanced-path='M 10 0 L 90 0 100 10 100 90 90 100 10 100 0 90 0 10 Z N'/>"),
                        true);
    const QDomElement geometry = document.documentElement();
    // At 400 by 100 the box grows by 300 units and the scale stays 1: x = 90 lies beyond the
    // stretch point 50 and moves to 390, while 10 stays. The second size does the same for y, and
    // the square one must change nothing.
    for (const QSizeF &size : {QSizeF(400, 100), QSizeF(100, 400), QSizeF(100, 100)}) {
        const QPainterPath path = VyEnhancedPath::path(geometry, size);
        QCOMPARE(path.boundingRect(), QRectF(QPointF(), size));
        QCOMPARE(QPointF(path.elementAt(0)), QPointF(10, 0));
        QCOMPARE(QPointF(path.elementAt(2)), QPointF(size.width(), 10));
        QCOMPARE(QPointF(path.elementAt(4)), QPointF(size.width() - 10, size.height()));
        QCOMPARE(VyEnhancedPath::textArea(geometry, size), QRectF(QPointF(10, 10), size - QSizeF(20, 20)));
    }
}

/// Whether an end of the arc counts from the right edge or names a number beyond the middle, the arc stays one.
void VyEnhancedPathTest::keepsCornersRound()
{
    QDomDocument document;
    document.setContent(QByteArray("<draw:enhanced-geometry xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0' "
                                   "xmlns:svg='urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0' svg:viewBox='0 0 100 100' "
                                   "draw:path-stretchpoint-x='50' draw:path-stretchpoint-y='50' "
                                   "draw:enhanced-path='M 10 0 X 0 10 L 0 ?low Y 10 100 L ?far 100 X 100 ?low L 100 10 Y ?far 0 Z N'>"
                                   "<draw:equation draw:name='far' draw:formula='right-10'/>"
                                   "<draw:equation draw:name='low' draw:formula='bottom-10'/></draw:enhanced-geometry>"),
                        true);
    // In both sizes the shorter side gives a scale of 300 / 100 = 3, so a corner of 10 units gets
    // a radius of 30 points.
    for (const QSizeF &size : {QSizeF(800, 300), QSizeF(300, 800)}) {
        const QPainterPath path = VyEnhancedPath::path(document.documentElement(), size);
        const QRectF centres = QRectF(QPointF(), size).adjusted(30, 30, -30, -30);
        for (const QPointF &centre : {centres.topLeft(), centres.topRight(), centres.bottomRight(), centres.bottomLeft()}) {
            // A step of length 1 from the arc's centre towards the nearest corner of the shape. At
            // 29 steps the point must be inside and at 31 outside; a straight cut would already
            // pass at about 21.
            const QPointF out(centre.x() < size.width() / 2 ? -M_SQRT1_2 : M_SQRT1_2, centre.y() < size.height() / 2 ? -M_SQRT1_2 : M_SQRT1_2);
            QVERIFY(path.contains(centre + 29 * out));
            QVERIFY(!path.contains(centre + 31 * out));
        }
    }
}

/// What stands in the middle stays there as it is.
void VyEnhancedPathTest::keepsSymbols()
{
    QDomDocument document;
    document.setContent(QByteArray("<draw:enhanced-geometry xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0' "
                                   "xmlns:svg='urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0' svg:viewBox='0 0 100 100' "
                                   "draw:path-stretchpoint-x='50' draw:path-stretchpoint-y='50' draw:enhanced-path='M ?left 40 L ?right 40 ?right 45 Z N'>"
                                   "<draw:equation draw:name='left' draw:formula='(left+right)/2-10'/>"
                                   "<draw:equation draw:name='right' draw:formula='(left+right)/2+10'/></draw:enhanced-geometry>"),
                        true);
    // The equations ?left and ?right count from the middle of the grown box, 400 wide, and give
    // 190 and 210. In the plain box ?right is 60, beyond the stretch point, so shifting it as well
    // would tear the symbol apart.
    QCOMPARE(VyEnhancedPath::path(document.documentElement(), QSizeF(400, 100)).boundingRect(), QRectF(190, 40, 20, 5));
}

// The class has Q_OBJECT in a source file, so the code that moc generates has to be included here,
// after the class, or linking fails.
QTEST_MAIN(VyEnhancedPathTest)
#include "VyEnhancedPathTest.moc"
