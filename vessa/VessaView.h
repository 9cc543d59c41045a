// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vessaprivate_export.h"

#include <VyPAView.h>

class VessaDocument;

class VESSAPRIVATE_EXPORT VessaView : public VyPAView
{
    Q_OBJECT
public:
    VessaView(VyPart *part, VessaDocument *document, QWidget *parent);

public Q_SLOTS:
    void updateGui();
};
