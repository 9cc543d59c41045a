// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QMap>
#include <QString>
#include <QVector>

class QXmlStreamReader;

namespace REVAZIV
{
class DrawingMLColorScheme;

/// A colour as DrawingML writes it: a value, a name in the theme or the placeholder, and what is done to it.
class ThemeColor
{
public:
    /// Reads the colour element that the reader stands on, to its end. Documents may rename the theme's colours.
    static ThemeColor read(QXmlStreamReader &reader, const QMap<QString, QString> &colorMap = {});
    static bool isColorElement(const QStringRef &localName);

    /// The same colour in a part that calls the theme's colours otherwise.
    ThemeColor renamed(const QMap<QString, QString> &colorMap) const;
    bool isPlaceholder() const { return m_scheme == "phClr"; }
    QColor resolve(const DrawingMLColorScheme &scheme, const QColor &placeholder = QColor()) const;

private:
    struct Change {
        QString name;
        qreal value; // share of one
    };
    QColor m_color;
    QString m_name, m_scheme; // as the part has it, and as the theme does
    QVector<Change> m_changes;
};

/// Mixes the light of two colours, as it falls on the eye: half of white and black is #bcbcbc.
QColor mixedLight(const QColor &color, qreal share, const QColor &other);
}
