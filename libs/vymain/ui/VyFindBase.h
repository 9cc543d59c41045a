// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyFindMatch.h"

#include <memory>
#include <QObject>

class VyFindOptionSet;

/// Searches a document, walks through what was found and replaces it.
class VYMAINUI_EXPORT VyFindBase : public QObject
{
    Q_OBJECT
public:
    explicit VyFindBase(QObject *parent = nullptr);
    ~VyFindBase() override;

    QList<VyFindMatch> matches() const;
    VyFindOptionSet *options() const;
    void setOptions(VyFindOptionSet *options); ///< Takes them over.

public Q_SLOTS:
    void find(const QString &pattern);
    void findNext(); ///< After the last comes the first.
    void findPrevious();
    void finished();
    void replaceCurrent(const QVariant &value);
    void replaceAll(const QVariant &value);

Q_SIGNALS:
    void matchFound(const VyFindMatch &match);

protected:
    virtual void findImplementation(const QString &pattern, QList<VyFindMatch> &matches) = 0;
    virtual void replaceImplementation(const VyFindMatch &match, const QVariant &value) = 0;
    virtual void clearMatches(); ///< Called while `matches` still has them.

private:
    struct Private;
    std::unique_ptr<Private> d;
};
