// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QLineEdit>

namespace Mondrel
{
/// A line of text that stands for a value.
class MONDRELMODELS_EXPORT TypedField : public QLineEdit
{
    Q_OBJECT
public:
    explicit TypedField(QWidget *parent = nullptr);

    virtual bool canRead(const QString &text) const = 0;
    virtual QString hint() const = 0; ///< What can be typed.
};
}
