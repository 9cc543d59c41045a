// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/// The addresses by which OOXML names its vocabularies and the types of its parts.
namespace REVAZIV
{
namespace Schemas
{
// Holds the XML namespaces and content types as plain character arrays to compare with the text in
// a document. As constants at namespace level they are local to each source that includes them, so
// the header can be used in many places without clashing definitions. They must match to the
// letter.
constexpr char wordprocessingml[] = "http://schemas.openxmlformats.org/wordprocessingml/2006/main";
constexpr char presentationml[] = "http://schemas.openxmlformats.org/presentationml/2006/main";
namespace officeDocument
{
// The namespace of attributes such as r:id in the content; the relationship parts of a package use
// a different one.
constexpr char relationships[] = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
}
}

namespace ContentTypes
{
constexpr char wordDocument[] = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
constexpr char wordTemplate[] = "application/vnd.openxmlformats-officedocument.wordprocessingml.template.main+xml";
constexpr char wordSettings[] = "application/vnd.openxmlformats-officedocument.wordprocessingml.settings+xml";
constexpr char wordFootnotes[] = "application/vnd.openxmlformats-officedocument.wordprocessingml.footnotes+xml";
constexpr char wordEndnotes[] = "application/vnd.openxmlformats-officedocument.wordprocessingml.endnotes+xml";
constexpr char wordFontTable[] = "application/vnd.openxmlformats-officedocument.wordprocessingml.fontTable+xml";
constexpr char presentationDocument[] = "application/vnd.openxmlformats-officedocument.presentationml.presentation.main+xml";
constexpr char presentationTemplate[] = "application/vnd.openxmlformats-officedocument.presentationml.template.main+xml";
constexpr char presentationSlideShow[] = "application/vnd.openxmlformats-officedocument.presentationml.slideshow.main+xml";
// Core properties belong to the package format, hence the prefix that differs from that of the
// custom properties.
constexpr char coreProps[] = "application/vnd.openxmlformats-package.core-properties+xml";
constexpr char customProps[] = "application/vnd.openxmlformats-officedocument.custom-properties+xml";
}
}
