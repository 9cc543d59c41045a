// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

class ShapeStyle;
class VyXmlWriter;
struct Placement;
struct PresetShape;

namespace MSO
{
struct OfficeArtSpContainer;
}

/// Whether a shape brings its outline along, whatever its type says.
bool hasOwnPath(const ShapeStyle &shape);

// Both fill an open draw:enhanced-geometry.

/// The outline that a shape carries itself, as vertices and segments.
void writeFreeformGeometry(const ShapeStyle &shape, const Placement &place, VyXmlWriter &xml);
/// The outline that belongs to the shape's type, with the shape's own adjustments.
void writePresetGeometry(const PresetShape &preset, const MSO::OfficeArtSpContainer &shape, const Placement &place,
                         VyXmlWriter &xml);
