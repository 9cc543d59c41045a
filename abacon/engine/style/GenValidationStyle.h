// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QMap>
#include <QString>

class VyXmlWriter;

namespace Orvanta::Abacon
{
class Sheet;
class Validity;
class ValueConverter;

/// A validity rule as the texts that a document holds of it.
class ABACONODF_EXPORT GenValidationStyle
{
public:
    /// The sheet stands in the base cell of rules that refer to cells.
    GenValidationStyle(const Validity *validity, const ValueConverter *converter, const Sheet *sheet);

    bool operator<(const GenValidationStyle &other) const;

private:
    friend class GenValidationStyles;

    void writeError(VyXmlWriter &writer) const;

    QString allowEmptyCell;
    QString condition;
    QString displayList;
    QString baseCellAddress;
    QString titleInfo;
    QString displayValidationInformation;
    QString messageInfo;
    QString messageType;
    QString displayMessage;
    QString message;
    QString title;
    QString errorMacro;
};

/// The distinct validity rules of a document that is being written, each under a name.
class ABACONODF_EXPORT GenValidationStyles
{
public:
    QString insert(const GenValidationStyle &style); ///< its name
    void writeStyle(VyXmlWriter &writer) const;

private:
    QMap<GenValidationStyle, QString> m_styles;
};
}
