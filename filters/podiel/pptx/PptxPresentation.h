// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PptxSlideProperties.h"

#include <QSize>

/**
 * One level of the presentation's default text style.
 *
 * Colours and typefaces are still names: each master has a theme of its own.
 */
struct PptxDefaultLevel {
    VyGenStyle paragraphStyle, textStyle;
    REVAZIV::Utils::ParagraphBulletProperties listStyle;
    QString bulletColor, textColor, latinFont;
};

/// What all slides need to know of the presentation.
struct PptxPresentation {
    QMap<int, PptxDefaultLevel> defaultLevels; ///< From 1.
    QMap<int, QString> commentAuthors; ///< By their id.
    QStringList slides; ///< Their parts, in the order in which they are shown.
    QString tableStylesFilePath;
    QSize slideSize; ///< In EMU.
};

/// The master page that a slide master becomes.
QString pptxMasterPageName(const QString &masterPath);
