// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlFontTableReader.h"

#include "DocxWords.h"

#include <Constants.h>
#include <VyGenStyles.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

namespace
{
/// What kind of font it is.
constexpr DocxWord families[] = {{"roman", "roman"}, {"swiss", "swiss"}, {"modern", "modern"}, {"decorative", "decorative"}, {"script", "script"}, {"auto", "system"}};
}

// Each w:font child of the root gets a fresh face, which read_font() fills from its attributes and
// children before it goes into the style collection that the context refers to. The context has to
// be a DocxXmlFontTableReaderContext, as the cast is not checked.
Status DocxXmlFontTableReader::read(RevaZivReaderContext *context)
{
    VyGenStyles &styles = static_cast<DocxXmlFontTableReaderContext *>(context)->styles;
    if (!startPart("w:fonts", Schemas::wordprocessingml))
        return failure();
    return readElement("w:fonts", [&] {
        if (!isElement("w:font"))
            return;
        VyFontFace face;
        read_font(face);
        styles.insertFontFace(face);
    });
}

Status DocxXmlFontTableReader::read_font(VyFontFace &face)
{
    // Looks at the element where the reader stands when it is called: first w:font itself, later
    // one of its children. So the name has to be taken before readElement() moves on.
    const auto attribute = [this](const char *name) { return attributes().value(QLatin1String(name)).toString(); };
    face.setName(attribute("w:name"));
    face.setFamily(face.name());
    return readElement("w:font", [&] {
        if (isElement("w:family"))
            face.setFamilyGeneric(QString::fromLatin1(meaningOf(attribute("w:val"), families)));
        else if (isElement("w:charset"))
            face.setSymbol(attribute("w:val") == "02");
        else if (isElement("w:pitch"))
            face.setPitch(attribute("w:val") == "fixed" ? VyFontFace::FixedPitch : VyFontFace::VariablePitch);
    });
}
