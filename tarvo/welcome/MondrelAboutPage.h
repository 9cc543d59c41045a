// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <QString>

class KHTMLPart;
class QUrl;

namespace Mondrel
{
class Project;
}

/// Writes the pages that welcome new users. The tutorial says on which day its own project begins.
class TARVOPRIVATE_EXPORT MondrelAboutPage
{
public:
    void setProject(const Mondrel::Project *project) { m_project = project; }

    void showPage(KHTMLPart &part, const QUrl &url) const; ///< "about:tarvo/intro"; the main page for any it doesn't know.

    QString mainPage() const;
    QString introPage() const;
    QString tipsPage() const;
    QString tutorialStartPage() const;
    QString tutorialAllocationPage() const;

private:
    QString tutorialPage(const QString &header, const QString &text, const QString &nextPage, const QString &nextText) const;

    const Mondrel::Project *m_project = nullptr;
};
