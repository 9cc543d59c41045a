// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QtGlobal>

class OROCheck;
class OROPrimitive;
class OROTextBox;
class QPainter;

/// Paints what lies on pages, alike on paper, on screen and in the designer.
class VYREPORT_EXPORT PrimitivePainter
{
public:
    /// On screen, a text stands this much off the edges of its box.
    explicit PrimitivePainter(QPainter *painter, qreal textInset = 0);

    void paint(const OROPrimitive &primitive);

private:
    void paintTextBox(const OROTextBox &box);
    void paintCheck(const OROCheck &check);

    QPainter *m_painter;
    qreal m_textInset;
};
