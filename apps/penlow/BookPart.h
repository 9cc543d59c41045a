// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyPart.h>

/// The authoring program: it opens a manuscript and makes books of it.
class BookPart : public VyPart
{
    Q_OBJECT
public:
    explicit BookPart(QWidget *parentWidget = nullptr, QObject *parent = nullptr, const QVariantList &arguments = {});

protected:
    VyView *createViewInstance(QWidget *parent) override;
    bool saveFile() override;
};
