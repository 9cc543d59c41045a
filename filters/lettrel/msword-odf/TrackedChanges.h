// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <MarkupBuffer.h>
#include <Parser.h>

/// What people have put into a text and taken out of it, for those who may still refuse it.
class TrackedChanges
{
public:
    explicit TrackedChanges(const WordBin::Parser &parser)
        : m_parser(parser) { }

    /// Markup for the place where these paragraphs stood. Of the last one the mark is still there.
    QString addDeletion(const QString &paragraphs, const WordBin::Word97::Revision &revision);
    /// Markup for the place where two paragraphs became one. `style` is for the paragraphs that begin there when the mark comes back.
    QString addDeletedMark(const QString &style, const WordBin::Word97::Revision &revision);
    /// Markup before and behind the text.
    QPair<QString, QString> addInsertion(const WordBin::Word97::Revision &revision);

    bool isEmpty() const { return m_count == 0; }
    /// The list that stands before the text of the document.
    QByteArray markup() const;

private:
    QString add(const char *kind, const WordBin::Word97::Revision &revision, const QString &deleted = {});

    const WordBin::Parser &m_parser;
    MarkupBuffer m_regions;
    int m_count = 0;
};
