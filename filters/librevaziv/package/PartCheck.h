// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QString>

namespace REVAZIV
{
/**
 * Why a part must not reach the readers; empty when it may.
 *
 * Readers call themselves for nested elements, so they rely on elements not being nested without end.
 */
QString reasonToRefusePart(const QByteArray &xml);
}
