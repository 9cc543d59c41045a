// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PackageDecryption.h"

#include <QTest>
#include <TestCompoundFile.h>

class PackageDecryptionTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void opens_data();
    void opens();
};

void PackageDecryptionTest::opens_data()
{
    QTest::addColumn<QByteArray>("info");
    QTest::addColumn<QByteArray>("package");
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<bool>("canBeOpened");

    // Made by another program, with the password that everybody knows.
    const QByteArray standard = QByteArray::fromBase64("AwACACQAAAAgAAAAJAAAAAAAAAAOZgAABIAAAIAAAAAYAAAAAAAAAAAAAAAQAAAAAAECAwQFBgcICQoLDA0ODx0D6Qkw+iTE9w1LHp9X"
                                                       "IOYUAAAAW6siC7n2eLNnKDqSrRSZSNncw1zraGr0epkhYT5gMtQ=");
    const QByteArray agile = QByteArray("\x04\0\x04\0\x40\0\0\0", 8)
        + "<encryption><keyData keyBits=\"256\" hashAlgorithm=\"SHA512\" saltValue=\"EBESExQVFhcYGRobHB0eHw==\"/><keyEncryptors><keyEncryptor>"
          "<encryptedKey spinCount=\"1000\" keyBits=\"256\" hashAlgorithm=\"SHA512\" saltValue=\"AAECAwQFBgcICQoLDA0ODw==\""
          " encryptedVerifierHashInput=\"9V9IbE19U36/ld57AA7IRA==\" encryptedVerifierHashValue=\"A4xaVcTtngmg6XtreWHNDinZ+CKVZzxCbJj7g8lU+74Z4XMPq/SyC7dpIf9hpS/T"
          "/Pfm8mCoWM7K8QnaCsFkfA==\" encryptedKeyValue=\"8FhZWQri0lHGvbDoCkSjwCyJSX8FnitS1IzXC1mmEHk=\"/></keyEncryptor></keyEncryptors></encryption>";
    const QByteArray standardPackage = QByteArray::fromBase64("CQAAAAAAAADjEesB6W9utU6TCzXeTCrS");
    const QByteArray agilePackage = QByteArray::fromBase64("CQAAAAAAAACQN5xzpbYz+JWA+Cp2W5iz");

    QTest::newRow("first versions") << standard << standardPackage << QByteArray("a package") << true;
    QTest::newRow("newer versions") << agile << agilePackage << QByteArray("a package") << true;
    QTest::newRow("another password") << QByteArray(standard).replace(44, 8, "12345678") << standardPackage << QByteArray() << true;
    QTest::newRow("another password, newer") << QByteArray(agile).replace("AAECAw", "BBECAw") << agilePackage << QByteArray() << true;
    QTest::newRow("keys of no length") << QByteArray(agile).replace("\"256\"", "\"-8\"") << agilePackage << QByteArray() << true;
    QTest::newRow("cut off") << standard.left(50) << standardPackage << QByteArray() << true;
    QTest::newRow("no end") << standard << standardPackage.left(16) << QByteArray() << false;
    QTest::newRow("an unknown way") << QByteArray(standard).replace(2, 1, "\3") << standardPackage << QByteArray("a package") << false;
}

void PackageDecryptionTest::opens()
{
    QFETCH(QByteArray, info);
    QFETCH(QByteArray, package);
    QTemporaryFile file;
    QVERIFY(file.open());
    file.write(testCompoundFile({{"EncryptionInfo", info}, {"EncryptedPackage", package}}));
    file.close();
    const REVAZIV::ClosedPackage closed(file.fileName());
    QTEST(closed.opened("VelvetSweatshop"), "content");
    QTEST(closed.canBeOpened(), "canBeOpened");
}

QTEST_GUILESS_MAIN(PackageDecryptionTest)
#include "PackageDecryptionTest.moc"
