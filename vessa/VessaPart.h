// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vessaprivate_export.h"

#include <VyPart.h>

class VessaDocument;

class VESSAPRIVATE_EXPORT VessaPart : public VyPart
{
    Q_OBJECT
public:
    explicit VessaPart(QObject *parent = nullptr);

    void setDocument(VessaDocument *document);
    QGraphicsItem *createCanvasItem() override;
    /// Without texts and pictures there is no work: then it only says so, and the program ends.
    void showStartUpWidget(VyMainWindow *window, bool alwaysShow = false) override;

protected:
    VyView *createViewInstance(QWidget *parent) override;

private:
    void showErrorAndDie();

    QString m_errorMessage;
    VessaDocument *m_document = nullptr;
};
