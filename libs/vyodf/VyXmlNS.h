// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>

class VyXmlWriter;

/// The namespaces of the suite's documents. Not for use in static initialisers.
namespace VyXmlNS
{
VYODF_EXPORT extern const QString office;
VYODF_EXPORT extern const QString meta;
VYODF_EXPORT extern const QString config;
VYODF_EXPORT extern const QString text;
VYODF_EXPORT extern const QString table;
VYODF_EXPORT extern const QString draw;
VYODF_EXPORT extern const QString presentation;
VYODF_EXPORT extern const QString dr3d;
VYODF_EXPORT extern const QString chart;
VYODF_EXPORT extern const QString form;
VYODF_EXPORT extern const QString script;
VYODF_EXPORT extern const QString style;
VYODF_EXPORT extern const QString number;
VYODF_EXPORT extern const QString math;
VYODF_EXPORT extern const QString svg;
VYODF_EXPORT extern const QString fo;
VYODF_EXPORT extern const QString anim;
VYODF_EXPORT extern const QString smil;
VYODF_EXPORT extern const QString orvanta;
VYODF_EXPORT extern const QString officeooo;
VYODF_EXPORT extern const QString dc;
VYODF_EXPORT extern const QString xlink;
VYODF_EXPORT extern const QString manifest;
VYODF_EXPORT extern const QString of;
/// Of report definitions, which are no documents: `declare` leaves it out.
VYODF_EXPORT extern const QString report;

/// The prefix under which the suite writes this namespace; null for any other.
VYODF_EXPORT const char *prefix(const QString &uri);
/// The namespace that the suite writes with this prefix; null for any other.
VYODF_EXPORT const QString *uri(const char *prefix);
/// The suite's own constant where there is one, so that equal texts have one address.
VYODF_EXPORT QString interned(const QString &uri);
/// Declares all of them in the start tag that is open.
VYODF_EXPORT void declare(VyXmlWriter &writer);
}
