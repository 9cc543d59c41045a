// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyPart.h>

namespace Orvanta::Abacon
{
class Doc;

/// Puts a workbook into windows.
class ABACONCOMMON_EXPORT Part : public VyPart
{
    Q_OBJECT
public:
    explicit Part(QObject *parent = nullptr);
    ~Part() override;

    void setDocument(Doc *document);
    /// What is typed in the other views is taken over.
    void addView(VyView *view) override;
    QGraphicsItem *createCanvasItem() override;

protected:
    void openTemplate(const QUrl &url) override;
    VyView *createViewInstance(QWidget *parent) override;
    QString adviceFor(const QMimeType &type) const override;

private:
    Doc *m_document = nullptr;
};
}
