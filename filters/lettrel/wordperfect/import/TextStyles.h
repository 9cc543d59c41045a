// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Markup.h"

#include <QHash>
#include <QSet>

/// The automatic styles of paragraphs and spans; what looks alike shares one.
class TextStyles
{
public:
    /// The name of the style that has these properties.
    QString paragraph(const Properties &properties, const QVector<Properties> &tabStops = {});
    QString span(const Properties &properties);

    QByteArray takeStyles() { return m_styles.take(); }
    QByteArray takeFonts() { return m_fonts.take(); }

private:
    void writeParagraph(const QString &name, const Properties &properties, const QVector<Properties> &tabStops);
    void writeSpan(const QString &name, Properties properties);
    void writeFont(const QString &name);

    QHash<QString, QString> m_paragraphNames; // by everything that makes up the look
    QHash<QString, QString> m_spanNames;
    QSet<QString> m_fontNames;
    Markup m_styles;
    Markup m_fonts;
};
