// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>

class VyGenStyle;
class VyGenStyles;

/// The look of a part of a table, shared by the parts that have it.
class VYODF_EXPORT VyStyle
{
public:
    virtual ~VyStyle();
    VyStyle(const VyStyle &) = delete;
    VyStyle &operator=(const VyStyle &) = delete;

    /// Empty until the table is saved.
    QString name() const { return m_name; }
    void setAutoStyleInStylesDotXml(bool on) { m_inStylesDotXml = on; }

    /// Stores the style and remembers its name; a look that says nothing has none.
    QString saveOdf(VyGenStyles &styles);

protected:
    VyStyle() = default;
    virtual VyGenStyle toGenStyle() const = 0;
    virtual QString baseName() const = 0;

private:
    QString m_name;
    bool m_inStylesDotXml = false;
};
