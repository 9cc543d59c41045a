// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StandardReport.h"

#include "VyXmlNS.h"

#include <KLocalizedString>

#include <QVector>

namespace Report
{
namespace
{
// Builds the XML of a report definition as one string, from the inside out. Small helpers turn
// names and attribute lists into tags, item helpers wrap a text style and a position into fields,
// labels and lines, and section() gathers the items of one band. pageSections() and detail() lay
// out the bands, and standardTaskStatusReport() puts them into the frame of the document.
// Attribute values are escaped in tag(), while finished XML is joined as it is, so a caller passes
// raw text for the former and complete elements for the latter.
struct Attribute {
    const char *name;
    QString value;
};
using Attributes = QVector<Attribute>;

// Leaves the tag unfinished, so that open() and empty() can end it in their own ways. A name "a"
// with x set to 1 gives <a x="1" with a blank after it.
QString tag(const char *name, const Attributes &attributes)
{
    QString text = QString("<%1 ").arg(name);
    // Name and value are filled in together, so a caption that itself contains %1 stays as it is.
    // Escaping keeps quotes and angle brackets in a translation from ending the attribute early.
    for (const Attribute &attribute : attributes)
        text += QString("%1=\"%2\" ").arg(attribute.name, attribute.value.toHtmlEscaped());
    return text;
}

// The caller must add the matching end tag; nothing here keeps track of what is open.
QString open(const char *name, const Attributes &attributes)
{
    return tag(name, attributes) + '>';
}

QString empty(const char *name, const Attributes &attributes)
{
    return tag(name, attributes) + "/>";
}

// ---- Items

struct TextLook {
    bool isBold;
    const char *size;
    bool isItalic;
    // Of the background behind the letters, not of the letters themselves.
    const char *opacity;
};
constexpr TextLook bold10{true, "10", false, "100%"};
// Differs from bold10 only in its background, which is fully transparent.
constexpr TextLook bold10Clear{true, "10", false, "0%"};
constexpr TextLook plain10{false, "10", false, "100%"};
constexpr TextLook italic8{false, "8", true, "100%"};
constexpr TextLook plain8{false, "8", false, "100%"};
constexpr TextLook bold8{true, "8", false, "100%"};

// Mind the order, as places are written as bare lists: x and width come first, then y and height.
// {"13cm", "5.9714cm", "0.4cm", "0.6cm"} begins 13 cm from the left and 0.4 cm from the top, and
// is 5.9714 cm wide and 0.6 cm high.
struct Place {
    const char *x;
    const char *width;
    const char *y;
    const char *height;
};

// What fields and labels hold inside: the look of the text, and a border line that is set to no
// pen and so isn't drawn.
QString style(const TextLook &look)
{
    Attributes attributes;
    // Weight and slant are written only if they differ from normal; the other attributes are
    // written for every look.
    if (look.isBold)
        attributes << Attribute{"fo:font-weight", "bold"};
    // clang-format off
    attributes += Attributes{{"fo:letter-spacing", "0%"}, {"style:letter-kerning", "true"}, {"fo:font-size", look.size},
                             {"fo:foreground-color", "#000000"}, {"fo:font-family", "DejaVu Sans"}};
    // clang-format on
    if (look.isItalic)
        attributes << Attribute{"fo:font-style", "italic"};
    attributes += Attributes{{"fo:background-color", "#ffffff"}, {"fo:background-opacity", look.opacity}};
    return empty("report:text-style", attributes)
        + empty("report:line-style", {{"report:line-style", "nopen"}, {"report:line-weight", "1"}, {"report:line-color", "#000000"}});
}

// The source is a column of the data, such as NodeName, or an expression after '=', such as
// =project.Name().
QString field(const char *name, const char *source, const char *align, const Place &place, const char *verticalAlign, const char *z,
              const TextLook &look)
{
    // clang-format off
    return open("report:field", {{"report:name", name}, {"report:horizontal-align", align}, {"report:item-data-source", source},
                                 {"svg:x", place.x}, {"svg:width", place.width}, {"svg:y", place.y},
                                 {"report:vertical-align", verticalAlign}, {"svg:height", place.height}, {"report:z-index", z}})
        // clang-format on
        + style(look) + "</report:field>";
}

// Takes the caption unescaped, since tag() escapes it; escaping it before would show the entities
// in the report. Unlike a field, a label has its text centred vertically in every case.
QString label(const char *name, const QString &caption, const char *align, const Place &place, const char *z, const TextLook &look)
{
    // clang-format off
    return open("report:label", {{"report:name", name}, {"report:horizontal-align", align}, {"svg:x", place.x},
                                 {"svg:width", place.width}, {"svg:y", place.y}, {"report:caption", caption},
                                 {"report:vertical-align", "center"}, {"svg:height", place.height}, {"report:z-index", z}})
        // clang-format on
        + style(look) + "</report:label>";
}

/// Across the page.
QString line(const char *name, const char *y)
{
    // clang-format off
    return open("report:line", {{"report:name", name}, {"svg:y1", y}, {"svg:x1", "0cm"}, {"svg:y2", y}, {"svg:x2", "18.9715cm"},
                                {"report:z-index", "0"}})
        // clang-format on
        + empty("report:line-style", {{"report:line-style", "solid"}, {"report:line-weight", "1"}, {"report:line-color", "#000000"}})
        + "</report:line>";
}

// ---- Sections

QString section(const char *type, const char *height, const QString &items)
{
    // The items are finished XML and must not be escaped again.
    return open("report:section", {{"svg:height", height}, {"fo:background-color", "#ffffff"}, {"report:section-type", type}}) + items
        + "</report:section>";
}

QString pageSections()
{
    // Captions take the top 0.4 cm of the page header and their values the 0.6 cm below, which
    // leaves the line at 1.2229 cm clear of both. In the footer the four pieces adjoin, so that
    // they read as one phrase: "Page" spans 5.75 to 6.75 cm, the number goes on to 7.5, "of" to
    // 8.25, and the total starts there.
    return section("header-page-any", "1.75cm",
                   field("field16", "=project.Manager()", "left", {"13cm", "5.9714cm", "0.4cm", "0.6cm"}, "bottom", "0", bold10)
                       + label("label16", i18nc("Project manager", "Manager:"), "left", {"13cm", "5.9714cm", "0cm", "0.4cm"}, "1", italic8)
                       + field("field17", "=project.Name()", "left", {"0cm", "13cm", "0.4cm", "0.6cm"}, "bottom", "1", bold10Clear)
                       + label("label18", i18n("Project:"), "left", {"0cm", "13cm", "0cm", "0.4cm"}, "0", italic8)
                       + line("line15", "1.2229cm"))
        + section("header-report", "1.50cm",
                  label("label17", i18n("Task Status Report"), "left", {"0cm", "18.97cm", "0cm", "1.25cm"}, "0", plain10))
        + section("footer-page-any", "2.50cm",
                  field("field10", "=constants.PageNumber()", "right", {"6.75cm", "0.75cm", "0.25cm", "0.75cm"}, "center", "0", plain8)
                      + field("field11", "=constants.PageTotal()", "left", {"8.25cm", "3cm", "0.25cm", "0.75cm"}, "center", "0", plain8)
                      + label("label12", i18nc("As in: Page 1 of 2", "of"), "center", {"7.5cm", "0.75cm", "0.25cm", "0.75cm"}, "0", italic8)
                      + label("label13", i18n("Page"), "right", {"5.75cm", "1cm", "0.25cm", "0.75cm"}, "0", italic8)
                      + line("line14", "0.2195cm"));
}

QString detail()
{
    // The group header carries the column titles, so they are repeated for each phase. Their x and
    // width must equal those of the fields in the detail section, here 0.5 and 12.5 cm for the
    // name, 13 and 4.25 cm for the completion. The titles end at 1.75 + 0.75 = 2.5 cm, the full
    // height of the header, right above the first row.
    return "<report:detail>" + open("report:group", {{"report:group-sort", "ascending"}, {"report:group-column", "Phase"}})
        + section("group-header", "2.50cm",
                  label("label6", i18nc("Task name", "Name"), "left", {"0.5cm", "12.5cm", "1.75cm", "0.75cm"}, "0", plain8)
                      + field("field8", "Phase", "left", {"0.5cm", "17.25cm", "1cm", "0.689cm"}, "center", "0", bold8)
                      + label("label8", i18nc("Task completion", "Completion (%)"), "center", {"13cm", "4.25cm", "1.75cm", "0.75cm"},
                              "0", plain8))
        + "</report:group>"
        + section("detail", "0.50cm",
                  field("field7", "NodeName", "left", {"0.5cm", "12.5cm", "0cm", "0.5cm"}, "center", "0", plain8)
                      + field("field9", "NodeCompleted", "center", {"13cm", "4.25cm", "0cm", "0.5cm"}, "center", "0", plain8))
        + "</report:detail>";
}
}

// The prefixes are declared on report:content, so every prefixed element has to stand inside it.
// The title is text between tags and doesn't pass through tag(), hence its own escaping. The
// script element stays without text, so the permission check doesn't list it; the sources that
// begin with '=' are still put to isHarmless().
QString standardTaskStatusReport()
{
    // clang-format off
    return open("tarvoreportdefinition",
                {{"version", "1.0"}, {"mime", "application/x-vnd.kde.tarvo.report.definition"}, {"editor", "Tarvo"}})
        + open("data-source", {{"select-from", "taskstatus"}}) + "</data-source>"
        + open("report:content", {{"xmlns:report", VyXmlNS::report}, {"xmlns:fo", VyXmlNS::fo}, {"xmlns:svg", VyXmlNS::svg},
                                   {"xmlns:style", VyXmlNS::style}})
        + "<report:title>" + i18n("Report").toHtmlEscaped() + "</report:title>"
        + open("report:script", {{"report:script-interpreter", "javascript"}}) + "</report:script>"
        + empty("report:grid", {{"report:grid-divisions", "4"}, {"report:grid-snap", "1"}, {"report:page-unit", "cm"},
                                {"report:grid-visible", "1"}})
        + open("report:page-style", {{"report:print-orientation", "portrait"}, {"fo:margin-bottom", "1cm"}, {"fo:margin-top", "1cm"},
                                     {"fo:margin-left", "1cm"}, {"fo:margin-right", "1cm"}, {"report:page-size", "A4"}})
        // clang-format on
        + "predefined</report:page-style><report:body>" + pageSections() + detail()
        + "</report:body></report:content></tarvoreportdefinition>";
}
}
