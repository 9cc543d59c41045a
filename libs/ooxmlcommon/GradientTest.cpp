// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Gradient.h"

#include <QtTest>
#include <QXmlStreamReader>

using namespace REVAZIV;

// Checks how a Gradient comes out as ODF attributes. Qt Test runs asOdf once for each row of
// asOdf_data: a row gives the stops and a piece of DrawingML, and asOdf feeds both to a new
// Gradient and gathers six strings from its style. They are compared as one list, so the third
// column of the table and the gathering in asOdf have to keep the same order.
class GradientTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void asOdf_data();
    void asOdf();
};

void GradientTest::asOdf_data()
{
    QTest::addColumn<QString>("colors"); // "position color", in any order
    QTest::addColumn<QByteArray>("direction");
    QTest::addColumn<QStringList>("odf"); // style, from, to, angle, border, middle

    const QString redToBlue = "0 red,100 blue";
    const auto towards = [](const char *rectangle) { return "<path path=\"circle\"><fillToRect " + QByteArray(rectangle) + "/></path>"; };
    QTest::newRow("downwards without a direction") << redToBlue << QByteArray() << QStringList{"linear", "#ff0000", "#0000ff", "0deg", "", ""};
    QTest::newRow("to the right") << redToBlue << QByteArray("<lin ang=\"0\"/>") << QStringList{"linear", "#ff0000", "#0000ff", "90deg", "", ""};
    // The rectangle shrinks to the centre, where red starts. The expected start colour is the
    // outer one, so blue comes first.
    QTest::newRow("round ones begin outside") << redToBlue << towards("l=\"50000\" t=\"50000\" r=\"50000\" b=\"50000\"")
                                              << QStringList{"radial", "#0000ff", "#ff0000", "0deg", "", "50% 50%"};
    // Insets of 100% from the right and below leave just the upper left corner, which is expected
    // as a linear gradient at 45deg.
    QTest::newRow("from a corner") << redToBlue << towards("r=\"100000\" b=\"100000\"") << QStringList{"linear", "#ff0000", "#0000ff", "45deg", "", ""};
    QTest::newRow("from the lower edge") << redToBlue << towards("l=\"50%\" r=\"50%\" t=\"100%\"")
                                         << QStringList{"linear", "#ff0000", "#0000ff", "180deg", "", ""};
    QTest::newRow("the strongest colour of several") << "0 #4f81bd,50 #c2d1ed,100 #e1e8f5" << QByteArray("<lin ang=\"5400000\"/>")
                                                     << QStringList{"linear", "#4f81bd", "#e1e8f5", "0deg", "", ""};
    // Nothing changes between 80 and 100, which gives the border of 20%. Colours and angle are
    // turned round with it: blue at 180deg instead of red at 0deg.
    QTest::newRow("a plain end") << "0 red,80 blue,100 blue" << QByteArray("<lin ang=\"5400000\"/>")
                                 << QStringList{"linear", "#0000ff", "#ff0000", "180deg", "20%", ""};
    QTest::newRow("a plain edge around") << "0 red,50 blue,100 blue" << QByteArray("<path path=\"rect\"/>")
                                         << QStringList{"rectangular", "#0000ff", "#ff0000", "0deg", "50%", "50% 50%"};
    QTest::newRow("middle and edge") << "0 green,40 red,100 blue" << QByteArray("<path path=\"circle\"/>") << QStringList{"radial", "#0000ff", "#008000", "0deg", "", "50% 50%"};
    QTest::newRow("there and back") << "100 red,50 blue,0 red" << QByteArray() << QStringList{"axial", "#0000ff", "#ff0000", "0deg", "", ""};
}

void GradientTest::asOdf()
{
    QFETCH(QString, colors);
    QFETCH(QByteArray, direction);
    Gradient gradient;
    for (const QString &stop : colors.split(','))
        gradient.addStop(stop.section(' ', 0, 0).toDouble(), QColor(stop.section(' ', 1)));
    QXmlStreamReader reader(direction);
    // An empty direction has no start element, so readDirection isn't called and the default angle
    // of 90 stays.
    while (!reader.atEnd()) {
        if (reader.readNext() == QXmlStreamReader::StartElement)
            gradient.readDirection(reader.name(), reader.attributes());
    }
    const VyGenStyle style = gradient.style();
    QStringList odf;
    for (const char *name : {"draw:style", "draw:start-color", "draw:end-color", "draw:angle", "draw:border"})
        odf << style.attribute(name);
    // Without a middle just the space between both is left; trimming makes it the empty string of
    // the table.
    odf << QString(style.attribute("draw:cx") + ' ' + style.attribute("draw:cy")).trimmed();
    QTEST(odf, "odf");
}

QTEST_APPLESS_MAIN(GradientTest)
#include "GradientTest.moc"
