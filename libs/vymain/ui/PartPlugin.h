// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>

class VyComponentData;
class VyPart;

/// Whether there is a plug-in that shows the component's documents.
bool hasPart(const VyComponentData &component);
/// A new part with its document. Null after a message.
std::unique_ptr<VyPart> createPart(const VyComponentData &component);
