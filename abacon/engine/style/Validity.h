// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Condition.h"

#include <QHash>
#include <QStringList>

namespace Orvanta::Abacon
{
class OdfLoadingContext;

/// What may be entered into a range of cells, and what happens to other input. Copies share their data.
class ABACONODF_EXPORT Validity
{
public:
    /// The numbers are stored in files.
    enum Restriction : int {
        None = 0,
        Number = 1,
        Text = 2,
        Time = 3,
        Date = 4,
        Integer = 5,
        TextLength = 6,
        List = 7,
    };
    enum Action : int {
        Stop = 0,
        Warning = 1,
        Information = 2,
    };

    Validity();
    Validity(const Validity &other);
    ~Validity();
    Validity &operator=(const Validity &other);

    bool isEmpty() const; ///< neither limits nor explains anything
    bool operator==(const Validity &other) const;
    bool operator!=(const Validity &other) const { return !operator==(other); }
    bool operator<(const Validity &other) const;

    Restriction restriction() const;
    void setRestriction(Restriction restriction);
    Conditional::Type condition() const;
    void setCondition(Conditional::Type condition);
    const Value &minimumValue() const;
    void setMinimumValue(const Value &value);
    const Value &maximumValue() const;
    void setMaximumValue(const Value &value);
    const QStringList &validityList() const;
    void setValidityList(const QStringList &list);
    /// How a cell offers the entries, in ODF's words: "none", "unsorted", "sort-ascending"; empty when nothing is said.
    const QString &displayList() const;
    void setDisplayList(const QString &display);
    bool allowEmptyCell() const;
    void setAllowEmptyCell(bool on);

    /**
     * What stands in place of constant bounds or list entries: references and
     * expressions as a formula without "=", written for the base cell (whose sheet
     * does not count), two bounds with ";" between them. A list takes its entries
     * from the cells.
     */
    const QString &formula() const;
    const QString &baseCellAddress() const;
    void setFormula(const QString &formula, const QString &baseCellAddress);

    Action action() const;
    void setAction(Action action);
    bool displayMessage() const;
    void setDisplayMessage(bool on);
    const QString &title() const;
    void setTitle(const QString &title);
    const QString &message() const;
    void setMessage(const QString &message);
    bool displayValidationInformation() const;
    void setDisplayValidationInformation(bool on);
    const QString &titleInfo() const;
    void setTitleInfo(const QString &title);
    const QString &messageInfo() const;
    void setMessageInfo(const QString &message);
    /// The macro that other programs call in place of the message, as a file has it. Here nothing calls it.
    const QString &errorMacro() const;
    void setErrorMacro(const QString &markup);

    /// The entries of a list rule as they are for this cell.
    QStringList entries(const Cell &cell) const;
    bool accepts(const Cell &cell) const;
    /// Whether that depends on what formulas result in.
    bool readsResults(const Cell &cell) const;
    /// Tells or asks the user about content that breaks the cell's rule. True if it may stay all the same.
    bool mayStay(const Cell &cell) const;
    /// Both: whether the cell's content may stay.
    bool testValidity(const Cell *cell) const { return accepts(*cell) || mayStay(*cell); }

    /// The document's rules by name.
    static QHash<QString, VyXmlElement> preloadValidities(const VyXmlElement &body);
    void loadOdfValidation(const Cell *cell, const QString &validationName, const OdfLoadingContext &tableContext);

    bool loadXML(const Cell *cell, const VyXmlElement &validity);
    QDomElement saveXML(QDomDocument &doc) const;

private:
    class Private;
    QSharedDataPointer<Private> d;
};
}

Q_DECLARE_METATYPE(Orvanta::Abacon::Validity)
