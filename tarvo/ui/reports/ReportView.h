// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ViewBase.h"

#include <QDomDocument>
#include <QSharedPointer>

namespace Report
{
class ReportPages;
}

namespace Mondrel
{
/**
 * A report on the project, page by page.
 *
 * It keeps the report's definition among its settings: nobody else does. The
 * same report in a second window shares it.
 */
class MONDRELUI_EXPORT ReportView : public ViewBase
{
    Q_OBJECT
public:
    ReportView(VyPart *part, VyDocument *document, QWidget *parent);

    bool loadXML(const QDomDocument &definition); ///< False for anything but a `tarvoreportdefinition`.
    QSharedPointer<QDomDocument> definition() const { return m_definition; }
    void setDefinition(const QSharedPointer<QDomDocument> &definition);

    /// The definition may be one that is not yet shown.
    void allowScripts(const QDomDocument &definition);
    bool areScriptsAllowed() const;

    VyPrintJob *createPrintJob() override;
    using ViewBase::loadContext;
    bool loadContext(const VyXmlElement &settings) override;
    void saveContext(QDomElement &settings) const override;

protected:
    void updateModels() override;
    void showEvent(QShowEvent *event) override;

private:
    void edit();
    void noteChange() { m_isOutdated = true; }
    void catchUp(); ///< With what has changed in the project since the report was made.

    QSharedPointer<QDomDocument> m_definition;
    Report::ReportPages *m_pages;
    bool m_isOutdated = false;
};
}
