// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PageStyle.h"
#include "Set.h"
#include "VyUnit.h"

class QDomDocument;
class QDomElement;

/// What the designer's user can set of the report as a whole: title, paper, grid and script.
class ReportProperties : public VyProperty::Set
{
    Q_OBJECT
public:
    ReportProperties();

    /// Centimetre for an unknown one.
    VyUnit pageUnit() const;
    /// Between the margins, in pixels.
    int pageWidthPx() const;

    /// These children of the definition are all that concerns the properties.
    void read(const QDomElement &child);
    void write(QDomDocument &document, QDomElement &root) const;

private:
    QVariant value(const char *name) const;
    void set(const char *name, const QVariant &value);
    PageStyle pageStyle() const;
    void setPageStyle(const PageStyle &style);
    void showUnit();

    QString m_labelType; // only known to definitions
};
