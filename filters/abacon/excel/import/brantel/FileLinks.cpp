// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FileLinks.h"

#include <QUrl>

namespace Brantel
{
// Turns stored workbook paths into links and full addresses. The signs in a path are first spelled
// out as separators, drives and parent folders. linkToFile then makes a file address of paths with
// a drive or server, and whatever stays relative is resolved against the given folder.
QString linkToFile(int parentLevels, QString path)
{
    path.replace('\\', '/');
    if (path.startsWith("//") || (path.size() > 1 && path.at(1) == ':'))
        return QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded);
    return QString("../").repeated(parentLevels) + path;
}

QString addressOfWorkbook(const QString &stored, const QString &folder)
{
    enum Sign {
        Encoded = 1,
        Drive = 1,
        Root = 2,
        Folder = 3,
        Parent = 4,
        Address = 5,
    };
    if (stored.trimmed().isEmpty())
        return QString();
    QString path;
    // A leading sign 1 is skipped here, so a later 1 can only mean a drive.
    for (int i = stored.at(0) == QChar(Encoded); i < stored.size(); ++i) {
        const ushort sign = stored.at(i).unicode();
        if (sign == Drive && i + 1 < stored.size()) {
            const QChar drive = stored.at(++i);
            path = drive == '@' ? QString("//") : QString(drive) + ":/";
        } else if (sign == Root || sign == Folder) {
            path += '/';
        } else if (sign == Parent) {
            path += "../";
        } else if (sign == Address) { // its length, and the address itself
            return QUrl(stored.mid(i + 2)).toString(QUrl::FullyEncoded).replace('\'', "%27");
        } else if (sign < ' ') { // a folder of the program's own
            return QString();
        } else {
            path += stored.at(i);
        }
    }
    QUrl address(linkToFile(0, path));
    if (address.scheme() != "file") {
        QUrl relative;
        relative.setPath(path);
        // The slash keeps the last folder: from /home/ann/, ../a.xls leads to /home/a.xls.
        address = QUrl::fromLocalFile(folder + '/').resolved(relative);
    }
    // References put the address between apostrophes, so one inside would end it early.
    return address.toString(QUrl::FullyEncoded).replace('\'', "%27");
}
}
