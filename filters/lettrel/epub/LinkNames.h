// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>
#include <QVector>

/**
 * How links call the headings of their document: "1.2.Summary|outline".
 *
 * The numbers count all headings, whether they show one or not. They need not be right any more, since nobody
 * changes them when a chapter is moved.
 */
class HeadingNames
{
public:
    /// Of the next heading: with its number, and without. `title` is in one line.
    QStringList next(int outlineLevel, const QString &title);

private:
    QVector<int> m_numbers; // of the last heading, level by level
};

/// What a link to a place in the document may mean, the likeliest name first.
QStringList linkedNames(const QString &href);
