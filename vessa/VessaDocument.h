// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vessaprivate_export.h"

#include <VyPADocument.h>

// A page document of the OpenDocument graphics kind; opening, saving, pages and undo are inherited
// from VyPADocument.
class VESSAPRIVATE_EXPORT VessaDocument : public VyPADocument
{
    Q_OBJECT
public:
    explicit VessaDocument(VyPart *part);

    QString bodyElementName(bool withNamespace) const override;
    int documentKind() const override;

Q_SIGNALS:
    void updateGui();
};
