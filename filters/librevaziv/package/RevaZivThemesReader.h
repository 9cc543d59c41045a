// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DrawingMLTheme.h"
#include "RevaZivReader.h"

namespace REVAZIV
{
class RevaZivThemesReaderContext : public RevaZivReaderContext
{
public:
    RevaZivThemesReaderContext(DrawingMLTheme &theme, RevaZivRelationships *relationships, RevaZivImport *import, const QString &path,
                               const QString &file);

    DrawingMLTheme &theme;
    RevaZivImport *import;
    const QString path, file;
};

/// Colours, typefaces, fills and lines of a theme, or what a part has in their place.
class RevaZivThemesReader : public RevaZivReader
{
public:
    explicit RevaZivThemesReader(VyOdfWriters *writers);
    VyFilter::ConversionStatus read(RevaZivReaderContext *context = nullptr) override;

private:
    void readThemeElements();
    void readColorScheme();
    void readFormatScheme();
    void readFontScheme();
    void readFills(int firstNumber);
    void readLines();
    void readEffects();
    QSharedPointer<DrawingMLFillBase> readPicture();
    QVector<ThemeColor> readColors(); ///< All children that are some.

    RevaZivThemesReaderContext *m_context = nullptr;
};
}
