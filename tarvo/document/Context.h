// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <VyXmlDocument.h>
#include <VyXmlElement.h>

class QDomDocument;

namespace Mondrel
{
class View;

/// How the main view looked when the document was saved: its views, which one was shown, which schedule.
class TARVOPRIVATE_EXPORT Context
{
public:
    virtual ~Context();

    virtual bool load(const VyXmlDocument &document); ///< False if it isn't one of ours.
    virtual QDomDocument save(const View *view) const;

    bool isLoaded() const { return m_loaded; }
    VyXmlElement context() const { return m_context; }

private:
    bool m_loaded = false;
    VyXmlElement m_context;
    VyXmlDocument m_document; ///< Keeps the element alive.
};
}
