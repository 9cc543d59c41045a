// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelreports_export.h"

class QDomDocument;
class QUrl;

/**
 * Which reports may run their scripts.
 *
 * A plan may come from anybody, and its reports with it. The user allows the scripts of a report for the file that it
 * stands in; other scripts, and those of other files, are asked about anew.
 */
namespace ScriptPermissions
{
/// Also if there is nothing to allow.
MONDRELREPORTS_EXPORT bool isGiven(const QUrl &file, const QDomDocument &definition);
MONDRELREPORTS_EXPORT void give(const QUrl &file, const QDomDocument &definition);
}
