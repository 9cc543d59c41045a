// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/// Stands for the embedded documents of a package; their files travel through the context in which shapes are saved.
class VyEmbeddedDocumentSaver
{
};
