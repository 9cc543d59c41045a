// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <KLocalizedString>
#include <QApplication>
#include <QDir>
#include <QtTest>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyMainWindow.h>
#include <VyView.h>

#include <algorithm>

/**
 * Opens each template in its program and compares what people see with the picture beside it.
 *
 * Letters differ a little from machine to machine, so coarse squares are compared: a broken shape, a lost colour or a column that
 * has moved changes them, another edge of a letter doesn't. After a change that is meant, ORVANTA_NEW_PICTURES=1 writes the
 * pictures anew; look at them before they are kept.
 */
class TemplatesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void looks_data();
    void looks();
};

void TemplatesTest::looks_data()
{
    QTest::addColumn<QString>("program");
    QTest::addColumn<QString>("file");
    const QDir folder(TEMPLATES);
    for (const char *program : {"abacon", "penlow", "tarvo", "vessa"}) {
        const auto files = QDir(folder.filePath(program)).entryInfoList({"*.ot?", "*.tarvot"}, QDir::Files);
        for (const QFileInfo &file : files)
            QTest::newRow(qPrintable(file.completeBaseName())) << program << file.filePath();
    }
}

/// What people see of the document, once nothing changes any more.
static QImage picture(VyView *view)
{
    QImage last, now = view->grab().toImage();
    for (int calm = 0; calm < 3; calm = now == last ? calm + 1 : 0) {
        QTest::qWait(100);
        last = now;
        now = view->grab().toImage();
    }
    return now.convertToFormat(QImage::Format_RGB32);
}

/// How much the most different squares differ, of 255.
static int difference(const QImage &one, const QImage &other)
{
    constexpr int side = 8, letters = 20; // squares in which another font changes something
    const auto squares = [](const QImage &image) { return image.scaled(image.size() / side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation); };
    const QImage a = squares(one), b = squares(other);
    std::vector<int> differences;
    for (int y = 0; y < a.height(); ++y) {
        for (int x = 0; x < a.width(); ++x) {
            const QColor p = a.pixelColor(x, y), q = b.pixelColor(x, y);
            differences.push_back(std::max({qAbs(p.red() - q.red()), qAbs(p.green() - q.green()), qAbs(p.blue() - q.blue())}));
        }
    }
    std::nth_element(differences.begin(), differences.begin() + letters, differences.end(), std::greater<>());
    return differences[letters];
}

void TemplatesTest::looks()
{
    QFETCH(QString, program);
    QFETCH(QString, file);
    const QTemporaryDir folder;
    QString copy = folder.filePath(QFileInfo(file).fileName()); // which is opened as it is: a plan made of a template begins today
    copy = copy.endsWith("tarvot") ? copy.chopped(1) : copy.replace(QRegularExpression("\\.ot(.)$"), ".od\\1");
    QVERIFY(QFile::copy(file, copy));

    KAboutData::setApplicationData(KAboutData(program, program, "1"));
    VyMainWindow window{VyComponentData(KAboutData::applicationData())};
    window.show();
    QVERIFY(window.openDocument(QUrl::fromLocalFile(copy)));
    QVERIFY(window.activeView());
    window.activeView()->setFixedSize(1000, 700);
    const QImage now = picture(window.activeView());

    const QString kept = QFileInfo(file).dir().filePath(QFileInfo(file).completeBaseName() + ".png");
    if (qEnvironmentVariableIsSet("ORVANTA_NEW_PICTURES"))
        QVERIFY(now.save(kept));
    const QImage expected(kept);
    QCOMPARE(now.size(), expected.size());
    const int difference = ::difference(now, expected);
    if (difference > 16) {
        const QString seen = QDir::temp().filePath(QFileInfo(kept).fileName());
        now.save(seen);
        QFAIL(qPrintable(QString("%1 looks different (%2), see %3").arg(kept).arg(difference).arg(seen)));
    }
}

/// Whatever else is installed, letters come from the fonts that the project asks for.
static void useOurFontsOnly(const QString &folder)
{
    QFile settings(folder + "/fonts.conf");
    if (!settings.open(QIODevice::WriteOnly))
        qFatal("%s can't be written", qPrintable(settings.fileName()));
    settings.write("<fontconfig><dir>/usr/share/fonts/truetype/dejavu</dir><cachedir>" + folder.toUtf8() + "</cachedir>"
                                                                                                           "<match><edit name='family' mode='append_last'><string>DejaVu Sans</string></edit></match></fontconfig>");
    qputenv("FONTCONFIG_FILE", settings.fileName().toUtf8());
}

int main(int argc, char *argv[])
{
    const QTemporaryDir folder;
    useOurFontsOnly(folder.path());
    qputenv("QT_FONT_DPI", "96");
    qputenv("TZ", "UTC"); // or plans would move against the weekends
    QApplication application(argc, argv);
    TemplatesTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "TemplatesTest.moc"
