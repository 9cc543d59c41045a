// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportProperties.h"

#include "ReportPageOptions.h"
#include "VyPageFormat.h"
#include "VyReportItemBase.h"

#include <KLocalizedString>

#include <QDomElement>

namespace
{
// All lengths of the set stand in these two lists, from which they get their unit; a new one must
// be added here.
constexpr const char *marginNames[] = {"margin-top", "margin-bottom", "margin-right", "margin-left"};
constexpr const char *customSizeNames[] = {"custom-page-width", "custom-page-height"};

// The value is kept in points whatever unit is shown: 10 millimeters become about 28.3.
VyProperty::Property *length(const char *name, const QString &caption, qreal millimeters)
{
    const qreal points = VyUnit(VyUnit::Millimeter).fromUserValue(millimeters);
    return new VyProperty::Property(name, points, caption, caption, VyProperty::Double);
}

/// "Centimeters (cm)" has the key "cm".
QStringList unitKeys()
{
    // In the order of the names for the user, since both lists are given to one property and
    // belong together entry by entry.
    QStringList keys;
    for (const QString &name : VyUnit::listOfUnitNameForUi(VyUnit::HidePixel))
        keys << name.mid(name.indexOf('(') + 1, 2);
    return keys;
}

QDomElement textElement(QDomDocument &document, const QString &name, const QString &text)
{
    QDomElement element = document.createElement(name);
    // As a text node, so that "<" or "&" in a title or script is escaped when the document is
    // saved.
    element.appendChild(document.createTextNode(text));
    return element;
}
}

ReportProperties::ReportProperties()
    : Set(nullptr, "Report")
{
    using VyProperty::Property;
    // In millimeters, as the function above expects.
    constexpr qreal usualMargin = 10;
    const VyPageFormat::Format format = VyPageFormat::defaultFormat();
    const QStringList interpreters{"javascript"};

    addProperty(new Property("Title", "Report", i18n("Title"), i18n("Report Title")));
    // Keys that go into the file come first, then their translations in the same order.
    addProperty(new Property("page-size", VyPageFormat::pageFormatNames(), VyPageFormat::localizedPageFormatNames(),
                             VyPageFormat::formatString(format), i18n("Page Size")));
    addProperty(new Property("print-orientation", {"portrait", "landscape"}, {i18n("Portrait"), i18n("Landscape")}, "portrait",
                             i18n("Page Orientation")));
    addProperty(new Property("page-unit", unitKeys(), VyUnit::listOfUnitNameForUi(VyUnit::HidePixel), "cm", i18n("Page Unit")));
    addProperty(new Property("grid-snap", true, i18n("Grid Snap"), i18n("Grid Snap")));
    addProperty(new Property("grid-visible", true, i18n("Show Grid"), i18n("Show Grid")));
    const auto divisions = new Property("grid-divisions", 4, i18n("Grid Divisions"), i18n("Grid Divisions"));
    // The grid cannot be divided into fewer than one part.
    divisions->setOption("min", 1);
    addProperty(divisions);
    addProperty(length("margin-left", i18n("Left Margin"), usualMargin));
    addProperty(length("margin-right", i18n("Right Margin"), usualMargin));
    addProperty(length("margin-top", i18n("Top Margin"), usualMargin));
    addProperty(length("margin-bottom", i18n("Bottom Margin"), usualMargin));
    addProperty(new Property("script-interpreter", interpreters, interpreters, interpreters.value(0), i18n("Script Interpreter")));
    addProperty(new Property("script", QStringList(), QStringList(), QString(), i18n("Object Script")));
    addProperty(length("custom-page-width", i18n("Custom Page Width"), VyPageFormat::width(format)));
    addProperty(length("custom-page-height", i18n("Custom Page Height"), VyPageFormat::height(format)));

    // The default unit was set before anything listened, so it is passed on once by hand. From
    // then on each change of the unit does it.
    showUnit();
    connect(this, &Set::propertyChanged, this, [this](VyProperty::Set &, VyProperty::Property &property) {
        if (property.name() == "page-unit")
            showUnit();
    });
}

QVariant ReportProperties::value(const char *name) const
{
    // Looking up a property is not const, but nothing is changed here.
    return const_cast<ReportProperties *>(this)->property(name).value();
}

void ReportProperties::set(const char *name, const QVariant &value)
{
    property(name).setValue(value);
}

// Changes only the unit in which the lengths are shown; their values stay in points.
void ReportProperties::showUnit()
{
    for (const char *name : marginNames)
        property(name).setOption("unit", value("page-unit"));
    for (const char *name : customSizeNames)
        property(name).setOption("unit", value("page-unit"));
}

VyUnit ReportProperties::pageUnit() const
{
    bool isKnown;
    const VyUnit unit = VyUnit::fromSymbol(value("page-unit").toString(), &isKnown);
    // A symbol that is not known, perhaps read from a file, counts as centimeters.
    return isKnown ? unit : VyUnit(VyUnit::Centimeter);
}

int ReportProperties::pageWidthPx() const
{
    // Goes through the page options, so that named sizes and orientation are turned into a width
    // in one place.
    ReportPageOptions options;
    pageStyle().apply(options);
    // Cut to whole pixels after each margin, not once at the end: a width of 794 with margins of
    // 37.5 gives 756, then 718, where a single cut would give 719.
    return int(int(options.widthPx() - options.getMarginLeft()) - options.getMarginRight());
}

// Takes one child of the report's content at a time and picks its settings by the tag. Other tags
// are ignored, so it may be called for every child.
void ReportProperties::read(const QDomElement &child)
{
    // A missing attribute means on. Anything that is not a number reads as 0 and so means off.
    const auto isOn = [&](const char *name) { return child.attribute(name, "1").toInt() != 0; };
    // Empty if the element has no content.
    const QString text = child.firstChild().nodeValue();
    if (child.tagName() == "report:title") {
        set("Title", text);
    } else if (child.tagName() == "report:script") {
        set("script-interpreter", child.attribute("report:script-interpreter"));
        set("script", text);
    } else if (child.tagName() == "report:grid") {
        set("grid-visible", isOn("report:grid-visible"));
        set("grid-snap", isOn("report:grid-snap"));
        set("grid-divisions", child.attribute("report:grid-divisions", "4").toInt());
        set("page-unit", child.attribute("report:page-unit", "cm"));
    } else if (child.tagName() == "report:page-style") {
        setPageStyle(PageStyle::read(child));
    }
}

void ReportProperties::setPageStyle(const PageStyle &style)
{
    // A style without a size keeps the present one.
    if (!style.size.isEmpty())
        set("page-size", style.size);
    // With a named size the former custom measures stay as they are.
    if (style.size == "Custom") {
        set("custom-page-width", style.customWidth);
        set("custom-page-height", style.customHeight);
    }
    // Not a property that the user sees, so it is kept beside them and handed out again with the
    // style; otherwise it would be lost on saving.
    m_labelType = style.labelType;
    set("margin-left", style.marginLeft);
    set("margin-right", style.marginRight);
    set("margin-top", style.marginTop);
    set("margin-bottom", style.marginBottom);
    set("print-orientation", style.orientation);
}

// Gathers the present values, the custom measures even if a named size is chosen. Both writing and
// the width in pixels rely on it.
PageStyle ReportProperties::pageStyle() const
{
    PageStyle style;
    style.size = value("page-size").toString();
    style.customWidth = value("custom-page-width").toDouble();
    style.customHeight = value("custom-page-height").toDouble();
    style.labelType = m_labelType;
    style.marginLeft = value("margin-left").toDouble();
    style.marginRight = value("margin-right").toDouble();
    style.marginTop = value("margin-top").toDouble();
    style.marginBottom = value("margin-bottom").toDouble();
    style.orientation = value("print-orientation").toString();
    return style;
}

// Writes the four elements that reading knows: title, script, grid and page style. A setting added
// to one side must be added to the other.
void ReportProperties::write(QDomDocument &document, QDomElement &root) const
{
    // The cast is needed because looking up a property is not const.
    const auto addAttribute = [this](QDomElement &element, const char *name) {
        VyReportItemBase::addPropertyAsAttribute(element, const_cast<ReportProperties *>(this)->property(name));
    };
    root.appendChild(textElement(document, "report:title", value("Title").toString()));

    QDomElement script = textElement(document, "report:script", value("script").toString());
    addAttribute(script, "script-interpreter");
    root.appendChild(script);

    QDomElement grid = document.createElement("report:grid");
    // The unit of the page is stored with the grid, where reading looks for it.
    for (const char *name : {"grid-visible", "grid-divisions", "grid-snap", "page-unit"})
        addAttribute(grid, name);
    root.appendChild(grid);

    root.appendChild(pageStyle().write(document));
}
