// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HtmlRenderer.h"

#include "ConversionOutput.h"
#include "HtmlPictures.h"
#include "ORODocument.h"

#include <KIO/CopyJob>

#include <QFileInfo>
#include <QTemporaryDir>

namespace
{
bool write(const QString &path, const QString &html)
{
    QFile file(path);
    // Flushing makes a failure, such as a full disk, show up here and not unnoticed when the file
    // is closed.
    return file.open(QIODevice::WriteOnly) && file.write(html.toUtf8()) >= 0 && file.flush();
}

// Waits until the copy is done and replaces what is there. It serves for a file as well as for a
// folder.
bool upload(const QString &path, const QUrl &destination)
{
    return KIO::copyAs(QUrl::fromLocalFile(path), destination, KIO::HideProgressInfo | KIO::Overwrite)->exec();
}
}

bool HtmlRenderer::render(const VyReportRendererContext &context, ORODocument *document, int)
{
    if (!document)
        return false;
    const auto make = [&](const QString &path, HtmlPictures &pictures) {
        // Creating the page also saves its pictures, so hasFailed() can be asked only afterwards.
        const Page page = createPage(*document, pictures);
        // clang-format off
        return !pictures.hasFailed()
            && write(path, "<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01//EN\" \"http://www.w3.org/TR/html4/strict.dtd\">\n"
                           "<html>\n<head>\n" + page.style + "<title>" + document->title().toHtmlEscaped()
                         + "</title>\n<meta http-equiv=\"Content-Type\" content=\"text/html;charset=utf-8\">\n"
                           "<meta name=\"generator\" content=\"Datrel\">\n</head>\n<body>\n" + page.body + "\n</body>\n</html>\n");
        // clang-format on
    };

    const QUrl &destination = context.destinationUrl;
    if (destination.isLocalFile()) {
        ConversionOutput output(destination.toLocalFile());
        HtmlPictures pictures(output.file());
        const bool isDone = output.isUsable() && make(output.file(), pictures) && output.publish();
        // Only after publishing: if anything fails before, the earlier page keeps its pictures.
        if (isDone)
            pictures.removeOthers(destination.toLocalFile());
        return isDone;
    }

    // Removed with its content on return, which is early enough because the uploads wait for their
    // end.
    const QTemporaryDir folder;
    const QString file = folder.filePath(destination.fileName());
    HtmlPictures pictures(file);
    const QString pictureFolder = file + ".files";
    QUrl pictureDestination = destination;
    pictureDestination.setPath(destination.path() + ".files");
    // The folder exists only if a picture was saved. Pictures go first, so if their upload fails,
    // the page at the destination isn't replaced.
    return make(file, pictures) && (!QFileInfo::exists(pictureFolder) || upload(pictureFolder, pictureDestination))
        && upload(file, destination);
}

QString HtmlRenderer::escaped(const QStringList &lines)
{
    // Escaping comes first, or the line breaks would be escaped too: "a<b" and "c" become
    // "a&lt;b<br>c".
    return lines.join('\n').toHtmlEscaped().replace('\n', "<br>");
}
