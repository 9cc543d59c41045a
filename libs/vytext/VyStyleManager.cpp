// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyStyleManager.h"

#include "VyParagraphStyle.h"

// Keeps character and paragraph styles in one list and finds them by name. As a paragraph style is
// also a character style, the lookups tell the two apart by a cast. The default paragraph style is
// created here and not put in the list, so it exists before anything is added.
VyStyleManager::VyStyleManager(QObject *parent)
    : QObject(parent)
    , m_defaultParagraphStyle(new VyParagraphStyle(this))
{
    QTextCharFormat format;
    format.setFontPointSize(12); // what documents mean that say nothing
    m_defaultParagraphStyle->setBuiltInDefaults(format);
}

VyStyleManager::~VyStyleManager() = default;

void VyStyleManager::setUndoStack(VyUndoStack *undoStack)
{
    m_undoStack = undoStack;
}

VyParagraphStyle *VyStyleManager::defaultParagraphStyle() const
{
    return m_defaultParagraphStyle;
}

void VyStyleManager::add(VyCharacterStyle *style)
{
    style->setParent(this);
    m_styles.append(style);
}

VyCharacterStyle *VyStyleManager::characterStyle(const QString &name) const
{
    for (VyCharacterStyle *style : m_styles) {
        // Without the cast, a paragraph style of the same name could be returned here.
        if (style->name() == name && !qobject_cast<VyParagraphStyle *>(style))
            return style;
    }
    return nullptr;
}

VyParagraphStyle *VyStyleManager::paragraphStyle(const QString &name) const
{
    for (VyCharacterStyle *style : m_styles) {
        auto *paragraphStyle = qobject_cast<VyParagraphStyle *>(style);
        if (paragraphStyle && paragraphStyle->name() == name)
            return paragraphStyle;
    }
    return nullptr;
}
