// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxReader.h"

#include "PptxXmlDocumentReader.h"

#include <Constants.h>
#include <Utils.h>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

using namespace REVAZIV;

namespace
{
// Carries out the conversion of PPTX packages to ODP on top of RevaZivImport. Accepting a source
// type stores the content type of its main part in m_mainContentType, and parseParts() later
// searches the package for a part of that type, so the type has to be accepted before the parts
// are parsed. parseParts() then reads the main part twice with one reader and one context, and
// returns at the first step that fails.
struct SourceType {
    const char *mimeType, *mainContentType;
};
constexpr SourceType sourceTypes[] = {
    {"application/vnd.openxmlformats-officedocument.presentationml.presentation", ContentTypes::presentationDocument},
    {"application/vnd.openxmlformats-officedocument.presentationml.template", ContentTypes::presentationTemplate},
    {"application/vnd.openxmlformats-officedocument.presentationml.slideshow", ContentTypes::presentationSlideShow},
    {"application/vnd.ms-powerpoint.presentation.macroEnabled.12", ContentTypes::presentationDocument},
    {"application/vnd.ms-powerpoint.template.macroEnabled.12", ContentTypes::presentationTemplate},
    {"application/vnd.ms-powerpoint.slideshow.macroEnabled.12", ContentTypes::presentationSlideShow},
};

constexpr char layers[] = R"(    <!-- COPIED -->
    <draw:layer-set>
      <draw:layer draw:name="layout"/>
      <draw:layer draw:name="background"/>
      <draw:layer draw:name="backgroundobjects"/>
      <draw:layer draw:name="controls"/>
      <draw:layer draw:name="measurelines"/>
    </draw:layer-set>
    <!-- /COPIED -->)";
}

PptxReader::PptxReader(QObject *parent, const QVariantList &)
    : RevaZivImport("presentation", parent)
{
}

bool PptxReader::acceptsSourceMimeType(const QByteArray &type) const
{
    // Types are compared letter by letter, so "Template" in place of "template" is not accepted.
    for (const SourceType &source : sourceTypes) {
        if (type == source.mimeType) {
            m_mainContentType = source.mainContentType;
            return true;
        }
    }
    return false;
}

bool PptxReader::acceptsDestinationMimeType(const QByteArray &type) const
{
    return type == "application/vnd.oasis.opendocument.presentation";
}

void PptxReader::writeConfigurationSettings(VyXmlWriter *settings) const
{
    RevaZivImport::writeConfigurationSettings(settings);
    settings->addConfigItem("ParagraphSummation", true); // the distances below one paragraph and above the next add up
}

PptxReader::Status PptxReader::parseParts(VyOdfWriters *writers, RevaZivRelationships *relationships, QString &error)
{
    const Status status = readProperties(writers, error);
    if (status != StatusOk)
        return status;
    writers->mainStyles->insertRawOdfStyles(VyGenStyles::MasterStyles, layers);

    const QString part = mainPart({m_mainContentType}, "p:presentation", Schemas::presentationml, *relationships, error);
    if (part.isEmpty())
        return StatusWrongElement;
    // The context needs folder and file separately, so that relationships can be looked up for
    // this part.
    QString path, file;
    Utils::splitPathAndFile(part, &path, &file);
    PptxXmlDocumentReaderContext context(this, path, file, relationships);
    PptxXmlDocumentReader reader(writers);
    const Status firstPass = loadAndParseDocument(&reader, part, error, &context);
    if (firstPass != StatusOk)
        return firstPass;
    // Reader and context stay the same for both passes and keep what the first one left in them;
    // this flag tells the passes apart.
    context.firstReadingPass = false;
    const Status secondPass = loadAndParseDocument(&reader, part, error, &context);
    // What the reader noted about a single part, such as a broken slide, replaces the message
    // about the main part.
    if (!reader.partError().isEmpty())
        error = reader.partError();
    return secondPass;
}
