// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PlannerFile.h"

#include "MondrelXmlLoaderBase.h"
#include "Project.h"
#include "XMLLoaderObject.h"
#include "fileformat.h"

#include <KLocalizedString>
#include <VyAsk.h>
#include <VyStore.h>
#include <VyXmlDocument.h>

namespace Mondrel
{
bool PlannerFile::readEntry(VyStore &store, const QString &entry, VyXmlDocument &document, QString *error)
{
    const QString name = entry == QLatin1String("root") ? QStringLiteral("maindoc.xml") : entry;
    if (!store.hasFile(entry)) {
        *error = i18n("Invalid document. The document does not contain '%1'.", name);
        return false;
    }
    QString message;
    int line = 0, column = 0;
    const bool isOpen = store.open(entry);
    // Without namespaces: reports keep prefixes that nobody declares.
    const bool isParsed = isOpen && document.setContent(store.device(), false, &message, &line, &column);
    const bool isWhole = isOpen && store.close(); // a damaged entry may still be good XML
    if (isParsed && isWhole)
        return true;
    if (store.needsPassword()) {
        *error = store.errorString();
        return false;
    }
    *error = isOpen && !isParsed
        ? i18n("Parsing error in file '%1' at line %2, column %3<br>Error message: %4", name, line, column, message.toHtmlEscaped())
        : i18n("Failed to open file: %1", name);
    return false;
}

namespace
{
struct KnownFormat {
    PlannerFile::Kind kind;
    PlannerFile::Format format;
    const char *mimeType;
    const char *version; ///< The last one that we understand.
    KLocalizedString newer; ///< What is asked about those after it.
};

const QVector<KnownFormat> &knownFormats()
{
    using namespace PlannerFile;
    static const QVector<KnownFormat> all{
        {Plan, Current, plannerMimeType, fileVersion,
         ki18n("This document was created with a newer version of Tarvo (syntax version: %1)\n"
               "Opening it in this version of Tarvo will lose some information.")},
        {Plan, Former, formerMimeType, formerFileVersion,
         ki18n("This document was created with a newer version of Mondrel than Tarvo can load.\n"
               "Syntax version: %1\nOpening it in this version of Tarvo may lose some information.")},
        {ReturnedPackage, Current, workPackageMimeType, fileVersion,
         ki18n("This document was created with a newer version of TarvoWork (syntax version: %1)\n"
               "Opening it in this version of TarvoWork will lose some information.")},
        {ReturnedPackage, Former, formerWorkPackageMimeType, formerFileVersion,
         ki18n("This document was created with a newer version of MondrelWork (syntax version: %1)\n"
               "Opening it in this version of TarvoWork will lose some information.")},
        {SentPackage, Current, workPackageMimeType, fileVersion,
         ki18n("This document is a newer version than supported by TarvoWork (syntax version: %1)\n"
               "Opening it in this version of TarvoWork will lose some information.")},
        {SentPackage, Former, formerWorkPackageMimeType, formerFileVersion,
         ki18n("This document is a newer version than supported by TarvoWork (syntax version: %1)\n"
               "Opening it in this version of TarvoWork will lose some information.")},
    };
    return all;
}

bool mayLoseInformation(const QString &caption, const QString &text)
{
    VyAsk::Question question{VyAsk::ContinueCancel, text, caption, i18n("Continue")};
    return VyAsk::ask(question).button == VyAsk::Continue;
}

bool mayOpen(const KnownFormat &format, const QString &version)
{
    if (version > QLatin1String(format.version))
        return mayLoseInformation(i18n("File-Format Mismatch"), format.newer.subs(version).toString());
    if (version.isEmpty() && format.mimeType == formerMimeType)
        return mayLoseInformation(i18n("File-Format Error"), i18n("This document has no syntax version.\nOpening it in Tarvo may lose information."));
    return true;
}
}

PlannerFile::Format PlannerFile::formatOf(const VyXmlElement &root, Kind kind, QString *error)
{
    const QString type = root.attribute("mime");
    if (type.isEmpty()) {
        *error = i18n("Invalid document. No mimetype specified.");
        return Unknown;
    }
    for (const KnownFormat &known : knownFormats()) {
        if (known.kind != kind || type != QLatin1String(known.mimeType))
            continue;
        if (mayOpen(known, root.attribute("version")))
            return known.format;
        *error = QStringLiteral("USER_CANCELED");
        return Unknown;
    }
    *error = kind == Plan ? i18n("Invalid document. Expected mimetype application/x-vnd.kde.tarvo, got %1", type)
                          : i18n("Invalid document. Expected mimetype application/x-vnd.kde.tarvo.work, got %1", type);
    return Unknown;
}

bool PlannerFile::loadProject(const VyXmlElement &root, Format format, Project &project, XMLLoaderObject &context)
{
    bool isLoaded = false;
    context.startLoad();
    context.setProject(&project);
    for (VyXmlElement child = root.firstChildElement("project"); !child.isNull(); child = child.nextSiblingElement("project"))
        isLoaded = format == Former ? MondrelXmlLoaderBase().load(&project, child, context) : project.load(child, context);
    context.setProject(nullptr);
    context.stopLoad();
    return isLoaded;
}

void PlannerFile::tellWarnings(const XMLLoaderObject &context)
{
    constexpr int shown = 10;
    QStringList warnings = context.warnings();
    warnings.removeDuplicates();
    if (warnings.isEmpty())
        return;
    const int others = warnings.count() - shown;
    if (others > 0)
        warnings = warnings.mid(0, shown) << i18np("and one more", "and %1 more", others);
    VyAsk::tell(VyAsk::Sorry, i18n("Not everything in this file could be read:") + QLatin1Char('\n') + warnings.join(QLatin1Char('\n')));
}
}
