// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DrawingTableStyle.h"
#include "RevaZivReader.h"

namespace REVAZIV
{
struct DrawingMLTheme;

class RevaZivDrawingTableStyleReaderContext : public RevaZivReaderContext
{
public:
    /// The styles are made by the reader and belong to the owner of the map.
    RevaZivDrawingTableStyleReaderContext(RevaZivImport *import, const QString &path, const QString &file, DrawingMLTheme *theme,
                                          QMap<QString, DrawingTableStyle *> *toFill, const QMap<QString, QString> &colorMap);

    RevaZivImport *import;
    const QString path, file;
    DrawingMLTheme *theme;
    QMap<QString, DrawingTableStyle *> *styles;
};

/// The table styles of a presentation, by their id.
class RevaZivDrawingTableStyleReader : public RevaZivReader
{
public:
    explicit RevaZivDrawingTableStyleReader(VyOdfWriters *writers);
    VyFilter::ConversionStatus read(RevaZivReaderContext *context = nullptr) override;

private:
    void readStyle();
    void readPart(TableStyleProperties &properties);
    void readText(TableStyleProperties &properties);
    void readCell(TableStyleProperties &properties);
    void readBorders(TableStyleProperties &properties);
    VyBorder::BorderData readBorder();
    QColor readColor(); ///< The last one in the element, so that what a reference brings along is weaker.
    QColor readColorElement(); ///< To its end; invalid if it is none.

    RevaZivDrawingTableStyleReaderContext *m_context = nullptr;
};
}
