// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QGraphicsRectItem>
#include <QObject>
#include <QPixmap>
#include <QPointer>
#include <QTimer>

#include <memory>

class ORODocument;
class VyReportRendererBase;

/// Shows a page of a rendered report in a graphics scene, and follows when it changes.
class VYREPORT_EXPORT VyReportPage : public QObject, public QGraphicsRectItem
{
    Q_OBJECT
public:
    /// With the first page. The document remains the caller's.
    VyReportPage(QWidget *parent, ORODocument *document);
    ~VyReportPage() override;

    /// Counted from 1.
    void renderPage(int page);

public Q_SLOTS:
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget = nullptr) override;
    /// Counted from 0, as the document does.
    void pageUpdated(int pageNo);

private:
    QPointer<ORODocument> m_document;
    const std::unique_ptr<VyReportRendererBase> m_renderer;
    int m_page = 0;
    QPixmap m_pixmap;
    QTimer m_renderTimer; // gathers changes that follow each other
};
