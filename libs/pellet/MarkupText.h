// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <QDomElement>

/// The words in drawings, one paragraph a line.
namespace MarkupText
{
/// Text boxes hold text, and most shapes; pictures, groups and charts don't.
bool isPossible(const QDomElement &drawing);
QVector<QDomElement> paragraphs(const QDomElement &drawing);

/// Of a piece of text, or of an element and all in it.
QString textOf(const QDomNode &node);
/// Hands out the text of a paragraph in pieces, each with the element that it stands in.
void forEachPiece(const QDomElement &paragraph, const std::function<void(const QString &text, const QDomElement &owner)> &take);

QString text(const QDomElement &drawing);
/// Letters that stay the same keep their looks, links and fields.
void setText(const QDomElement &drawing, const QString &text);
/// Fields hold the number of the page on which somebody saved them.
void setPageNumber(const QDomElement &drawing, int number);
}
