// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QRectF>
#include <QStringList>
#include <QVector>

class QDomElement;

/// The equations and modifiers that the points of a custom shape are computed from.
class EnhancedFormula
{
public:
    /// `growth`: how much further the right and lower edges are away than in the view box.
    EnhancedFormula(const QDomElement &enhancedGeometry, const QSizeF &size, const QSizeF &growth = QSizeF(0, 0));

    /// In the units of the shape's view box; 0 for what has no value.
    qreal value(const QString &formula);
    QRectF viewBox() const { return m_viewBox; }

private:
    qreal sum();
    qreal product();
    qreal factor();
    qreal call(const QString &function);
    qreal named(const QString &name);
    qreal equation(const QString &name);
    bool take(const char *token);

    QRectF m_viewBox;
    QHash<QString, qreal> m_constants;
    QVector<qreal> m_modifiers;
    QHash<QString, QString> m_equations;
    QHash<QString, qreal> m_results;

    // The formula being read:
    QStringList m_tokens;
    int m_next = 0;
    int m_depth = 0;
};
