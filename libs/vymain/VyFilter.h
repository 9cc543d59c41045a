// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"
#include "VyAsk.h"

#include <QObject>

class VyFilterChain;

/// Turns documents of one type into another. Filters are plug-ins of the service type "Vy/Filter".
class VYMAIN_EXPORT VyFilter : public QObject
{
    Q_OBJECT
public:
    /// Callers pass unknown numbers through; they end as the exit status of the converter.
    enum ConversionStatus : int {
        StatusOk = 0,
        StatusFailed = 1,
        StatusWriteFailed = 3,
        StatusFileNotFound = 4,
        StatusWrongElement = 9,
        StatusNotHandled = 10,
        StatusMalformed = 11,
        StatusPasswordProtected = 17,
        StatusUnreadable = 18
    };

    explicit VyFilter(QObject *parent = nullptr);
    ~VyFilter() override;

    virtual ConversionStatus convert(const QByteArray &from, const QByteArray &to) = 0;

    void setChain(VyFilterChain *chain);
    /// Why it failed, in the filter's own words; empty if the status says it all.
    QString errorMessage() const;

Q_SIGNALS:
    /// Percent; -1 ends a stage, and the next one begins at 0.
    void sigProgress(int percent);
    /// A sentence about what the result lacks, although the conversion goes on.
    void sigLoss(const QString &message);

protected:
    void setErrorMessage(const QString &message);
    /// Tries the passwords that everybody knows, then asks whoever is there until one opens the input.
    bool unlock(const VyAsk::Opens &opens);

    VyFilterChain *m_chain = nullptr;

private:
    QString m_errorMessage;
};
