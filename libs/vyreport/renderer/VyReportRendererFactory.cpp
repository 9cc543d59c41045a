// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportRendererFactory.h"

#include "VyOdtFrameReportRenderer.h"
#include "VyReportHTMLCSSRenderer.h"
#include "VyReportHTMLTableRenderer.h"
#include "VyReportODTRenderer.h"
#include "VyReportPrintRenderer.h"
#include "VyReportScreenRenderer.h"
#include "VyReportTabrixRenderer.h"

namespace
{
// Gives all renderers the same function type, so that the table can hold them.
template<class Renderer> VyReportRendererBase *create()
{
    return new Renderer;
}

struct Kind {
    const char *key;
    VyReportRendererBase *(*create)();
};
// Keys must be in lower case here, as the wanted key is lowered before it is compared: "ODS" finds
// "ods". Two keys, "odttable" and "odt", lead to the same renderer.
constexpr Kind kinds[] = {
    {"screen", create<VyReportScreenRenderer>},
    {"print", create<VyReportPrintRenderer>},
    {"ods", create<VyReportTabrixRenderer>},
    {"htmltable", create<VyReportHTMLTableRenderer>},
    {"htmlcss", create<VyReportHTMLCSSRenderer>},
    {"odttable", create<VyReportODTRenderer>},
    {"odt", create<VyReportODTRenderer>},
    {"odtframes", create<VyOdtFrameReportRenderer>},
};
}

VyReportRendererBase *VyReportRendererFactory::createInstance(const QString &key) const
{
    // Looks through the table in order and makes a new renderer with each successful call.
    for (const Kind &kind : kinds) {
        if (key.toLower() == kind.key)
            return kind.create();
    }
    return nullptr;
}
