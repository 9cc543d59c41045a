// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxSection.h"

#include <optional>
#include <QVariantMap>
#include <RevaZivImport.h>

/// Turns word-processing documents and templates of Office Open XML into ODF text.
class DocxReader : public REVAZIV::RevaZivImport
{
    Q_OBJECT
public:
    explicit DocxReader(QObject *parent = nullptr, const QVariantList &arguments = QVariantList());

    QVariant documentSettingValue(const QString &name) const { return m_settings.value(name); }
    QVariantMap documentSettingMap() const { return m_settings; }
    /// Whether the document has the setting and does not switch it off.
    bool isSettingOn(const QString &name) const;
    /// Which colours of the theme text and background take.
    const QMap<QString, QString> &colorMap() const { return m_colorMap; }
    /// Of the first section, in points: its "page", what its "margin" leaves, its "top-margin-area" or "bottom-margin-area".
    QRectF pageArea(const QString &name);
    DocxSectionAhead sectionAhead(int index); ///< From 0.
    bool hasLineNumbers(); ///< In one of its sections.
    bool hasBookmark(const QString &name); ///< In the text or its notes, also further on.
    /// The wanted name if no other frame has it: readers take those of one name, place and size for repetitions.
    QString nameOfFrame(const QString &wanted);

protected:
    bool acceptsSourceMimeType(const QByteArray &type) const override;
    bool acceptsDestinationMimeType(const QByteArray &type) const override;
    void writeConfigurationSettings(VyXmlWriter *settings) const override;
    Status parseParts(VyOdfWriters *writers, REVAZIV::RevaZivRelationships *relationships, QString &error) override;

private:
    mutable bool m_isTemplate = false;
    QVariantMap m_settings;
    QMap<QString, QString> m_colorMap;
    QHash<QString, int> m_frameNames; ///< With the last number that was added to each.
    QString m_mainPart;
    std::optional<QSet<QByteArray>> m_bookmarks;
    std::optional<QVector<DocxSectionAhead>> m_sectionsAhead;
    bool m_hasLineNumbers = false;
    QRectF m_page, m_text; ///< Of the first section.
};
