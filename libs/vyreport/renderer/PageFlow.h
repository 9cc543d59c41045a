// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>
#include <QPointF>

class ORODocument;
class OROPage;
class OROPrimitive;
class OROSection;
class OROTextBox;
class VyReportASyncItemManager;
class VyReportData;
class VyReportItemBase;
class VyReportReportData;
class ZpScriptHandler;
class ZpSectionData;

/**
 * Puts sections below each other on the pages of a document, and begins a new page where one is full.
 *
 * Everything is measured in pixels of the screen.
 */
class PageFlow
{
public:
    PageFlow(VyReportReportData &report, VyReportData &data, ZpScriptHandler &script, ORODocument &document,
             VyReportASyncItemManager &asyncItems);

    /**
     * Ends the present page, if there is one, and begins another with its header.
     *
     * Where the current record is the first of the new page, the old page's footer shows the one before it.
     */
    void beginPage(bool forCurrentRecord = false);
    /// With its footer.
    void finishPage(bool isLast);

    /// Begins a new page if the section and the footer don't fit on the present one.
    void makeRoomFor(const ZpSectionData &section, bool isLastPage, bool forCurrentRecord = false);
    void render(ZpSectionData &section);
    /// Where the section is higher than a page, its texts go on on the next ones.
    void renderRecord(ZpSectionData &section, bool isLastPage);

    // For labels, which stand beside each other.
    QPointF position() const { return {m_left, m_y}; }
    void setPosition(const QPointF &position);
    void setMargins(qreal left, qreal top, qreal right, qreal bottom);

    /// Evaluates what needed the number of pages.
    void fillInTotals();

private:
    struct WaitingBox {
        OROTextBox *box;
        int page;
    };

    ZpSectionData *header() const;
    ZpSectionData *footer(bool isLastPage) const;
    qreal endOfPage(bool isLastPage) const; ///< Where the footer begins.
    qreal heightOf(const ZpSectionData &section) const;
    qreal measure(const ZpSectionData &section) const;
    int renderItem(VyReportItemBase &item, OROSection *section);
    void keepWaitingBoxes(int firstOnPage, const OROSection &section);
    void keepIfWaiting(OROPrimitive *primitive);

    VyReportReportData &m_report;
    VyReportData &m_data;
    ZpScriptHandler &m_script;
    ORODocument &m_document;
    VyReportASyncItemManager &m_asyncItems;

    OROPage *m_page = nullptr;
    int m_pageNumber = 0;
    qreal m_y = 0;
    qreal m_left;
    qreal m_top;
    qreal m_right;
    qreal m_bottom;
    QList<WaitingBox> m_waitingBoxes;
};
