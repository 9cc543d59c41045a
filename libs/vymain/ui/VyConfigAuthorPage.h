// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <memory>
#include <QWidget>

/// A page for preferences: who the author of new documents is.
class VYMAINUI_EXPORT VyConfigAuthorPage : public QWidget
{
    Q_OBJECT
public:
    explicit VyConfigAuthorPage(QWidget *parent = nullptr);
    ~VyConfigAuthorPage() override;

public Q_SLOTS:
    void apply();

private:
    struct Private;
    std::unique_ptr<Private> d;
};
