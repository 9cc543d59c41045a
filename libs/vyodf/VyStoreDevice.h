// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QIODevice>

class VyStore;

/// The open entry of a store as a device. It may be opened earlier than the entry and serves all later ones.
class VYODF_EXPORT VyStoreDevice : public QIODevice
{
    Q_OBJECT
public:
    explicit VyStoreDevice(VyStore *store);
    ~VyStoreDevice() override;

    bool isSequential() const override;
    bool atEnd() const override;
    qint64 bytesAvailable() const override;

protected:
    qint64 readData(char *data, qint64 max) override;
    qint64 writeData(const char *data, qint64 size) override;

private:
    VyStore *m_store;
};
