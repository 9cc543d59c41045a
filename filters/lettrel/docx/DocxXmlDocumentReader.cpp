// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlDocumentReader.h"

#include "DocxReader.h"
#include "DocxSection.h"

#include <KLocalizedString>
#include <QScopedValueRollback>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

DocxXmlDocumentReader::DocxXmlDocumentReader(VyOdfWriters *writers)
    : VmlReader(writers)
{
}

DocxXmlDocumentReader::~DocxXmlDocumentReader() = default;

Status DocxXmlDocumentReader::read(RevaZivReaderContext *context)
{
    m_isMainPart = true;
    m_masterPagePending = true;
    const Status status = readRoot(context, "w:document", [this] {
        if (isElement("w:body"))
            return read_body();
        if (isElement("w:background"))
            return read_background();
        return VyFilter::StatusOk;
    });
    for (const char *noteClass : {"footnote", "endnote"}) {
        if (m_noteCounts.contains(noteClass) && !m_configuredNotes.contains(noteClass))
            readNoteConfiguration(nullptr, noteClass);
    }
    return status;
}

Status DocxXmlDocumentReader::readTextPart(RevaZivReaderContext *context, const char *element, QString &markup)
{
    m_context = static_cast<DocxXmlDocumentReaderContext *>(context);
    return startPart(element, Schemas::wordprocessingml) ? readText(markup) : VyFilter::StatusWrongElement;
}

Status DocxXmlDocumentReader::readNotes(RevaZivReaderContext *context, const char *element, const char *noteElement,
                                        QMap<QString, QString> DocxDocumentData::*bodies)
{
    return readRoot(context, element, [&] {
        if (!isElement(noteElement))
            return VyFilter::StatusOk;
        const QString id = attribute("w:id");
        QString markup;
        const Status status = readText(markup);
        if (!id.isEmpty())
            (this->context().data.*bodies)[id] = markup;
        return status; });
}

Status DocxXmlDocumentReader::read_body()
{
    constexpr int reportEvery = 40, firstPercent = 45;
    int children = 0;
    bool isLastSectionClosed = false;
    Utils::XmlWriteBuffer text; // of one section
    Utils::BodyWriterScope scope(text, m_bodyWriter);
    const Status status = readElement("w:body", [&] {
        if (++children > reportEvery) {
            context().filter->reportProgress(firstPercent + int(device()->pos() * (100 - firstPercent) / qMax<qint64>(1, device()->size())));
            children = 1;
        }
        isLastSectionClosed = isElement("w:sectPr");
        if (isLastSectionClosed)
            writePending();
        const Status childStatus = isLastSectionClosed ? read_sectPr() : readContent();
        if (m_isSectionEnded)
            writeSection(text);
        return childStatus;
    });
    if (status != VyFilter::StatusOk || isLastSectionClosed)
        return status;
    writePending();
    DocxSection section;
    QScopedValueRollback<DocxSection *> current(m_section, &section);
    closeSection();
    writeSection(text);
    return status;
}

Status DocxXmlDocumentReader::readContent()
{
    using This = DocxXmlDocumentReader;
    static constexpr ElementReader inlines[] = {
        {"w:r", &This::read_r},
        {"w:hyperlink", &This::read_hyperlink},
        {"w:fldSimple", &This::read_fldSimple},
        {"m:oMath", &This::read_oMath},
        {"m:oMathPara", &This::read_oMathPara},
    };
    for (const ElementReader &reader : inlines) {
        if (isElement(reader.element))
            return m_paragraph ? (this->*reader.read)() : readParagraph([&] { return (this->*reader.read)(); });
    }
    static constexpr ElementReader others[] = {
        {"w:p", &This::read_p},
        {"w:tbl", &This::read_tbl},
        {"w:bookmarkStart", &This::read_bookmarkStart},
        {"w:bookmarkEnd", &This::read_bookmarkEnd},
        {"w:sdt", &This::read_sdt},
        {"w:ins", &This::read_ins},
        {"w:moveTo", &This::read_ins},
        {"w:del", &This::read_del},
        {"w:moveFrom", &This::read_del},
        {"w:commentRangeStart", &This::read_commentRangeStart},
        {"w:smartTag", &This::readContainer},
        {"w:customXml", &This::readContainer},
        {"w:dir", &This::readContainer},
        {"w:bdo", &This::readContainer},
        {"mc:AlternateContent", &This::read_AlternateContent},
    };
    for (const ElementReader &reader : others) {
        if (isElement(reader.element))
            return (this->*reader.read)();
    }
    const bool isRow = isElement("w:tr");
    if (!isRow && !isElement("w:tc"))
        return VyFilter::StatusOk;
    if (!canHoldBlocks())
        return readContainer();
    return !m_table ? VyFilter::StatusOk : (isRow ? read_tr() : read_tc());
}

Status DocxXmlDocumentReader::readContainer()
{
    return readElement(qualifiedName().toUtf8(), [this] { return readContent(); });
}

Status DocxXmlDocumentReader::readText(QString &markup)
{
    Utils::XmlWriteBuffer buffer;
    Utils::BodyWriterScope scope(buffer, m_bodyWriter);
    const Status status = readContainer();
    if (status != VyFilter::StatusOk)
        return status;
    writePending();
    buffer.releaseWriter(markup);
    return status;
}

void DocxXmlDocumentReader::writePending()
{
    if (!m_pendingMarkup.isEmpty() || !m_dropCap.text.isEmpty() || !m_textFrame.text.isEmpty())
        readParagraph([] { return VyFilter::StatusOk; });
}

bool DocxXmlDocumentReader::requireAttribute(const char *qualifiedName, QString &value)
{
    const QXmlStreamAttributes all = attributes();
    if (!all.hasAttribute(QLatin1String(qualifiedName))) {
        raiseError(i18n("\"%1\" lacks its attribute \"%2\"", this->qualifiedName().toString(), QString::fromLatin1(qualifiedName)));
        return false;
    }
    value = all.value(QLatin1String(qualifiedName)).toString();
    return true;
}

QColor DocxXmlDocumentReader::hexColorToColor(const QString &text)
{
    bool isNumber = false;
    const uint rgb = text.toUInt(&isNumber, 16);
    return isNumber && text.size() == 6 ? QColor(QRgb(rgb)) : QColor();
}

VyGenStyle DocxXmlDocumentReader::automaticStyle(VyGenStyle::Type type, const char *family) const
{
    VyGenStyle style(type, family);
    style.setAutoStyleInStylesDotXml(m_moveToStylesXml);
    return style;
}
