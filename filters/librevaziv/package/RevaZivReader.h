// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ParagraphBulletProperties.h"

#include <memory>
#include <QMap>
#include <QSet>
#include <QXmlStreamReader>
#include <vector>
#include <VyFilter.h>
#include <VyGenStyle.h>
#include <VyOdfWriters.h>

namespace REVAZIV
{
class RevaZivImport;
class RevaZivRelationships;

/// What a reader has to know about the part it reads.
class RevaZivReaderContext
{
public:
    explicit RevaZivReaderContext(RevaZivRelationships *relationships = nullptr)
        : relationships(relationships)
    {
    }
    virtual ~RevaZivReaderContext() = default;

    RevaZivRelationships *relationships;
    QMap<QString, QString> colorMap;
    bool isGroupGraphic = false;
    RevaZivImport *loader = nullptr; // these two are set when the part is loaded
    QString loadedPart;
};

/// Who reads an element of some name. A function that gives no status looks at its attributes only.
template<class Reader>
struct ElementReader {
    using Status = VyFilter::ConversionStatus;
    constexpr ElementReader(const char *element, Status (Reader::*read)())
        : element(element)
        , read(read)
    {
    }
    constexpr ElementReader(const char *element, void (Reader::*look)())
        : element(element)
        , look(look)
    {
    }
    const char *element;
    Status (Reader::*read)() = nullptr;
    void (Reader::*look)() = nullptr;
};

/// Reads one kind of part. It has its own copies of the writers' pointers.
class RevaZivReader : public QXmlStreamReader, public VyOdfWriters
{
public:
    explicit RevaZivReader(VyOdfWriters *writers);
    virtual ~RevaZivReader();

    virtual VyFilter::ConversionStatus read(RevaZivReaderContext *context = nullptr) = 0;

    /// The first one counts. Then the parser is at its end, and so is whatever reads.
    void raiseError(const QString &message, VyFilter::ConversionStatus status = VyFilter::StatusWrongElement);
    VyFilter::ConversionStatus failure() const; ///< `StatusOk` if there was none.
    void clear(); ///< Before another part.
    static const char constAuto[];

protected:
    // These look at the current token only and say what they miss.
    bool expectEl(const char *qualifiedName);
    bool expectElEnd(const char *qualifiedName);
    bool expectNS(const char *uri);
    void raiseNSNotFoundError(const char *uri);

    /// The start of a part, up to its root element, which must have this name and namespace.
    bool startPart(const char *qualifiedName, const char *uri);

    bool readBooleanAttr(const char *name, bool defaultValue = false) const;
    bool requireAttribute(const QXmlStreamAttributes &attributes, const char *name); ///< False after a message.

    void addManifestEntryForFile(const QString &path);
    /// Copies a picture of the package and gives its name in the result. A document is worth more than one of its
    /// pictures: there is no name when it is missing or damaged; only a full disk is a failure.
    QString copyPicture(RevaZivImport &import, const QString &source);
    /// Gives the name of an embedded file in the result; none when the file is missing.
    QString copyObject(RevaZivImport &import, const QString &source);

    /**
     * Reads the element that the parser stands on, to its end. `readChild` is called at the start of every
     * child; what it leaves unread is passed over, whatever it is. If it gives a status, nobody looks at that:
     * who fails has to raise an error.
     */
    template<class ReadChild>
    VyFilter::ConversionStatus readElement(const QByteArray &qualifiedName, ReadChild readChild);
    /// Has one of `readers` read the element that the parser stands on; one that none of them knows is left unread.
    template<class Reader, std::size_t count>
    VyFilter::ConversionStatus readBy(const ElementReader<Reader> (&readers)[count]);
    bool isElement(const char *qualified) const { return qualifiedName() == QLatin1String(qualified); }

private:
    QString copyFile(RevaZivImport &import, const QString &source, const QString &folder);

    VyFilter::ConversionStatus m_failure = VyFilter::StatusWrongElement; ///< What an error means, the parser's own too.
};

template<class ReadChild>
VyFilter::ConversionStatus RevaZivReader::readElement(const QByteArray &qualifiedName, ReadChild readChild)
{
    if (!expectEl(qualifiedName.constData()))
        return failure();
    while (!atEnd()) {
        readNext();
        if (isEndElement())
            break;
        if (!isStartElement())
            continue;
        readChild();
        if (isStartElement())
            skipCurrentElement();
    }
    expectElEnd(qualifiedName.constData());
    return failure();
}

template<class Reader, std::size_t count>
VyFilter::ConversionStatus RevaZivReader::readBy(const ElementReader<Reader> (&readers)[count])
{
    for (const ElementReader<Reader> &reader : readers) {
        if (!isElement(reader.element))
            continue;
        if (reader.read)
            return (static_cast<Reader *>(this)->*reader.read)();
        (static_cast<Reader *>(this)->*reader.look)();
        break;
    }
    return VyFilter::StatusOk;
}

/// What all readers that write text and drawings have in common: the styles they are just putting together.
class RevaZivCommonReader : public RevaZivReader
{
public:
    explicit RevaZivCommonReader(VyOdfWriters *writers);
    ~RevaZivCommonReader() override;

protected:
    VyXmlWriter *m_bodyWriter;
    VyGenStyles *m_mainStyles;
    VyGenStyle m_currentParagraphStyle, m_currentTextStyle, m_currentListStyle;
    Utils::ParagraphBulletProperties m_currentBulletProperties;
    bool m_moveToStylesXml = false;

    VyGenStyle *m_currentDrawStyle; ///< Never null: below the pushed ones lies an empty graphic style.
    void pushCurrentDrawStyle(VyGenStyle *owned);
    /// For a shape that may be the member of a group: text would shine through those that don't say where they lie themselves.
    void startShapeStyle();
    void popCurrentDrawStyle();

private:
    std::vector<std::unique_ptr<VyGenStyle>> m_drawStyles;
};
}
