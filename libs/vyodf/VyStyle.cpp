// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyStyle.h"

#include "VyGenStyle.h"
#include "VyGenStyles.h"

// Asks the subclass for its look as a generated style and files it in the collection under a name.
VyStyle::~VyStyle() = default;

QString VyStyle::saveOdf(VyGenStyles &styles)
{
    VyGenStyle style = toGenStyle();
    style.setAutoStyleInStylesDotXml(m_inStylesDotXml);
    // Set anew with each save, so a look that has become empty loses its old name.
    m_name = style.isEmpty() ? QString() : styles.insert(style, baseName());
    return m_name;
}
