// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportItemBase.h"

#include <QImage>

class OROImage;
class QDomNode;

/// Prints a picture: one of its own, or that of a field.
class VYREPORT_EXPORT VyReportItemImage : public VyReportItemBase
{
    Q_OBJECT
public:
    VyReportItemImage();
    explicit VyReportItemImage(const QDomNode &element);

    QString typeName() const override { return QStringLiteral("report:image"); }
    QString itemDataSource() const override;
    void setItemDataSource(const QString &source);
    /// "clip" or "stretch", in any case of letters.
    QString resizeMode() const;
    void setResizeMode(const QString &mode);
    bool isStretched() const { return resizeMode().toLower() == "stretch"; }

    /// Its own picture, which counts before any data. All pages share it.
    QImage staticImage() const;
    bool hasInlineImage() const;
    /// PNG in Base64, in lines.
    QByteArray inlineImageText() const;
    /// From the file if one is named, else from an encoded picture in Base64.
    void setImageData(const QByteArray &base64, const QString &fileName = QString());

    void read(const QDomElement &element) override;
    void write(QDomElement &element) const override;

    using VyReportItemBase::render;
    int render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script) override;

protected:
    /// With the item's look, for the page as for the designer.
    std::unique_ptr<OROImage> createImage(const QImage &picture, const QSizeF &size) const;

private:
    VyProperty::Property *m_source;
    VyProperty::Property *m_resizeMode;
    VyProperty::Property *m_staticImage;
    mutable QImage m_image; // of the property's pixmap
    mutable qint64 m_imageKey = 0;
};
