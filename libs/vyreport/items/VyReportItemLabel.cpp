// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemLabel.h"

#include "OROPrimitives.h"

#include <KLocalizedString>

#include <QDomElement>

// Prints a fixed caption as a text box and ignores the value and script that `render` receives.
// The box is made only if there is a page or section to take it; the section's copy comes first,
// because the page then takes the box itself.
VyReportItemLabel::VyReportItemLabel()
    : VyReportItemTextBase("Label")
    , m_caption(addStored({}, "caption", i18n("Label"), i18n("Caption")))
{
    addLookProperties();
}

VyReportItemLabel::VyReportItemLabel(const QDomNode &element)
    : VyReportItemLabel()
{
    read(element.toElement());
}

QString VyReportItemLabel::text() const
{
    return m_caption->value().toString();
}

int VyReportItemLabel::render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &, ZpScriptHandler *)
{
    if (page || section) {
        auto box = createBox(offset, text());
        addToSection(section, *box);
        addToPage(page, std::move(box));
    }
    return 0;
}
