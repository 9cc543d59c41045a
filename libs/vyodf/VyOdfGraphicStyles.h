// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>

class QBrush;
class QColor;
class QPen;
class QTransform;
class VyGenStyle;
class VyGenStyles;
class VyOdfStylesReader;
class VyStyleStack;
class VyXmlElement;

/// Brushes, pens and transformations as documents have them.
class VYODF_EXPORT VyOdfGraphicStyles
{
public:
    static void saveOdfFillStyle(VyGenStyle &style, VyGenStyles &mainStyles, const QBrush &brush);
    /// For frames: without any fill readers let them hide what lies beneath.
    static void saveClearFill(VyGenStyle &style);
    static void saveOdfStrokeStyle(VyGenStyle &style, VyGenStyles &mainStyles, const QPen &pen);

    /// `fill` and `stroke` are the values of `draw:fill` and `draw:stroke`.
    static QBrush loadOdfFillStyle(const VyStyleStack &stack, const QString &fill, const VyOdfStylesReader &reader);
    static QPen loadOdfStrokeStyle(const VyStyleStack &stack, const QString &stroke, const VyOdfStylesReader &reader);

    /// Breaks the line as a `draw:stroke-dash` says.
    static void loadDash(const VyXmlElement &dash, QPen &pen);

    /// Of letters that have no colour of their own: white on a dark ground, else black.
    static QColor readableColor(const QColor &ground);
    /// The colour, but for a dark one that was chosen for white paper and has come to lie on a dark one.
    static QColor visibleColor(const QColor &chosen, const QColor &paper);

    static QString saveTransformation(const QTransform &matrix, bool appendUnit = true);
    static QTransform loadTransformation(const QString &text);
};
