// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"
#include "VyFilter.h"

class VyStore;
struct VyOdfWriters;
class VyXmlWriter;

/**
 * A filter that writes an OpenDocument package.
 *
 * It makes the package around what `createDocument` puts into the body and the
 * styles. Unless everything went well no file appears.
 */
class VYMAIN_EXPORT VyOdfExporter : public VyFilter
{
    Q_OBJECT
public:
    /// `bodyElement` is the element inside `office:body`, without prefix: "text".
    explicit VyOdfExporter(const QString &bodyElement, QObject *parent = nullptr);

    ConversionStatus convert(const QByteArray &from, const QByteArray &to) override;

protected:
    virtual bool acceptsSourceMimeType(const QByteArray &type) const = 0;
    virtual bool acceptsDestinationMimeType(const QByteArray &type) const = 0;
    /// Before there is an output, which gets the password of the input.
    virtual ConversionStatus openInput();
    virtual ConversionStatus createDocument(VyStore *output, VyOdfWriters *writers) = 0;
    /// Config items for the set "ooo:configuration-settings".
    virtual void writeConfigurationSettings(VyXmlWriter *settings) const;
    virtual void writeViewSettings(VyXmlWriter *settings) const; ///< The same for "ooo:view-settings".

private:
    ConversionStatus writePackage(VyStore *output, const QByteArray &to);
    QByteArray settingsSets() const;

    QByteArray m_bodyElement;
};
