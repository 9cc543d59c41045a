// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QVector>

/// The text compression of Palm documents: records of 4096 bytes, each packed on its own.
namespace MobiTextCompressor
{
constexpr int recordSize = 4096; // before packing

QVector<QByteArray> compress(const QByteArray &text);
}
