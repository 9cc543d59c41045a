// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDocument.h"
#include "VyDocumentInfo.h"
#include "VyFilter.h"
#include "VyFilterChain.h"

#include <KPluginFactory>
#include <QFile>

/// Makes the text of its input the title of the document, and the subject tells whether that was loading. A text that
/// begins with "closed with " and a password wants to hear it.
class FillingFilter : public VyFilter
{
    Q_OBJECT
public:
    FillingFilter(QObject *parent, const QVariantList &)
        : VyFilter(parent)
    {
    }

    ConversionStatus convert(const QByteArray &, const QByteArray &) override
    {
        VyDocument *document = m_chain->outputDocument();
        QFile input(m_chain->inputFile());
        if (!document || !input.open(QIODevice::ReadOnly))
            return StatusFailed;
        for (int percent : {0, 40, -1, 0, 80, 100})
            Q_EMIT sigProgress(percent);
        const QString text = QString::fromUtf8(input.readAll()), closed = "closed with ";
        if (text.startsWith(closed) && !unlock([&](const QString &password) { return text.mid(closed.size()) == password; }))
            return StatusPasswordProtected;
        document->documentInfo()->setAboutInfo("title", text);
        document->documentInfo()->setAboutInfo("subject", document->isLoading() ? "loading" : "not loading");
        return StatusOk;
    }
};

K_PLUGIN_FACTORY_WITH_JSON(FillingFilterFactory, "fillingfilter.json", registerPlugin<FillingFilter>();)
#include "FillingFilter.moc"
