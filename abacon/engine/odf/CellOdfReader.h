// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RegionBuilder.h"
#include "Value.h"

#include <QHash>
#include <QList>
#include <QMap>
#include <QSharedPointer>
#include <QString>

#include <vector>

class QRect;
class QTextDocument;
class VyXmlElement;

namespace Orvanta::Abacon
{
class Cell;
struct PlainCell;
class CellStorage;
class OdfLoadingContext;
class Sheet;
class Style;
struct ShapeLoadingData;

/// Reads the cell elements of one sheet.
class CellOdfReader
{
public:
    CellOdfReader(Sheet *sheet, OdfLoadingContext &context, const QHash<QString, Style> &autoStyles);
    ~CellOdfReader();

    /// Puts what the element says into these cells; those below the first row are filled by repeatRow().
    /// Tells whether the text has several lines, which needs wrapping.
    bool load(const VyXmlElement &element, const QRect &cells, const QString &styleName, QList<ShapeLoadingData> &shapeData);
    void load(const PlainCell &plain, const QRect &cells);
    /// Fills the rows that are the same as the one just read.
    void repeatRow();
    /// Once all cells are read.
    void storeValidities();

private:
    struct Text;
    struct Content;
    struct Repeated;
    struct RecentText;

    RecentText &recentText(const QString &text, uint hash);
    void storePlain(const Value &value, const QString &userInput, const QRect &cells);
    Content readContent(const VyXmlElement &element, const Cell &cell, const QString &styleName) const;
    Text readText(const VyXmlElement &element) const;
    QString readFormula(Content &content, const VyXmlElement &element, const Cell &cell) const;
    Value readTypedValue(const char *type, const VyXmlElement &element) const;
    Value::Format moneyFormat(const QByteArray &currency) const;
    void readError(Content &content, const QString &text) const;
    void readConstant(Content &content, const QString &text) const;
    QSharedPointer<QTextDocument> readRichText(const VyXmlElement &element, const QString &styleName) const;

    void store(const Content &content, const QRect &cells);
    void storeRow(const Content &content, const QRect &cells, int row);
    void store(const Content &content, const Cell &cell);
    void loadSpans(const VyXmlElement &element, const QRect &cells);
    void collectValidity(const VyXmlElement &element, const QRect &cells);
    void loadComment(const VyXmlElement &element, const QRect &cells);
    void loadShapes(const VyXmlElement &element, Cell cell, QList<ShapeLoadingData> &shapeData);

    Sheet *const m_sheet;
    CellStorage *const m_storage;
    OdfLoadingContext &m_context;
    const QHash<QString, Style> &m_autoStyles;
    std::vector<Repeated> m_repeated; // of the row just read
    std::vector<RecentText> m_recentTexts; // each in the place that its hash tells
    mutable QHash<QByteArray, Value::Format> m_moneyFormats; // by what files call the currencies
    QMap<QString, RegionBuilder> m_validities; // by the names of their rules
};
}
