// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HtmlPictures.h"

#include "OROPrimitives.h"
#include "PrimitivePicture.h"

#include <QDir>
#include <QFileInfo>
#include <QUrl>

namespace
{
// "page.html" gets the folder "page.html.files". HtmlRenderer builds the same name when it
// uploads, so the two must agree.
QString folderOf(const QString &htmlFile)
{
    return htmlFile + ".files";
}
}

HtmlPictures::HtmlPictures(const QString &htmlFile)
    : m_folder(folderOf(htmlFile))
{
}

QString HtmlPictures::element(const OROPrimitive &primitive, int section, int index)
{
    const QImage picture = pictureOf(primitive);
    if (picture.isNull())
        return {};
    const QString name = save(picture, QString("object%1%2").arg(section).arg(index));
    const QSize size = placeOf(primitive).size().toSize();
    // A space or a "#" in the file name would break the address, so "my page.html.files" becomes
    // "my%20page.html.files".
    const QString folder = QString::fromLatin1(QUrl::toPercentEncoding(QFileInfo(m_folder).fileName()));
    return QString("<img width=\"%1\" height=\"%2\" src=\"./%3/%4\" alt=\"\">").arg(size.width()).arg(size.height()).arg(folder, name);
}

QString HtmlPictures::save(const QImage &picture, const QString &wantedName)
{
    // Copies of one image share this key. For a new key the reference is to an empty entry, which
    // is filled in below.
    QString &name = m_names[picture.cacheKey()];
    if (!name.isEmpty())
        return name;
    QString base = wantedName;
    while (m_usedNames.contains(base))
        base += '_'; // the numbers of section 1, picture 12 and section 11, picture 2 look alike
    m_usedNames.insert(base);
    name = base + ".png";
    // One failure is remembered for good, and the caller asks for it when the page is complete.
    m_hasFailed |= !QDir().mkpath(m_folder) || !picture.save(m_folder + '/' + name, "PNG");
    return name;
}

void HtmlPictures::removeOthers(const QString &publishedHtmlFile) const
{
    QDir folder(folderOf(publishedHtmlFile));
    // Only files that match the pattern for our own pictures are removed; others stay, and so does
    // the folder then.
    for (const QString &file : folder.entryList({"object*.png"}, QDir::Files)) {
        if (!m_usedNames.contains(QFileInfo(file).completeBaseName()))
            folder.remove(file);
    }
    folder.rmdir("."); // if nothing is left
}
