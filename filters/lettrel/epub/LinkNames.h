// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>
#include <QVector>

class VyXmlElement;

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

/// What links call a place in the text, other than a heading; empty for one that they can't lead to.
QString linkedName(const VyXmlElement &place);
/// Where a link or reference leads: an address, or "#" and the name of a place.
QString linkOf(const VyXmlElement &element);
