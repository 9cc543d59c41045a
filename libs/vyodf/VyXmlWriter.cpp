// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyXmlWriter.h"

#include "NumberText.h"
#include "XmlCharacters.h"

#include <QIODevice>
#include <QSet>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <string_view>
#include <vector>

namespace
{
constexpr std::size_t blockSize = 64 * 1024;

/// Importers make a writer for every paragraph and run: the blocks of those that are gone serve the next ones.
thread_local std::vector<std::unique_ptr<char[]>> spareBlocks;

std::unique_ptr<char[]> takeBlock()
{
    if (spareBlocks.empty())
        return std::unique_ptr<char[]>(new char[blockSize]);
    std::unique_ptr<char[]> block = std::move(spareBlocks.back());
    spareBlocks.pop_back();
    return block;
}

void returnBlock(std::unique_ptr<char[]> block)
{
    constexpr std::size_t mostSpareBlocks = 8;
    if (spareBlocks.size() < mostSpareBlocks)
        spareBlocks.push_back(std::move(block));
}
}

class VyXmlWriter::Private
{
public:
    ~Private() { returnBlock(std::move(block)); }

    void put(std::string_view text)
    {
        if (text.size() > blockSize - used)
            return putLong(text);
        std::memcpy(block.get() + used, text.data(), text.size());
        used += text.size();
    }
    void putLong(std::string_view text)
    {
        flush();
        if (text.size() < blockSize)
            put(text);
        else
            send(text.data(), text.size());
    }

    void putEscaped(QStringView text, const XmlCharacters::Table &table);
    void putEscaped(std::string_view utf8, const XmlCharacters::Table &table);

    void flush()
    {
        if (used)
            send(block.get(), used);
        used = 0;
    }
    void send(const char *data, std::size_t size)
    {
        if (device->write(data, qint64(size)) != qint64(size))
            error = true;
    }

    void closeStartTag()
    {
        if (startTagOpen)
            put(">");
        startTagOpen = false;
    }
    bool startAttribute(const char *name)
    {
        if (!startTagOpen) {
            qWarning("VyXmlWriter: attribute %s outside of a start tag", name);
            error = true;
            return false;
        }
        put(" ");
        put(name);
        put("=\"");
        return true;
    }
    /// Between elements everything is handed on: callers read the device then.
    void settle()
    {
        if (openElements.empty())
            flush();
    }

    QIODevice *device = nullptr;
    int indentLevel = 0;
    bool error = false;
    bool startTagOpen = false;
    std::unique_ptr<char[]> block = takeBlock();
    std::size_t used = 0;
    std::vector<char> names; // of the open elements, one after the other
    std::vector<std::size_t> openElements; // where each name starts
    QSet<QString> manifestPaths;
};

void VyXmlWriter::Private::putEscaped(QStringView text, const XmlCharacters::Table &table)
{
    const ushort *from = reinterpret_cast<const ushort *>(text.utf16());
    const ushort *const end = from + text.size();
    while (from < end) {
        if (blockSize - used < 1024)
            flush();
        // As many as surely fit, so that the loop over them needs no test.
        const ushort *const stop = from + std::min<std::size_t>(std::size_t(end - from), (blockSize - used) / XmlCharacters::longest - 1);
        char *to = block.get() + used;
        while (from < stop)
            to = XmlCharacters::append(to, from, end, table);
        used = std::size_t(to - block.get());
    }
}

void VyXmlWriter::Private::putEscaped(std::string_view utf8, const XmlCharacters::Table &table)
{
    std::size_t plain = 0;
    while (plain < utf8.size() && table.isPlain(uchar(utf8[plain])))
        ++plain;
    put(utf8.substr(0, plain));
    if (plain < utf8.size())
        putEscaped(QString::fromUtf8(utf8.data() + plain, int(utf8.size() - plain)), table);
}

VyXmlWriter::VyXmlWriter(QIODevice *device, int indentLevel)
    : d(new Private)
{
    d->device = device;
    d->indentLevel = indentLevel;
    if (!device->isOpen() && !device->open(QIODevice::WriteOnly))
        d->error = true;
}

VyXmlWriter::~VyXmlWriter()
{
    d->flush();
}

QIODevice *VyXmlWriter::device() const
{
    d->flush();
    return d->device;
}

int VyXmlWriter::indentLevel() const
{
    return d->indentLevel;
}

bool VyXmlWriter::hasError() const
{
    return d->error;
}

void VyXmlWriter::startDocument(const char *rootElement, const char *publicId, const char *systemId)
{
    d->put("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n");
    if (publicId || systemId) {
        d->put("<!DOCTYPE ");
        d->put(rootElement);
        if (publicId) {
            d->put(" PUBLIC \"");
            d->put(publicId);
            d->put("\"");
        } else {
            d->put(" SYSTEM");
        }
        d->put(" \"");
        d->put(systemId ? systemId : "");
        d->put("\">\n");
    }
}

void VyXmlWriter::endDocument()
{
    while (!d->openElements.empty())
        endElement();
    d->flush();
}

void VyXmlWriter::startElement(const char *name)
{
    d->closeStartTag();
    const std::string_view text(name);
    d->openElements.push_back(d->names.size());
    d->names.insert(d->names.end(), text.begin(), text.end());
    d->put("<");
    d->put(text);
    d->startTagOpen = true;
}

void VyXmlWriter::endElement()
{
    if (d->openElements.empty()) {
        qWarning("VyXmlWriter: an element ends, but none is open");
        d->error = true;
        return;
    }
    const std::size_t start = d->openElements.back();
    if (d->startTagOpen) {
        d->put("/>");
        d->startTagOpen = false;
    } else {
        d->put("</");
        d->put({d->names.data() + start, d->names.size() - start});
        d->put(">");
    }
    d->names.resize(start);
    d->openElements.pop_back();
    d->settle();
}

void VyXmlWriter::addAttribute(const char *name, const QString &value)
{
    if (!d->startAttribute(name))
        return;
    d->putEscaped(value, XmlCharacters::inAttribute);
    d->put("\"");
}

void VyXmlWriter::addAttribute(const char *name, const char *value)
{
    if (!d->startAttribute(name))
        return;
    d->putEscaped(std::string_view(value ? value : ""), XmlCharacters::inAttribute);
    d->put("\"");
}

void VyXmlWriter::addAttribute(const char *name, const QByteArray &value)
{
    if (!d->startAttribute(name))
        return;
    d->putEscaped(std::string_view(value.constData(), std::size_t(value.size())), XmlCharacters::inAttribute);
    d->put("\"");
}

void VyXmlWriter::addAttribute(const char *name, bool value)
{
    if (!d->startAttribute(name))
        return;
    d->put(value ? "true\"" : "false\"");
}

void VyXmlWriter::addInteger(const char *name, long long value)
{
    char buffer[24];
    if (!d->startAttribute(name))
        return;
    d->put({buffer, std::size_t(std::to_chars(buffer, buffer + sizeof buffer, value).ptr - buffer)});
    d->put("\"");
}

void VyXmlWriter::addUnsigned(const char *name, unsigned long long value)
{
    char buffer[24];
    if (!d->startAttribute(name))
        return;
    d->put({buffer, std::size_t(std::to_chars(buffer, buffer + sizeof buffer, value).ptr - buffer)});
    d->put("\"");
}

void VyXmlWriter::addAttribute(const char *name, double value)
{
    if (!d->startAttribute(name))
        return;
    d->put(NumberText(value).view());
    d->put("\"");
}

void VyXmlWriter::addAttributePt(const char *name, double points)
{
    if (!d->startAttribute(name))
        return;
    d->put(NumberText(points).view());
    d->put("pt\"");
}

void VyXmlWriter::addTextNode(const QString &text)
{
    d->closeStartTag();
    d->putEscaped(text, XmlCharacters::inText);
    d->settle();
}

void VyXmlWriter::addTextNode(const char *text)
{
    d->closeStartTag();
    d->putEscaped(std::string_view(text ? text : ""), XmlCharacters::inText);
    d->settle();
}

void VyXmlWriter::addTextNode(const QByteArray &text)
{
    d->closeStartTag();
    d->putEscaped(std::string_view(text.constData(), std::size_t(text.size())), XmlCharacters::inText);
    d->settle();
}

void VyXmlWriter::addTextSpan(const QString &text)
{
    d->closeStartTag();
    int written = 0;
    const auto writeUpTo = [&](int end) {
        if (end > written)
            d->putEscaped(QStringView(text).mid(written, end - written), XmlCharacters::inText);
    };
    for (int i = 0; i < text.size();) {
        const ushort character = text[i].unicode();
        if (character == ' ') {
            int end = i + 1;
            while (end < text.size() && text[end] == ' ')
                ++end;
            // A reader keeps one blank of a run, but none at the start of a paragraph.
            const int kept = i == 0 ? 0 : 1;
            const int blanks = end - i - kept;
            if (blanks > 0) {
                writeUpTo(i + kept);
                startElement("text:s");
                if (blanks > 1)
                    addAttribute("text:c", blanks);
                endElement();
                written = end;
            }
            i = end;
            continue;
        }
        if (character == '\t' || character == '\n' || character == QChar::LineSeparator) {
            writeUpTo(i);
            startElement(character == '\t' ? "text:tab" : "text:line-break");
            endElement();
            written = i + 1;
        }
        ++i;
    }
    writeUpTo(text.size());
    d->settle();
}

void VyXmlWriter::addCompleteElement(const QString &markup)
{
    addCompleteElement(markup.toUtf8());
}

void VyXmlWriter::addCompleteElement(const char *markup)
{
    d->closeStartTag();
    d->put(markup ? markup : "");
    d->settle();
}

void VyXmlWriter::addCompleteElement(const QByteArray &markup)
{
    d->closeStartTag();
    d->put({markup.constData(), std::size_t(markup.size())});
    d->settle();
}

void VyXmlWriter::addCompleteElement(QIODevice *markup)
{
    d->closeStartTag();
    if (!markup->isReadable()) {
        if (markup->isOpen())
            markup->close();
        if (!markup->open(QIODevice::ReadOnly)) {
            d->error = true;
            return;
        }
    }
    if (!markup->isSequential() && !markup->seek(0))
        d->error = true;
    for (;;) {
        if (d->used == blockSize)
            d->flush();
        const qint64 count = markup->read(d->block.get() + d->used, qint64(blockSize - d->used));
        if (count < 0)
            d->error = true;
        if (count <= 0)
            break;
        d->used += std::size_t(count);
    }
    d->settle();
}

void VyXmlWriter::addManifestEntry(const QString &fullPath, const QString &mediaType)
{
    if (d->manifestPaths.contains(fullPath))
        return;
    d->manifestPaths.insert(fullPath);
    startElement("manifest:file-entry");
    addAttribute("manifest:media-type", mediaType);
    addAttribute("manifest:full-path", fullPath);
    endElement();
}

void VyXmlWriter::addConfigItem(const QString &name, const char *type, const QString &value)
{
    startElement("config:config-item");
    addAttribute("config:name", name);
    addAttribute("config:type", type);
    addTextNode(value);
    endElement();
}

void VyXmlWriter::addConfigItem(const QString &name, const QString &value)
{
    addConfigItem(name, "string", value);
}

void VyXmlWriter::addConfigItem(const QString &name, const char *value)
{
    addConfigItem(name, "string", QString::fromUtf8(value));
}

void VyXmlWriter::addConfigItem(const QString &name, bool value)
{
    addConfigItem(name, "boolean", value ? "true" : "false");
}

void VyXmlWriter::addConfigItem(const QString &name, int value)
{
    addConfigItem(name, "int", QString::number(value));
}

void VyXmlWriter::addConfigItem(const QString &name, double value)
{
    addConfigItem(name, "double", NumberText(value).toString());
}
