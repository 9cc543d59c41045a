// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyPageFormat.h"
#include "vyodf_export.h"

class VyGenStyle;
class VyXmlElement;

/// The paper of a document and its margins; all lengths in points.
struct VYODF_EXPORT VyPageLayout {
    VyPageFormat::Format format;
    VyPageFormat::Orientation orientation;
    qreal width;
    qreal height;
    qreal leftMargin;
    qreal rightMargin;
    qreal topMargin;
    qreal bottomMargin;

    /// The usual paper of the user's country, upright.
    VyPageLayout();

    bool operator==(const VyPageLayout &other) const;
    bool operator!=(const VyPageLayout &other) const { return !(*this == other); }

    VyGenStyle saveOdf() const;
    /// Takes over what the `style:page-layout` says and keeps the rest.
    void loadOdf(const VyXmlElement &pageLayout);
};
