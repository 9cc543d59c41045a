// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyStoreDevice.h"

#include "VyStore.h"

VyStoreDevice::VyStoreDevice(VyStore *store)
    : m_store(store)
{
}

VyStoreDevice::~VyStoreDevice() = default;

bool VyStoreDevice::isSequential() const
{
    return true;
}

bool VyStoreDevice::atEnd() const
{
    return bytesAvailable() == 0;
}

qint64 VyStoreDevice::bytesAvailable() const
{
    const qint64 left = m_store->mode() == VyStore::Read && m_store->isOpen() ? m_store->bytesLeft() : 0;
    return left + QIODevice::bytesAvailable();
}

qint64 VyStoreDevice::readData(char *data, qint64 max)
{
    return m_store->read(data, max);
}

qint64 VyStoreDevice::writeData(const char *data, qint64 size)
{
    return m_store->write(data, size);
}
