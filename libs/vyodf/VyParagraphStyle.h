// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyCharacterStyle.h"

#include <QTextBlockFormat>

/// How paragraphs look, and the characters in them.
class VYODF_EXPORT VyParagraphStyle : public VyCharacterStyle
{
    Q_OBJECT
public:
    explicit VyParagraphStyle(QObject *parent = nullptr);

    void copyBlockProperties(const QTextBlockFormat &format);
    void applyBlockStyle(QTextBlockFormat &format) const;

    void loadOdf(const VyXmlElement &style, VyOdfStylesReader &reader) override;
    void saveOdfParagraph(VyGenStyle &style) const;

private:
    QTextBlockFormat m_blockFormat;
};
