// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFindBase.h"

#include "VyFindOptionSet.h"

// Holds what a search found and which match is shown, while subclasses search and replace in their
// kind of document. find() drops the old result through finished(), has findImplementation() fill
// the list and announces the first match. Stepping and replaceCurrent() then move on from
// `current`, which must stay a valid index while the list has entries.
struct VyFindBase::Private {
    QList<VyFindMatch> matches;
    int current = 0;
    std::unique_ptr<VyFindOptionSet> options;
};

VyFindBase::VyFindBase(QObject *parent)
    : QObject(parent)
    , d(new Private)
{
}

VyFindBase::~VyFindBase() = default;

QList<VyFindMatch> VyFindBase::matches() const
{
    return d->matches;
}

VyFindOptionSet *VyFindBase::options() const
{
    return d->options.get();
}

void VyFindBase::setOptions(VyFindOptionSet *options)
{
    // Deletes the former set, so pointers got from options() end here.
    d->options.reset(options);
}

void VyFindBase::find(const QString &pattern)
{
    finished();
    findImplementation(pattern, d->matches);
    if (!d->matches.isEmpty())
        Q_EMIT matchFound(d->matches.first());
}

void VyFindBase::findNext()
{
    if (d->matches.isEmpty())
        return;
    d->current = (d->current + 1) % d->matches.size();
    Q_EMIT matchFound(d->matches.at(d->current));
}

void VyFindBase::findPrevious()
{
    if (d->matches.isEmpty())
        return;
    // Adding the size avoids a negative index: from 0 of 3 matches, (0 + 3 - 1) % 3 = 2, the last.
    d->current = (d->current + d->matches.size() - 1) % d->matches.size();
    Q_EMIT matchFound(d->matches.at(d->current));
}

void VyFindBase::finished()
{
    clearMatches();
    d->matches.clear();
    d->current = 0;
}

void VyFindBase::replaceCurrent(const QVariant &value)
{
    if (d->matches.isEmpty())
        return;
    const VyFindMatch match = d->matches.takeAt(d->current);
    replaceImplementation(match, value);
    if (d->matches.isEmpty())
        return;
    // If the last of three was replaced, 2 % 2 = 0 leads back to the first.
    d->current %= d->matches.size(); // the next one took its place
    Q_EMIT matchFound(d->matches.at(d->current));
}

void VyFindBase::replaceAll(const QVariant &value)
{
    // A copy, as finished() empties the list before the replacing starts.
    const QList<VyFindMatch> matches = d->matches;
    finished();
    // From the end: what is replaced moves only the places behind it.
    for (auto match = matches.crbegin(); match != matches.crend(); ++match)
        replaceImplementation(*match, value);
}

void VyFindBase::clearMatches()
{
}
