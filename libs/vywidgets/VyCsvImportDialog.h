// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vywidgets_export.h"

#include <KPageDialog>

#include <QVector>

#include <functional>
#include <memory>

/// Shows text as a table and lets the user say how it is to be divided into fields.
class VYWIDGETS_EXPORT VyCsvImportDialog : public KPageDialog
{
    Q_OBJECT
public:
    /// What the fields of a column hold; `None` leaves the column out.
    enum DataType {
        Generic = 1,
        Text = 2,
        Date = 4,
        Currency = 8,
        None = 16,
    };

    explicit VyCsvImportDialog(QWidget *parent = nullptr);
    ~VyCsvImportDialog() override;

    void setData(const QByteArray &data);
    /// Whether the user can choose how the text is encoded and which of its lines count.
    void setDataWidgetEnabled(bool enable);
    void enableButtonOk(bool enable);

    int rows() const;
    int cols() const;
    /// Empty outside the table.
    QString text(int row, int column) const;
    /// The texts of a row, which may end before others do. Any thread may ask.
    using Fields = std::function<QVector<QString>(int row)>;
    /// The dialog is empty then: a long text shall go as soon as it has been read.
    Fields takeFields();

    DataType dataType(int column) const;
    void setDataType(int column, DataType type);

    QString delimiter() const;
    void setDelimiter(const QString &delimiter);
    /// The character around texts that hold delimiters; none if it is empty.
    void setTextQuote(const QString &quote);
    QString decimalSymbol() const;
    void setDecimalSymbol(const QString &symbol);
    /// Never the same as the decimal symbol: whichever of the two is set last moves the other.
    QString thousandsSeparator() const;
    void setThousandsSeparator(const QString &separator);

private:
    struct Private;
    const std::unique_ptr<Private> d;
};
