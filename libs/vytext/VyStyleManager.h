// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vytext_export.h"

#include <QObject>

// Declares the store that a document's text styles are added to and looked up in by name. The
// pointers it hands out stay its own, so they are good only as long as it lives.
class VyCharacterStyle;
class VyParagraphStyle;
class VyUndoStack;

/// The named text styles of one document. It owns them.
class VYTEXT_EXPORT VyStyleManager : public QObject
{
    Q_OBJECT
public:
    explicit VyStyleManager(QObject *parent = nullptr);
    ~VyStyleManager() override;

    void setUndoStack(VyUndoStack *undoStack);

    VyParagraphStyle *defaultParagraphStyle() const; ///< Never null.
    void add(VyCharacterStyle *style);
    VyCharacterStyle *characterStyle(const QString &name) const;
    VyParagraphStyle *paragraphStyle(const QString &name) const;

private:
    VyUndoStack *m_undoStack = nullptr;
    VyParagraphStyle *m_defaultParagraphStyle;
    // Names may repeat: the lookups return the first match.
    QList<VyCharacterStyle *> m_styles;
};
