// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FunctionDescription.h"

#include <KLazyLocalizedString>
#include <KLocalizedString>

#include <QDomElement>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
struct TypeTexts {
    const char *xml;
    KLazyLocalizedString single;
    KLazyLocalizedString range;
};
// In the order of ParameterType
constexpr TypeTexts typeTexts[] = {
    {"Int", kli18n("Whole number (like 1, 132, 2344)"), kli18n("A range of whole numbers (like 1, 132, 2344)")},
    {"Float", kli18n("A floating point value (like 1.3, 0.343, 253 )"), kli18n("A range of floating point values (like 1.3, 0.343, 253 )")},
    {"String", kli18n("Text"), kli18n("A range of strings")},
    {"Boolean", kli18n("A truth value (TRUE or FALSE)"), kli18n("A range of truth values (TRUE or FALSE)")},
    {"Any", kli18n("Any kind of value"), kli18n("A range of any kind of values")},
    {"Date", kli18n("A string representing a date (like \"2/22/2012\")"),
     kli18n("A string representing a range of dates (like \"2/22/2012\"-\"5/22/2012\")")},
};

ParameterType typeOf(const QDomElement &element)
{
    const auto found = std::find_if(std::begin(typeTexts), std::end(typeTexts), [&](const auto &type) { return element.text() == type.xml; });
    return found == std::end(typeTexts) ? Float : ParameterType(found - std::begin(typeTexts));
}

QString translated(const QDomElement &element)
{
    const QByteArray text = element.text().toUtf8();
    return text.isEmpty() ? QString() : i18n(text.constData());
}

QString list(const QString &heading, const QStringList &items)
{
    if (items.isEmpty())
        return QString();
    return "<h2>" + heading + "</h2><ul><li>" + items.join("<li>") + "</ul>";
}
}

FunctionParameter::FunctionParameter(const QDomElement &element)
    : m_optional(element.attribute("optional") == "true")
{
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == "Comment") {
            m_help = translated(child);
        } else if (child.tagName() == "Type") {
            m_type = typeOf(child);
            m_range |= child.attribute("range").toLower() == "true";
        }
    }
}

FunctionDescription::FunctionDescription(const QDomElement &element)
{
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == "Name")
            m_name = child.text();
        else if (child.tagName() == "Type")
            m_type = typeOf(child);
        else if (child.tagName() == "Parameter")
            m_params.append(FunctionParameter(child));
        else if (child.tagName() == "Repeated")
            m_repeatedParams = child.text().toInt();
        else if (child.tagName() == "Help")
            readHelp(child);
    }
}

void FunctionDescription::readHelp(const QDomElement &help)
{
    for (QDomElement child = help.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == "Text")
            m_help.append(translated(child));
        else if (child.tagName() == "Syntax")
            m_syntax.append(translated(child));
        else if (child.tagName() == "Example")
            m_examples.append(translated(child));
        else if (child.tagName() == "Related")
            m_related.append(translated(child));
    }
}

QString FunctionDescription::toQML() const
{
    QString page = "<qt><h1>" + m_name + "</h1>";
    if (!m_help.isEmpty())
        page += "<p>" + m_help.join("<p>") + "<p></p>";
    page += i18n("<p><b>Return type:</b> %1</p>", typeTexts[m_type].single.toString());
    page += list(i18n("Syntax"), m_syntax);
    if (!m_params.isEmpty()) {
        page += "<h2>" + i18n("Parameters") + "</h2><ul>";
        for (const FunctionParameter &param : m_params) {
            const TypeTexts &type = typeTexts[param.type()];
            page += i18n("<li><b>Comment:</b> %1", param.helpText());
            page += i18n("<br><b>Type:</b> %1", (param.hasRange() ? type.range : type.single).toString());
        }
        page += "</ul>";
    }
    page += list(i18n("Examples"), m_examples);
    QStringList links;
    for (const QString &name : m_related)
        links.append("<a href=\"" + name + "\">" + name + "</a>");
    page += list(i18n("Related Functions"), links);
    return page + "</qt>";
}
}
