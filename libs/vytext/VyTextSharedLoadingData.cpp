// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyTextSharedLoadingData.h"

#include "VyParagraphStyle.h"
#include "VyStyleManager.h"

#include <QHash>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyShapeLoadingContext.h>
#include <VyXmlNS.h>

namespace
{
/// The styles of one place, in the order of the document.
template<class Style> struct Group {
    // Borrowed pointers: either the style manager or `owned` keeps the styles alive.
    QList<Style *> styles;
    // A later style of the same name replaces an earlier one here, while `styles` lists both.
    QHash<QString, Style *> byName;
};
}

struct VyTextSharedLoadingData::Private {
    Group<VyCharacterStyle> characterStyles[2]; // of content.xml, of styles.xml
    Group<VyParagraphStyle> paragraphStyles[2];
    // Takes the styles that are loaded without an owner.
    std::vector<std::unique_ptr<VyCharacterStyle>> owned;

    template<class Style>
    void load(Group<Style> &group, const QList<VyXmlElement> &elements, VyOdfStylesReader &reader, VyStyleManager *owner)
    {
        for (const VyXmlElement &element : elements) {
            auto style = std::make_unique<Style>();
            style->loadOdf(element, reader);
            group.styles.append(style.get());
            group.byName.insert(element.attributeNS(VyXmlNS::style, "name"), style.get());
            // Both containers of the group took the plain pointer above, because `style` is empty
            // after either branch.
            if (owner)
                owner->add(style.release());
            else
                owned.push_back(std::move(style));
        }
    }

    template<class Style>
    void loadFamily(Group<Style> (&groups)[2], const QString &family, VyOdfStylesReader &reader, VyStyleManager *manager)
    {
        // Named styles come first, so an automatic style of styles.xml wins the name if both have
        // it.
        load(groups[true], reader.customStyles(family), reader, manager);
        load(groups[true], reader.autoStyles(family, true), reader, nullptr);
        load(groups[false], reader.autoStyles(family, false), reader, nullptr);
    }
};

namespace
{
/// Content may use its own styles and the common ones.
template<class Style> Style *find(const Group<Style> (&groups)[2], const QString &name, bool stylesDotXml)
{
    // The flag is the index: false looks in content.xml's group 0 and then in group 1, while true
    // looks in group 1 both times and so never sees the styles of content.xml. A name found
    // nowhere gives null.
    Style *own = groups[stylesDotXml].byName.value(name);
    return own ? own : groups[true].byName.value(name);
}
}

VyTextSharedLoadingData::VyTextSharedLoadingData()
    : d(new Private)
{
}

VyTextSharedLoadingData::~VyTextSharedLoadingData() = default;

// Has to run before the getters, which find nothing until then. A second call would append to the
// same lists again.
void VyTextSharedLoadingData::loadOdfStyles(VyShapeLoadingContext &context, VyStyleManager *manager)
{
    VyOdfStylesReader &reader = context.odfLoadingContext().stylesReader();
    if (const VyXmlElement *defaults = reader.defaultStyle("paragraph"))
        manager->defaultParagraphStyle()->loadOdf(*defaults, reader);
    d->loadFamily(d->characterStyles, "text", reader, manager);
    d->loadFamily(d->paragraphStyles, "paragraph", reader, manager);
}

QList<VyCharacterStyle *> VyTextSharedLoadingData::characterStyles(bool stylesDotXml) const
{
    // Only the one group, without the fallback to the common styles that a look-up by name has.
    return d->characterStyles[stylesDotXml].styles;
}

VyCharacterStyle *VyTextSharedLoadingData::characterStyle(const QString &odfName, bool stylesDotXml) const
{
    return find(d->characterStyles, odfName, stylesDotXml);
}

VyParagraphStyle *VyTextSharedLoadingData::paragraphStyle(const QString &odfName, bool stylesDotXml) const
{
    return find(d->paragraphStyles, odfName, stylesDotXml);
}
