// SPDX-License-Identifier: LGPL-2.0-or-later
#include "XmlParser.h"

#include "VyAhead.h"
#include "VyXmlNS.h"
#include "VyXmlTree.h"

#include <KLocalizedString>

#include <QIODevice>
#include <QTextCodec>
#include <QThread>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <deque>
#include <expat.h>
#include <unordered_map>

namespace
{
std::atomic<int> depthLimit{1000};
std::atomic<qint64> treeLimit{2ll << 30};

/**
 * The names of a document while it is parsed: from a name as written to its
 * number in the tree.
 *
 * What a name means depends on the prefixes declared around it, so an answer is
 * remembered only until an element declares or drops one.
 */
class Names
{
public:
    Names(VyXmlTree &tree, bool namespaces)
        : m_tree(tree)
        , m_namespaces(namespaces)
        , m_bindings{{"xml", QStringLiteral("http://www.w3.org/XML/1998/namespace"), 0}}
    {
    }
    /// For a part, with what is declared around it.
    Names(VyXmlTree &part, const Names &whole)
        : m_tree(part)
        , m_namespaces(whole.m_namespaces)
        , m_bindings(whole.m_bindings)
    {
        for (Binding &binding : m_bindings)
            binding.depth = 0;
    }

    /// Another one as soon as a name may mean something else.
    quint32 scope() const { return m_scope; }
    /// The number here of a name that a part has met in the same scope.
    quint32 numberOf(const VyXmlTree::Name &name)
    {
        const auto [entry, isNew] = m_numbers.try_emplace(name.qualifiedUtf8 + ' ' + name.uri.toStdString(), 0);
        if (isNew)
            entry->second = m_tree.addName(name.qualifiedUtf8, name.localStart, name.uri);
        return entry->second;
    }

    bool isDeclaration(const char *attribute) const
    {
        return m_namespaces && std::strncmp(attribute, "xmlns", 5) == 0 && (!attribute[5] || attribute[5] == ':');
    }
    void declare(const char *attribute, const char *uri, int depth)
    {
        m_bindings.push_back({attribute[5] ? attribute + 6 : "", VyXmlNS::interned(QString::fromUtf8(uri)), depth});
        ++m_scope;
    }
    void leave(int depth)
    {
        if (m_bindings.back().depth < depth)
            return;
        while (m_bindings.back().depth >= depth)
            m_bindings.pop_back();
        ++m_scope;
    }

    /// VyXmlTree::none for a prefix that nobody declared.
    quint32 element(const char *name) { return find(name, m_elements, true); }
    quint32 attribute(const char *name) { return find(name, m_attributes, false); }

private:
    struct Binding {
        std::string prefix;
        QString uri;
        int depth;
    };
    struct Known {
        quint32 name = VyXmlTree::none;
        quint32 scope = 0;
    };
    using Cache = std::array<Known, 1024>;

    quint32 find(std::string_view name, Cache &cache, bool isElement)
    {
        Known &known = cache[std::hash<std::string_view>()(name) % cache.size()];
        if (known.name == VyXmlTree::none || known.scope != m_scope || m_tree.names[known.name].qualifiedUtf8 != name)
            known = {resolve(name, isElement), m_scope};
        return known.name;
    }

    quint32 resolve(std::string_view name, bool isElement)
    {
        const std::size_t colon = m_namespaces ? name.find(':') : std::string_view::npos;
        const std::string_view prefix = colon == std::string_view::npos ? std::string_view() : name.substr(0, colon);
        QString uri;
        if (m_namespaces && (isElement || !prefix.empty())) {
            auto binding = m_bindings.crbegin();
            while (binding != m_bindings.crend() && binding->prefix != prefix)
                ++binding;
            if (binding != m_bindings.crend())
                uri = binding->uri;
            else if (!prefix.empty())
                return VyXmlTree::none;
        }
        const auto [entry, isNew] = m_numbers.try_emplace(std::string(name) + ' ' + uri.toStdString(), 0);
        if (isNew)
            entry->second = m_tree.addName(name, colon == std::string_view::npos ? 0 : colon + 1, uri);
        return entry->second;
    }

    VyXmlTree &m_tree;
    const bool m_namespaces;
    std::vector<Binding> m_bindings;
    quint32 m_scope = 0;
    Cache m_elements;
    Cache m_attributes;
    std::unordered_map<std::string, quint32> m_numbers;
};

class Parser
{
public:
    Parser(VyXmlTree &tree, const Names &names, bool stripWhitespace, const char *encoding, int depthLimit = ::depthLimit)
        : m_parser(XML_ParserCreate(encoding), &XML_ParserFree)
        , m_tree(tree)
        , m_builder(tree)
        , m_names(names)
        , m_stripWhitespace(stripWhitespace)
        , m_depthLimit(depthLimit)
        , m_treeLimit(quint64(treeLimit))
    {
        XML_SetUserData(m_parser.get(), this);
        XML_SetElementHandler(
            m_parser.get(),
            [](void *self, const char *name, const char **attributes) { static_cast<Parser *>(self)->startElement(name, attributes); },
            [](void *self, const char *) { static_cast<Parser *>(self)->endElement(); });
        XML_SetCharacterDataHandler(m_parser.get(), [](void *self, const char *text, int size) {
            static_cast<Parser *>(self)->addText({text, std::size_t(size)});
        });
        XML_SetEntityDeclHandler(m_parser.get(), [](void *self, const char *, int, const char *, int, const char *, const char *, const char *, const char *) {
            static_cast<Parser *>(self)->fail(i18n("The file declares entities, which is not allowed."));
        });
        XML_SetSkippedEntityHandler(m_parser.get(), [](void *self, const char *name, int isParameter) {
            if (!isParameter)
                static_cast<Parser *>(self)->fail(i18n("The entity \"%1\" is not defined.", QString::fromUtf8(name)));
        });
        XML_SetUnknownEncodingHandler(m_parser.get(), &Parser::findEncoding, nullptr);
        XML_SetXmlDeclHandler(m_parser.get(), [](void *self, const char *, const char *encoding, int) {
            static_cast<Parser *>(self)->m_mayHandOut &= !encoding || qstricmp(encoding, "UTF-8") == 0;
        });
        XML_SetStartDoctypeDeclHandler(m_parser.get(), [](void *self, const char *, const char *, const char *, int) { static_cast<Parser *>(self)->m_mayHandOut = false; });
        XML_SetCdataSectionHandler(
            m_parser.get(), [](void *self) { static_cast<Parser *>(self)->m_isInCdata = true; }, [](void *self) { static_cast<Parser *>(self)->m_isInCdata = false; });
    }

    /// True when the whole text was read; otherwise `fault()` says why not.
    bool parse(QIODevice &device)
    {
        constexpr qint64 usualSize = 256 * 1024, partSize = 2 * 1024 * 1024, largestSize = 1 << 30;
        Block current, next;
        current.read(device, usualSize);
        for (; current.count > 0; std::swap(current, next)) {
            const std::size_t rows = current.isFull() ? endOfRows(current.text) : 0;
            const std::size_t size = rows > 0 ? rows : current.text.size();
            next.text.assign(current.text, size);
            current.text.resize(size);
            // The parser begins a tag again that did not end. The longer it is, the more has to come at once.
            const qint64 wanted = std::clamp(unfinished(), m_parts.empty() ? usualSize : partSize, largestSize);
            if (current.isFull())
                next.text.reserve(next.text.size() + std::size_t(wanted)); // by the thread that uses the memory again
            // A large file is unpacked beside the parsing.
            VyAhead<void> reading([&] { next.read(device, wanted); }, current.isFull());
            if (rows > 0 && m_mayHandOut && m_partsToFail > 0 && isBetweenElements()) {
                m_parts.push_back(std::make_unique<Part>(*this, std::move(current.text)));
                adoptParts(std::size_t(QThread::idealThreadCount()));
            } else {
                adoptParts(0);
                parse(current.text);
            }
            if (hasFailed())
                return false;
            reading.take();
        }
        adoptParts(0);
        if (current.count < 0)
            fail(i18n("The file could not be read."));
        else
            parse(current.text, true);
        return !hasFailed();
    }

    const XmlFault &fault() const { return m_fault; }

private:
    struct Block {
        std::string text;
        qint64 wanted = 0, count = 0; // of what was read last

        /// Short texts come by the hundred: they get no more memory than they need, and room for one byte more to show their end.
        void read(QIODevice &device, qint64 size)
        {
            const std::size_t known = text.size();
            wanted = device.isSequential() ? size : std::clamp<qint64>(device.bytesAvailable() + 1, 4096, size);
            text.resize(known + std::size_t(wanted));
            count = device.read(text.data() + known, wanted);
            text.resize(known + std::size_t(std::max<qint64>(count, 0)));
        }
        bool isFull() const { return count == wanted; }
    };

    /// Rows of a long table, parsed on another thread as if they were a document.
    struct Part {
        Part(const Parser &whole, std::string rows)
            : text(std::move(rows))
            , parent(whole.m_tree.names[whole.m_builder.currentName()].qualifiedUtf8)
            , depth(whole.m_builder.depth())
            , scope(whole.m_names.scope())
            , tree(whole.m_tree.memory)
            , parser(std::make_unique<Parser>(tree, Names(tree, whole.m_names), whole.m_stripWhitespace, "UTF-8", whole.m_depthLimit - depth + 1))
            , parsing([this] { parse(); })
        {
        }

        void parse()
        {
            parser->parse('<' + parent + '>');
            parser->parse(text);
            isWhole = parser->m_builder.depth() == 1 && parser->isBetweenElements();
            parser->parse("</" + parent + '>', true);
            isWhole = isWhole && !parser->hasFailed();
            parser.reset();
            const auto lastLine = std::find(text.rbegin(), text.rend(), '\n').base();
            lines = int(std::count(text.begin(), lastLine, '\n'));
            columns = int(std::count_if(lastLine, text.end(), [](char byte) { return (byte & 0xc0) != 0x80; }));
        }

        const std::string text;
        const std::string parent; // the name of the element they are in
        const int depth;
        const quint32 scope;
        VyXmlTree tree;
        std::unique_ptr<Parser> parser;
        bool isWhole = false; // means the same alone
        int lines = 0, columns = 0; // the latter of the last line
        VyAhead<void> parsing;
    };

    /// Behind the last row that is whole; 0 if there is none.
    static std::size_t endOfRows(std::string_view text)
    {
        constexpr std::string_view endTag = "</table:table-row>";
        constexpr std::size_t longRow = 64 * 1024;
        const std::size_t begin = text.size() - std::min(text.size(), longRow);
        const std::size_t found = text.substr(begin).rfind(endTag);
        return found == std::string_view::npos ? 0 : begin + found + endTag.size();
    }

    /// Adds what other threads have parsed, until so many parts are left. What made no sense alone is parsed here.
    void adoptParts(std::size_t mostLeft)
    {
        while (m_parts.size() > mostLeft && !hasFailed()) {
            const std::unique_ptr<Part> part = std::move(m_parts.front());
            m_parts.pop_front();
            part->parsing.take();
            const bool isPlaceSame = isBetweenElements() && part->scope == m_names.scope() && part->depth == m_builder.depth()
                && part->parent == m_tree.names[m_builder.currentName()].qualifiedUtf8;
            if (!part->isWhole || !isPlaceSame) {
                --m_partsToFail;
                parse(part->text);
                continue;
            }
            ++m_partsToFail;
            passOver(*part);
            std::vector<quint32> names;
            for (const VyXmlTree::Name &name : part->tree.names)
                names.push_back(m_names.numberOf(name));
            m_builder.adopt(part->tree, names);
            if (m_tree.bytes() > m_treeLimit)
                fail(i18n("The file is too large."));
        }
    }

    /// Counts what the parser doesn't see, for the place of a fault.
    void passOver(const Part &part)
    {
        const int line = int(XML_GetCurrentLineNumber(m_parser.get())), column = int(XML_GetCurrentColumnNumber(m_parser.get()));
        const int columns = part.lines > 0 ? part.columns - column : part.columns + (line == m_passed.at ? m_passed.columns : 0);
        m_passed = {line, m_passed.lines + part.lines, columns};
    }

    void parse(std::string_view text, bool isLast = false)
    {
        do {
            constexpr qint64 usualSize = 64 * 1024; // the parser makes a copy
            const std::string_view piece = text.substr(0, std::size_t(std::max(usualSize, unfinished())));
            text.remove_prefix(piece.size());
            m_parsed += qint64(piece.size());
            if (XML_Parse(m_parser.get(), piece.data(), int(piece.size()), isLast && text.empty()) != XML_STATUS_OK)
                fail(QString::fromUtf8(XML_ErrorString(XML_GetErrorCode(m_parser.get()))));
        } while (!text.empty() && !hasFailed());
    }
    bool isBetweenElements() const { return m_builder.hasChildren() && !m_isInCdata && unfinished() == 0; }
    qint64 unfinished() const { return m_parsed > 0 ? m_parsed - XML_GetCurrentByteIndex(m_parser.get()) : 0; }

    void startElement(const char *name, const char **attributes)
    {
        if (hasFailed())
            return;
        flushText();
        if (m_builder.depth() >= m_depthLimit)
            return fail(i18n("The elements are nested too deeply."));
        if (m_tree.bytes() > m_treeLimit)
            return fail(i18n("The file is too large."));

        const int depth = m_builder.depth() + 1;
        for (const char **attribute = attributes; *attribute; attribute += 2) {
            if (m_names.isDeclaration(attribute[0]))
                m_names.declare(attribute[0], attribute[1], depth);
        }
        const quint32 element = m_names.element(name);
        if (element == VyXmlTree::none)
            return failForPrefix(name);
        m_builder.startElement(element);
        for (const char **attribute = attributes; *attribute; attribute += 2) {
            if (m_names.isDeclaration(attribute[0]))
                continue;
            const quint32 number = m_names.attribute(attribute[0]);
            if (number == VyXmlTree::none)
                return failForPrefix(attribute[0]);
            m_builder.addAttribute(number, attribute[1]);
        }
    }

    void endElement()
    {
        if (hasFailed())
            return;
        flushText();
        m_names.leave(m_builder.depth());
        m_builder.endElement();
    }

    void addText(std::string_view text)
    {
        if (m_text.size() + text.size() > m_treeLimit)
            return fail(i18n("The file is too large."));
        m_text += text;
    }

    void flushText()
    {
        if (m_text.empty())
            return;
        if (m_text.find_first_not_of(" \t\r\n") != std::string::npos || keepsWhitespace())
            m_builder.addText(m_text);
        m_text.clear();
    }

    /// Blanks between the parts of a document or the rows of a table are only layout.
    bool keepsWhitespace() const
    {
        const QString &uri = m_tree.names[m_builder.currentName()].uri;
        return !m_stripWhitespace && uri.constData() != VyXmlNS::table.constData() && uri.constData() != VyXmlNS::office.constData();
    }

    bool hasFailed() const { return !m_fault.message.isEmpty(); }
    void fail(const QString &message)
    {
        if (hasFailed())
            return;
        const int line = int(XML_GetCurrentLineNumber(m_parser.get())), column = int(XML_GetCurrentColumnNumber(m_parser.get())) + 1;
        m_fault = {message, line + m_passed.lines, column + (line == m_passed.at ? m_passed.columns : 0)};
        XML_StopParser(m_parser.get(), XML_FALSE);
    }
    void failForPrefix(const char *name)
    {
        fail(i18n("The prefix of \"%1\" is not declared.", QString::fromUtf8(name)));
    }

    /// Old files come in the 8-bit encodings of their countries.
    static int findEncoding(void *, const char *name, XML_Encoding *encoding)
    {
        const QTextCodec *codec = QTextCodec::codecForName(name);
        if (!codec)
            return XML_STATUS_ERROR;
        for (int byte = 0; byte < 256; ++byte) {
            const char character = char(byte);
            QTextCodec::ConverterState state(QTextCodec::ConvertInvalidToNull);
            const QString text = codec->toUnicode(&character, 1, &state);
            if (state.remainingChars)
                return XML_STATUS_ERROR; // several bytes make one character
            encoding->map[byte] = text.size() == 1 && (byte == 0 || !text[0].isNull()) ? text[0].unicode() : -1;
        }
        encoding->data = nullptr;
        encoding->convert = nullptr;
        encoding->release = nullptr;
        return XML_STATUS_OK;
    }

    std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> m_parser;
    VyXmlTree &m_tree;
    VyXmlTreeBuilder m_builder;
    Names m_names;
    const bool m_stripWhitespace;
    const int m_depthLimit;
    const quint64 m_treeLimit;
    std::string m_text; // comes in pieces
    XmlFault m_fault;

    qint64 m_parsed = 0;
    bool m_isInCdata = false;
    bool m_mayHandOut = true; // parts mean the same without the start of the text
    int m_partsToFail = 3; // before this is taken for a text whose rows don't stand alone
    std::deque<std::unique_ptr<Part>> m_parts; // in their order
    struct {
        int at = -1; // the line, as the parser counts
        int lines = 0;
        int columns = 0;
    } m_passed;
};
}

std::shared_ptr<const VyXmlTree> parseXml(QIODevice &device, bool namespaces, bool stripWhitespace, const char *encoding, XmlFault &fault)
{
    if (!device.isOpen() && !device.open(QIODevice::ReadOnly)) {
        fault.message = i18n("The file could not be read.");
        return nullptr;
    }
    auto tree = std::make_shared<VyXmlTree>();
    const auto parser = std::make_unique<Parser>(*tree, Names(*tree, namespaces), stripWhitespace, encoding);
    if (parser->parse(device)) {
        tree->memory->dropSpare();
        return tree;
    }
    fault = parser->fault();
    return nullptr;
}

void setXmlLimits(int depth, qint64 treeBytes)
{
    constexpr qint64 addressable = (4ll << 30) - (1 << 20); // offsets into the tree take 32 bits
    depthLimit = depth;
    treeLimit = std::min(treeBytes, addressable);
}
