// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ReportPageOptions.h"
#include "vyreport_export.h"

#include <QList>
#include <QObject>

// Holds the pages and sections of a rendered report in two separate lists, whose order gives each
// its index. The destructors of `OROPage` and `OROSection` take themselves out of these lists,
// which is why both are friends.
class OROPage;
class OROSection;

/// A rendered report: its pages for paper and screen, and its sections for tables.
class VYREPORT_EXPORT ORODocument : public QObject
{
    Q_OBJECT
public:
    explicit ORODocument(const QString &title = QString());
    ~ORODocument() override;

    QString title() const { return m_title; }
    void setTitle(const QString &title) { m_title = title; }
    // Gives a copy, so a change made to it reaches the document only through `setPageOptions`.
    ReportPageOptions pageOptions() const { return m_pageOptions; }
    void setPageOptions(const ReportPageOptions &options) { m_pageOptions = options; }

    int pages() const { return m_pages.size(); }
    OROPage *page(int index) const { return m_pages.at(index); }
    void addPage(OROPage *page);

    int sections() const { return m_sections.size(); }
    OROSection *section(int index) const { return m_sections.at(index); }
    void addSection(OROSection *section);

    // `OROPage::addPrimitive` passes the index of the page, or -1 if it was not added yet.
    void notifyChange(int pageNo);

Q_SIGNALS:
    void updated(int pageNo);

private:
    friend class OROPage;
    friend class OROSection;

    QString m_title;
    QList<OROPage *> m_pages;
    QList<OROSection *> m_sections;
    ReportPageOptions m_pageOptions;
};
