// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlSettingsReader.h"

#include <Constants.h>
#include <functional>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

namespace
{
// Copies the settings named here as strings into the caller's map, and the colour mapping into a
// second one; both are references in the context, which has to be a DocxXmlSettingsReaderContext.
// One function handles the children of w:settings and calls itself for those of w:compat, so a
// listed name is found in either place.
constexpr const char *settingNames[] = {"defaultTabStop", "displayBackgroundShape", "evenAndOddHeaders",
                                        "doNotExpandShiftReturn", "noLeading", "doNotUseHTMLParagraphAutoSpacing",
                                        "usePrinterMetrics", "splitPgBreakAndParaMark", "mirrorMargins"};

struct Slot {
    const char *attribute, *name, *color;
};
constexpr Slot colorSlots[] = {{"w:t1", "tx1", "dk1"}, {"w:bg1", "bg1", "lt1"}, {"w:t2", "tx2", "dk2"}, {"w:bg2", "bg2", "lt2"}};

/// "dark1" is the theme's "dk1".
QString themeColor(QString word)
{
    // "light2" becomes "lt2"; a word with neither part, such as "accent1", stays as it is.
    return word.replace("dark", "dk").replace("light", "lt");
}
}

Status DocxXmlSettingsReader::read(RevaZivReaderContext *context)
{
    auto &target = *static_cast<DocxXmlSettingsReaderContext *>(context);
    if (!startPart("w:settings", Schemas::wordprocessingml))
        return failure();
    const std::function<void()> readSetting = [&] {
        if (isElement("w:compat"))
            readElement("w:compat", readSetting);
        for (const char *setting : settingNames) {
            // A switch without w:val is stored as an empty string, so the presence of the key
            // tells it from one that the document doesn't mention.
            if (name() == QLatin1String(setting))
                target.settings[setting] = attributes().value(QLatin1String("w:val")).toString();
        }
        if (isElement("w:compatSetting") && attributes().value(QLatin1String("w:name")) == "compatibilityMode")
            target.settings["compatibilityMode"] = attributes().value(QLatin1String("w:val")).toString();
        if (isElement("w:themeFontLang")) {
            for (const char *script : {"eastAsia", "bidi"})
                target.settings[QStringLiteral("themeFontLang:") + script] = attributes().value(QStringLiteral("w:") + script).toString();
        }
        if (isElement("w:clrSchemeMapping")) {
            for (const Slot &slot : colorSlots) {
                const QString word = attributes().value(QLatin1String(slot.attribute)).toString();
                // A missing attribute leaves the caller's entry for that colour untouched.
                if (!word.isEmpty())
                    target.themeColors[slot.name] = themeColor(word);
            }
        }
    };
    return readElement("w:settings", readSetting);
}
