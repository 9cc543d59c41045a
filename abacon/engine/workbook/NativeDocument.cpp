// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NativeDocument.h"

#include "CalculationSettings.h"
#include "DocBase.h"
#include "Global.h"
#include "HeaderFooter.h"
#include "Localization.h"
#include "Map.h"
#include "NamedAreaManager.h"
#include "PrintSettings.h"
#include "Sheet.h"
#include "StyleManager.h"

#include <VyAsk.h>
#include <VyPageLayout.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlElement.h>

#include <KLocalizedString>

namespace Orvanta::Abacon
{
constexpr const char *mimeTypes[] = {"application/x-tabrix", "application/vnd.kde.tabrix"}; // the first one is written
constexpr int presentVersion = 1;

bool NativeDocument::fail(const QString &message) const
{
    if (!message.isEmpty())
        m_doc->setErrorMessage(message);
    return false;
}

// ---- Reading

bool NativeDocument::load(const VyXmlDocument &document, QStringList &ignoredWords)
{
    const VyXmlElement root = document.documentElement();
    Map *map = m_doc->map();
    ignoredWords.clear();
    m_keptParts.clear();
    if (!acceptVersion(root))
        return false;

    const VyXmlElement locale = root.firstChildElement("locale");
    if (!locale.isNull())
        map->calculationSettings()->locale()->load(locale);
    const VyXmlElement defaults = root.firstChildElement("defaults");
    if (!defaults.isNull() && !loadDefaults(defaults))
        return false;
    const VyXmlElement words = root.firstChildElement("SPELLCHECKIGNORELIST");
    for (VyXmlElement word = words.firstChildElement("SPELLCHECKIGNOREWORD"); !word.isNull();
         word = word.nextSiblingElement("SPELLCHECKIGNOREWORD"))
        ignoredWords.append(word.attribute("word"));

    qDeleteAll(map->sheetList());
    const VyXmlElement styles = root.firstChildElement("styles");
    if (!styles.isNull() && !map->styleManager()->loadXML(styles))
        return fail(i18n("Styles cannot be loaded."));
    const VyXmlElement sheets = root.firstChildElement("map");
    if (sheets.isNull())
        return fail(i18n("Invalid document. No map tag."));
    if (!map->loadXML(sheets))
        return false;
    const VyXmlElement areas = root.firstChildElement("areaname");
    if (!areas.isNull())
        map->namedAreaManager()->loadXML(areas);
    const VyXmlElement paper = root.firstChildElement("paper");
    if (map->syntaxVersion() < 1 && !paper.isNull())
        loadPaper(paper);
    keepUnknownParts(root);
    return true;
}

bool NativeDocument::acceptVersion(const VyXmlElement &root) const
{
    const QString type = root.attribute("mime");
    if (type != mimeTypes[0] && type != mimeTypes[1])
        return fail(i18n("Invalid document. Expected mimetype application/x-tabrix or application/vnd.kde.tabrix, got %1", type));

    const int version = root.attribute("syntaxVersion").toInt();
    m_doc->map()->setSyntaxVersion(version);
    if (version <= presentVersion)
        return true;
    VyAsk::Question question{VyAsk::ContinueCancel};
    question.text = i18n("This document was created with a newer version of Orvanta Abacon (syntax version: %1)\n"
                         "When you open it with this version of Orvanta Abacon, some information may be lost.",
                         version);
    question.caption = i18n("File Format Mismatch");
    question.unattended = VyAsk::Continue;
    return VyAsk::ask(question).button == VyAsk::Continue || fail("USER_CANCELED");
}

bool NativeDocument::loadDefaults(const VyXmlElement &defaults) const
{
    bool isHeight = false;
    bool isWidth = false;
    const double height = defaults.attribute("row-height").toDouble(&isHeight);
    const double width = defaults.attribute("col-width").toDouble(&isWidth);
    if (!isHeight || !isWidth)
        return false;
    m_doc->map()->setDefaultRowHeight(height);
    m_doc->map()->setDefaultColumnWidth(width);
    return true;
}

/// The oldest files have one page layout for all sheets.
void NativeDocument::loadPaper(const VyXmlElement &paper) const
{
    VyPageLayout layout;
    layout.format = VyPageFormat::formatFromString(paper.attribute("format"));
    layout.orientation = paper.attribute("orientation") == "Portrait" ? VyPageFormat::Portrait : VyPageFormat::Landscape;
    layout.width = VyPageFormat::width(layout.format, layout.orientation) * pointsPerMillimetre;
    layout.height = VyPageFormat::height(layout.format, layout.orientation) * pointsPerMillimetre;
    const VyXmlElement borders = paper.firstChildElement("borders");
    if (!borders.isNull()) {
        layout.leftMargin = borders.attribute("left").toDouble() * pointsPerMillimetre;
        layout.rightMargin = borders.attribute("right").toDouble() * pointsPerMillimetre;
        layout.topMargin = borders.attribute("top").toDouble() * pointsPerMillimetre;
        layout.bottomMargin = borders.attribute("bottom").toDouble() * pointsPerMillimetre;
    }
    const auto text = [&paper](const char *line, const char *place) {
        return paper.firstChildElement(line).firstChildElement(place).text().replace("<table>", "<sheet>");
    };
    const QList<Sheet *> sheets = m_doc->map()->sheetList();
    for (Sheet *sheet : sheets) {
        PrintSettings settings = *sheet->printSettings();
        settings.setPageLayout(layout);
        sheet->setPrintSettings(settings);
        sheet->headerFooter()->setHeadFootLine(text("head", "left"), text("head", "center"), text("head", "right"),
                                               text("foot", "left"), text("foot", "center"), text("foot", "right"));
    }
}

void NativeDocument::keepUnknownParts(const VyXmlElement &root)
{
    static const QStringList known = {"locale", "defaults", "SPELLCHECKIGNORELIST", "styles", "map", "areaname", "paper"};
    for (VyXmlElement part = root.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        if (!known.contains(part.tagName()))
            m_keptParts.insert(part.tagName(), VyXml::toDom(part));
    }
}

// ---- Writing

QDomDocument NativeDocument::save(const QStringList &ignoredWords) const
{
    QDomDocument document = VyDocument::createDomDocument("tables", "spreadsheet", "1.2");
    QDomElement root = document.documentElement();
    root.setAttribute("editor", "Orvanta Abacon");
    root.setAttribute("mime", mimeTypes[0]);
    root.setAttribute("syntaxVersion", presentVersion);
    if (!ignoredWords.isEmpty()) {
        QDomElement list = document.createElement("SPELLCHECKIGNORELIST");
        for (const QString &text : ignoredWords) {
            QDomElement word = document.createElement("SPELLCHECKIGNOREWORD");
            word.setAttribute("word", text);
            list.appendChild(word);
        }
        root.appendChild(list);
    }
    for (const QDomDocument &part : m_keptParts)
        root.appendChild(document.importNode(part.documentElement(), true));
    const QDomElement sheets = m_doc->map()->save(document);
    if (sheets.isNull())
        return QDomDocument();
    root.appendChild(sheets);
    return document;
}
}
