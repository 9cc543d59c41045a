// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LettrelGraphicsHandler.h"

#include "Conversion.h"
#include "LettrelTextHandler.h"

#include <LittleEndianInputStream.h>
#include <ParseErrors.h>
#include <QBuffer>
#include <QDebug>
#include <ShapeStyle.h>
#include <ShapeType.h>
#include <VyGenStyles.h>
#include <VyOdf.h>
#include <VyStore.h>
#include <VyXmlWriter.h>
#include <Writer.h>

using namespace WordBin;

namespace
{
// The drawings are measured in twips, and the writers scale them by this: 1440 twips give 25.4 mm.
constexpr double millimetresPerTwip = 25.4 / 1440;
constexpr int deepestNesting = 100; // of groups and of text boxes in text boxes
constexpr int aboveFloating = 100000; // what stands in the line isn't covered by what lies behind the text
constexpr quint16 linkAlone = 0x5E, linkedPicture = 0x66;
constexpr quint32 noDelay = 0xFFFFFFFF;

/// The part of a stream from `offset` on, as a reader of records wants it.
class StreamPart
{
public:
    // The bytes aren't copied, so the stream has to outlive this object. A length that reaches
    // beyond the end is cut there, and an offset at or behind the end gives an empty part.
    StreamPart(const QByteArray &stream, qint64 offset, qint64 length)
        : m_data(offset < stream.size() ? QByteArray::fromRawData(stream.constData() + offset, int(qMin(length, stream.size() - offset))) : QByteArray())
        , m_buffer(&m_data)
    {
        m_buffer.open(QIODevice::ReadOnly);
    }
    QIODevice *device() { return &m_buffer; }

private:
    // The buffer keeps a pointer to this array, which therefore has to be declared, and so made,
    // before it.
    QByteArray m_data;
    QBuffer m_buffer;
};

QRectF rectOf(const Word97::FSPA &place)
{
    return QRectF(QPointF(place.xaLeft, place.yaTop), QPointF(place.xaRight, place.yaBottom));
}

/// Where a picture stands that begins at the line's foot, or is raised or lowered, as the equations in a text are.
QRectF rectInLine(const QSizeF &size, const PictureData &data)
{
    constexpr int twipsPerHalfPoint = 10;
    // Upwards is negative. A height of 400 twips with hpsPos 6 gives -400 - 60 = -460, so the
    // lower edge is 60 twips, or three points, above the line's foot. With hpsPos 0 the top is
    // simply at 0.
    return QRectF(QPointF(0, data.hpsPos == 0 ? 0 : -size.height() - data.hpsPos * twipsPerHalfPoint), size);
}

/// Drawings that stand in the line are kept as floating ones behind a picture that only takes the space.
void putIntoLine(PlacedDrawing &drawing, const MSO::OfficeArtSpContainer &shape)
{
    if (!ShapeStyle(nullptr, nullptr, &shape).fPseudoInline())
        return;
    // Without a place on the page the drawing counts as standing in the line, which writeGroup()
    // also goes by. The rectangle keeps its size and loses only its position.
    drawing.floating = nullptr;
    drawing.rect.moveTo(0, 0);
    drawing.zIndex = aboveFloating;
}

/// The lower half of an identifier counts linked boxes. That of no box gives a number beyond all.
uint textBoxIndex(quint32 identifier)
{
    // The upper half counts from one: 0x00030000 gives 2. An upper half of 0 wraps around to the
    // largest uint.
    return (identifier >> 16) - 1;
}

const MSO::OfficeArtSpContainer *ownShape(const MSO::OfficeArtSpgrContainer &group)
{
    // The first member of a group is the shape of the group itself, with its identifier,
    // properties and coordinates. That is why the loops over members begin at 1. A group that is
    // empty or begins with something else gives null.
    return group.rgfb.isEmpty() ? nullptr : MSO::as<MSO::OfficeArtSpContainer>(group.rgfb.first().anon);
}

LettrelGraphicsHandler::Relations relationsOf(const MSO::OfficeArtSpContainer &shape)
{
    const auto horizontal = findProperty<MSO::PosRelH>(shape);
    const auto vertical = findProperty<MSO::PosRelV>(shape);
    // The -1 keeps a relation that the shape doesn't mention apart from one that is stored as 0.
    return {horizontal ? int(horizontal->posRelH) : -1, vertical ? int(vertical->posRelV) : -1};
}

bool canBeFrame(const MSO::OfficeArtSpContainer &shape)
{
    const ShapeStyle style(nullptr, nullptr, &shape);
    // A turned rectangle or one with another text flow passes only if a writing mode can express
    // the turn.
    const bool isUpright = rotationDegrees(toDouble(style.rotation())) == 0 && style.txflTextFlow() == 0;
    return shape.shapeProp.rh.recInstance == ShapeType::Rectangle && (isUpright || writingModeOfTurned(style));
}

/// Of a watermark across the page Word stores the square around it: the letters tell how high it is.
PlacedDrawing asHighAsItsLetters(PlacedDrawing drawing, const ShapeStyle &shape)
{
    constexpr double letterWidth = 0.56; // in heights
    const QString wordArt = shape.gtextUNICODE();
    // Rotations by multiples of 90 degrees, 0 among them, keep the stored rectangle.
    if (wordArt.isEmpty() || rotationDegrees(toDouble(shape.rotation())) % 90 == 0)
        return drawing;
    // Five letters in a square of 5000 twips give 5000 / (0.56 * 5), about 1786. The minimum sees
    // to it that the rectangle can shrink but not grow.
    const double height = qMin(drawing.rect.height(), drawing.rect.width() / (letterWidth * wordArt.size()));
    // The middle stays where it was, because the drawing is turned around it.
    drawing.rect = QRectF(drawing.rect.x(), drawing.rect.center().y() - height / 2, drawing.rect.width(), height);
    return drawing;
}

/// Some programs name the text of a shape only among its properties.
MSO::OfficeArtSpContainer withTextBox(MSO::OfficeArtSpContainer shape)
{
    const auto text = findProperty<MSO::ITxid>(shape);
    // A text box that the shape has already wins over the property.
    if (shape.clientTextbox || !text)
        return shape;
    const MSO::Shared<MSO::DocOfficeArtClientTextBox> box(new MSO::DocOfficeArtClientTextBox);
    box->clientdata = text->iTxid;
    // The shape is a copy that gets a new box here, so the one in the drawing's records stays as
    // it was read.
    shape.clientTextbox = new MSO::OfficeArtClientTextBox;
    shape.clientTextbox->anon = box;
    return shape;
}
}

LettrelGraphicsHandler::LettrelGraphicsHandler(Document &document, const WordStreams &streams, const OdfOutput &output)
    : m_document(document)
    , m_streams(streams)
    , m_output(output)
{
    // This has to come first, since the list of pictures is part of the drawing group that it
    // reads.
    readDrawings();
    storePictures();
}

LettrelGraphicsHandler::~LettrelGraphicsHandler() = default;

void LettrelGraphicsHandler::readDrawings()
{
    const Word97::FIB &fib = m_document.parser().fib();
    // Without this the members keep their empty state, which the later methods check for.
    if (fib.lcbDggInfo == 0)
        return;
    StreamPart part(m_streams.tables, fib.fcDggInfo, fib.lcbDggInfo);
    LittleEndianInputStream in(part.device());
    try {
        MSO::parse(in, m_drawingGroup);
        while (in.bytesLeft() > 0) {
            // One byte stands before each drawing and tells whether it belongs to the headers or
            // to the body.
            const bool isHeader = in.readUInt8() != 0;
            auto &drawing = isHeader ? m_headerDrawing : m_bodyDrawing;
            // The container is set before it is parsed, so after an error it can exist without its
            // contents. Those who use it therefore check its shape or groupShape as well.
            drawing = QSharedPointer<MSO::OfficeArtDgContainer>::create();
            MSO::parse(in, *drawing);
        }
    } catch (const IOException &error) {
        qWarning().noquote() << "Some drawings of the document can't be read:" << error.msg;
    }
}

void LettrelGraphicsHandler::storePictures()
{
    if (!m_drawingGroup.blipStore)
        return;
    // Most pictures lie in the stream of the text, the drawings tell only where.
    for (MSO::OfficeArtBStoreContainerFileBlock &block : m_drawingGroup.blipStore->rgfb) {
        auto *entry = MSO::as<MSO::OfficeArtFBSE>(block.anon);
        // There is nothing to fetch if the picture lies in the entry already, if no place is given
        // for it, or if nothing refers to it.
        if (!entry || entry->embeddedBlip || entry->foDelay == noDelay || entry->cRef == 0)
            continue;
        // The length of the picture isn't known here. The size of the whole stream serves as an
        // upper limit, which StreamPart cuts at the end.
        StreamPart part(m_streams.text, entry->foDelay, m_streams.text.size());
        LittleEndianInputStream in(part.device());
        const MSO::Shared<MSO::OfficeArtBlip> picture(new MSO::OfficeArtBlip);
        try {
            MSO::parse(in, *picture);
            // The picture is attached only once it has been parsed completely, so an entry whose
            // picture can't be read stays without one and the loop goes on.
            entry->embeddedBlip = picture;
        } catch (const IOException &error) {
            qWarning().noquote() << "A picture of the document can't be read:" << error.msg;
        }
    }
    m_output.store.enterDirectory(QStringLiteral("Pictures"));
    // This comes after the loop so that the pictures fetched there are stored too. The names are
    // relative to the directory, and picturePath() puts "Pictures/" before them.
    m_pictures = storeBlipPictures(&m_output.store, &m_output.manifest, &m_drawingGroup.blipStore->rgfb);
    m_output.store.leaveDirectory();
}

QString LettrelGraphicsHandler::pageColor() const
{
    // The shape that stands beside the group of the drawing, and not within it, is the background
    // of the pages.
    if (!m_bodyDrawing || !m_bodyDrawing->shape)
        return QString();
    constexpr quint32 solid = 0;
    const ShapeStyle style(&m_drawingGroup, nullptr, m_bodyDrawing->shape.data());
    const MSO::OfficeArtCOLORREF color = style.fillColor();
    const QColor rgb(color.red, color.green, color.blue);
    // White gives an empty string like a page that isn't filled, so the caller needs no case of
    // its own for it.
    const bool isColored = style.fFilled() && style.fillType() == solid && rgb != Qt::white;
    return isColored ? rgb.name() : QString();
}

QString LettrelGraphicsHandler::pagePicture() const
{
    if (!m_bodyDrawing || !m_bodyDrawing->shape)
        return QString();
    constexpr quint32 firstPictureFill = 1, lastPictureFill = 3;
    const ShapeStyle style(&m_drawingGroup, nullptr, m_bodyDrawing->shape.data());
    const bool hasPicture = style.fFilled() && style.fillType() >= firstPictureFill && style.fillType() <= lastPictureFill;
    // A fill whose picture wasn't stored gives an empty path too.
    return hasPicture ? picturePath(style.fillBlip(), nullptr) : QString();
}

QString LettrelGraphicsHandler::picturePath(quint32 pib, QSizeF *size) const
{
    // An unknown picture gives an empty entry, hence an empty path. The size is set in that case
    // as well, so callers have to go by the path.
    const StoredPicture picture = m_pictures.value(pictureIdOfPib(m_drawingGroup, pib));
    if (size)
        *size = picture.size;
    return picture.name.isEmpty() ? QString() : "Pictures/" + picture.name;
}

QString LettrelGraphicsHandler::storePicture(const QImage &picture)
{
    // The colons are needed: without them the name would mean this method and not the function
    // outside the class.
    return ::storePicture(picture, m_output.store, &m_output.manifest);
}

QString LettrelGraphicsHandler::picturePath(const QString &name, QSizeF *size) const
{
    // The names are those that storeInlinePictures() returned, which also noted the sizes. For
    // another name the size is an invalid QSizeF, while the path is built without a check.
    if (size)
        *size = m_pictureSizes.value(name);
    return "Pictures/" + name;
}

/// Stores the file of an embedded object when its picture comes; one that nothing shows isn't needed.
QString LettrelGraphicsHandler::objectPath(quint32 number)
{
    const QByteArray file = m_streams.objects.value(number).file;
    if (file.isEmpty())
        return QString();
    const QString path = QStringLiteral("Object %1").arg(number);
    // Several pictures can show the same object. The file and its manifest entry are written for
    // the first, the others only get the path.
    if (!m_storedObjects.contains(number) && m_output.store.open(path)) {
        m_output.store.write(file);
        m_output.store.close();
        m_output.manifest.addManifestEntry(path, QString::fromLatin1(VyOdf::objectMimeType));
        m_storedObjects.insert(number);
    }
    return path;
}

void LettrelGraphicsHandler::write(VyXmlWriter &writer, unsigned globalCP, const PictureData *picture)
{
    // A picture with a head stands in the line, one without a head shows an embedded object, and
    // no picture at all means a floating drawing that is anchored at this position.
    if (picture && !picture->picf)
        writeObject(writer, *picture);
    else if (picture)
        writeInline(writer, *picture);
    else
        writeFloating(writer, globalCP);
}

// Pictures in the line

QString LettrelGraphicsHandler::storeInlinePictures(const MSO::OfficeArtInlineSpContainer &container)
{
    QString name;
    m_output.store.enterDirectory(QStringLiteral("Pictures"));
    for (const MSO::OfficeArtBStoreContainerFileBlock &block : container.rgfb) {
        identifyPicture(block);
        const auto *entry = MSO::as<MSO::OfficeArtFBSE>(block.anon);
        // A picture that was stored before, from the drawings or from an earlier place in the
        // text, is found by its identifier and not stored again.
        StoredPicture picture = entry ? m_pictures.value(entry->rgbUid) : StoredPicture();
        if (picture.name.isEmpty()) {
            picture = writePicture(block, &m_output.store);
            // A block without a usable picture is passed over and leaves the name of an earlier
            // one in force.
            if (picture.name.isEmpty())
                continue;
            m_output.manifest.addManifestEntry("Pictures/" + picture.name, picture.mimetype);
            m_pictures.insert(picture.uid, picture);
        }
        // The last picture of the container wins, and without any the name stays empty.
        name = picture.name;
        // This is noted for pictures found again as well, since picturePath() looks up sizes by
        // name and those stored at the start aren't in that map yet.
        m_pictureSizes.insert(name, picture.size);
    }
    m_output.store.leaveDirectory();
    return name;
}

namespace
{
struct InlineShape {
    MSO::OfficeArtInlineSpContainer container;
    bool isRead = false;
    QString linkedFile;
};

InlineShape readInlineShape(const QByteArray &data, const PictureData &picture)
{
    InlineShape shape;
    const Word97::PICF &head = *picture.picf;
    // The head counts in lcb but isn't part of what is read here, so its length is taken off.
    StreamPart part(data, picture.fcPic, qint64(head.lcb) - head.cbHeader);
    LittleEndianInputStream in(part.device());
    // An error ends the reading quietly. What came before it is kept, such as the name of a linked
    // file, and isRead stays false if the container is incomplete.
    try {
        // The name, with its length in one byte before it, precedes the container. It has to be
        // read first or the parser would begin in the middle of it.
        if (head.mfp.mm == linkedPicture || head.mfp.mm == linkAlone) {
            QByteArray name(in.readUInt8(), 0);
            in.readBytes(name);
            shape.linkedFile = QString::fromLatin1(name);
        }
        if (head.mfp.mm != linkAlone) { // many hold the picture as well
            MSO::parse(in, shape.container);
            shape.isRead = true;
        }
    } catch (const IOException &) {
    }
    return shape;
}
}

QString LettrelGraphicsHandler::handleInlineObject(const PictureData &data, bool)
{
    // The picture is only stored here, nothing goes into the text. The name can be turned into a
    // path and a size with picturePath().
    return storeInlinePictures(readInlineShape(m_streams.data, data).container);
}

void LettrelGraphicsHandler::writeInline(VyXmlWriter &xml, const PictureData &data)
{
    const InlineShape inlineShape = readInlineShape(m_streams.data, data);
    const MSO::OfficeArtSpContainer &shape = inlineShape.container.shape;
    // The shape means something only when the container was read, so isRead is asked first here
    // and below.
    if (inlineShape.isRead && ShapeStyle(nullptr, nullptr, &shape).fPseudoInline())
        return; // the space of a drawing that is there already
    const Word97::PICF &head = *data.picf;
    PlacedDrawing drawing;
    // The scale is in thousandths: 3000 twips with 1000 cut off at a scale of 500 give 2000 * 500
    // / 1000 = 1000. A cut as large as the whole or larger is ignored, so that no size becomes
    // zero or negative by it.
    const auto shown = [](int whole, int cutOff, int scale) { return (cutOff < whole ? whole - cutOff : whole) * scale / 1000.0; };
    drawing.rect = rectInLine(QSizeF(shown(head.dxaGoal, head.dxaCrop, head.mx), shown(head.dyaGoal, head.dyaCrop, head.my)), data);
    drawing.inlinePicture = storeInlinePictures(inlineShape.container);
    drawing.linkedFile = inlineShape.linkedFile;
    drawing.inlineHead = &head;
    drawing.object = data.object;
    drawing.zIndex = aboveFloating;

    Writer out(xml, m_output.styles, m_document.text().isInStylesDotXml());
    out.xScale = out.yScale = millimetresPerTwip;
    // A picture frame without a stored picture has nothing to draw but a link or an empty space,
    // and the same goes for a shape that wasn't read. Other shapes are drawn even without a
    // picture.
    if (drawing.inlinePicture.isEmpty() && (!inlineShape.isRead || shape.shapeProp.rh.recInstance == ShapeType::PictureFrame))
        writePlainPicture(drawing, out);
    else
        writeShape(shape, drawing, out);
}

void LettrelGraphicsHandler::writeObject(VyXmlWriter &xml, const PictureData &data)
{
    const EmbeddedObject object = m_streams.objects.value(data.object);
    // Objects that don't keep a picture with themselves write nothing here.
    if (object.metafile.isEmpty())
        return;
    PlacedDrawing drawing;
    drawing.object = data.object;
    drawing.rect = rectInLine(object.size, data);
    drawing.zIndex = aboveFloating;
    // The number keeps the names of different objects apart. The client of the drawing finds the
    // picture by this name, just as it does with those from storeInlinePictures().
    drawing.inlinePicture = QStringLiteral("object%1.wmf").arg(data.object);
    const QString path = picturePath(drawing.inlinePicture, nullptr);
    // The file is stored before anything is written into the text, so that a failure leaves no
    // frame that points to nothing.
    if (!m_output.store.open(path))
        return;
    m_output.store.write(object.metafile);
    m_output.store.close();
    m_output.manifest.addManifestEntry(path, QStringLiteral("image/x-wmf"));

    Writer out(xml, m_output.styles, m_document.text().isInStylesDotXml());
    out.xScale = out.yScale = millimetresPerTwip;
    writePlainPicture(drawing, out);
}

/// Without a picture it keeps the space of one that is elsewhere, or that of a canvas.
void LettrelGraphicsHandler::writePlainPicture(const PlacedDrawing &drawing, Writer &out)
{
    DrawClient client(*this, drawing);
    VyGenStyle style = client.newGraphicStyle(nullptr, nullptr, ShapeStyle(nullptr, nullptr, nullptr), out);
    // With neither line nor fill the rectangle that only keeps a space can't be seen.
    style.addProperty("draw:stroke", "none");
    style.addProperty("draw:fill", "none");
    VyXmlWriter &xml = *out.xmlOut;
    const bool hasPicture = !drawing.inlinePicture.isEmpty() || !drawing.linkedFile.isEmpty();
    xml.startElement(hasPicture ? "draw:frame" : "draw:rect");
    client.insertGraphicStyle(nullptr, nullptr, style, out);
    // Only a frame is raised or lowered in its line.
    if (hasPicture)
        xml.addAttribute("svg:y", formatMillimetres(out.scaledY(drawing.rect.y())));
    xml.addAttribute("svg:width", formatMillimetres(out.scaledWidth(drawing.rect.width())));
    xml.addAttribute("svg:height", formatMillimetres(out.scaledHeight(drawing.rect.height())));
    // A stored picture goes before a link to a file, which is used only when there is none.
    if (hasPicture)
        ODrawToOdf::writePicture(drawing.inlinePicture.isEmpty() ? VyOdf::linkToFile(drawing.linkedFile) : client.pictureStorePath(0, nullptr), client.objectPath(0), xml);
    xml.endElement();
}

// Floating drawings

void LettrelGraphicsHandler::writeFloating(VyXmlWriter &xml, unsigned globalCP)
{
    const Drawings *places = m_document.parser().drawings();
    const Word97::FIB &fib = m_document.parser().fib();
    const bool isHeader = m_document.text().isInStylesDotXml();
    const FspaTable *table = !places ? nullptr : (isHeader ? places->header : places->body);
    const auto &container = isHeader ? m_headerDrawing : m_bodyDrawing;
    // Places in headers are counted from the start of the header text, which follows the body and
    // the footnotes. With 5000 and 200 characters in those, position 5210 is looked up as 10.
    const quint32 base = isHeader ? fib.ccpText + fib.ccpFtn : 0;
    // The position has to match an anchor exactly. No table and no match both give -1.
    const int index = table ? table->startCP.indexOf(globalCP - base) : -1;
    if (index < 0 || index >= table->fspa.size() || !container || !container->groupShape)
        return;

    const Word97::FSPA &place = table->fspa[index];
    PlacedDrawing drawing;
    drawing.floating = &place;
    drawing.rect = rectOf(place);
    // This is where the counting starts: writeShapeWithId() adds to it for what lies beneath the
    // drawing.
    drawing.zIndex = 1;
    drawing.isInCell = m_document.text().isInCell();
    Writer out(xml, m_output.styles, isHeader);
    out.xScale = out.yScale = millimetresPerTwip;
    writeShapeWithId(*container->groupShape, drawing, out, 0);
}

bool LettrelGraphicsHandler::writeShapeWithId(const MSO::OfficeArtSpgrContainer &group, PlacedDrawing &drawing, Writer &out, int depth)
{
    const quint32 spid = drawing.floating->spid;
    // Only direct members of the group are compared, and an inner group by its own shape. A shape
    // deep inside is written along with its group and has no anchor of its own.
    for (int i = 1; i < group.rgfb.size() && depth < deepestNesting; ++i) {
        const auto &member = group.rgfb[i].anon;
        if (const auto *shape = MSO::as<MSO::OfficeArtSpContainer>(member)) {
            if (shape->shapeProp.spid == spid) {
                // This has to come before the writing, which goes by the changed place and order.
                putIntoLine(drawing, *shape);
                writeShape(*shape, drawing, out);
                return true;
            }
            ++drawing.zIndex;
        } else if (const auto *inner = MSO::as<MSO::OfficeArtSpgrContainer>(member)) {
            const MSO::OfficeArtSpContainer *own = ownShape(*inner);
            if (own && own->shapeProp.spid == spid) {
                putIntoLine(drawing, *own);
                writeGroup(*inner, drawing, out, depth);
                return true;
            }
            // A group takes as many places as it has entries. After one shape and a group of four
            // entries the next drawing gets 1 + 1 + 4 = 6.
            drawing.zIndex += inner->rgfb.size();
        }
    }
    return false;
}

void LettrelGraphicsHandler::writeShape(const MSO::OfficeArtSpContainer &shape, const PlacedDrawing &drawing, Writer &out)
{
    // The client asks for these while the shape is written, so they have to be set before it
    // starts.
    m_relations = relationsOf(shape);
    // Rules have a width and an alignment that depend on the line, which the general way of
    // drawing doesn't get from here.
    if (shape.shapeProp.rh.recInstance == ShapeType::Rectangle && ShapeStyle(nullptr, nullptr, &shape).fHorizRule()) {
        writeHorizontalRule(shape, drawing, out);
        return;
    }
    // The kind of the shape may be changed below, so this works on a copy.
    MSO::OfficeArtSpContainer withText = withTextBox(shape);
    // Within a group the shape keeps its kind, and so does one whose form or rotation a frame
    // can't show.
    if (withText.clientTextbox && !drawing.isInGroup && canBeFrame(shape))
        withText.shapeProp.rh.recInstance = ShapeType::TextBox; // which can hold fields, notes, pictures and tables
    const PlacedDrawing placed = asHighAsItsLetters(drawing, ShapeStyle(nullptr, nullptr, &shape));
    DrawClient client(*this, placed);
    ODrawToOdf(&client).processDrawingObject(withText, out);
}

void LettrelGraphicsHandler::writeGroup(const MSO::OfficeArtSpgrContainer &group, PlacedDrawing drawing, Writer &out, int depth)
{
    const MSO::OfficeArtSpContainer *own = ownShape(group);
    // A group needs its own shape and at least one member, or there is nothing to draw. The depth
    // ends the recursion through writeGroup().
    if (!own || group.rgfb.size() < 2 || depth >= deepestNesting)
        return;
    m_relations = relationsOf(*own);
    const ShapeStyle style(nullptr, nullptr, own);
    DrawClient client(*this, drawing);
    const QRectF outer = ODrawToOdf(&client).shapeRect(*own);
    // Members are placed in coordinates of the group, so they get a writer of their own, while the
    // group's element is still written with the outer one.
    Writer inner = out;
    if (const auto &coordinates = own->shapeGroup) {
        const QRectF area(QPointF(coordinates->xLeft, coordinates->yTop), QPointF(coordinates->xRight, coordinates->yBottom));
        // An empty area has no scale that could be derived from it, so the members then keep that
        // of the outer writer.
        if (!area.isEmpty())
            inner = out.mappedInto(outer, area, toDouble(style.rotation()), own->shapeProp.fFlipH, own->shapeProp.fFlipV);
    }

    out.xmlOut->startElement("draw:g");
    VyGenStyle groupStyle = client.newGraphicStyle(nullptr, nullptr, style, out);
    // The attributes have to be written before the first member begins an element. The style also
    // has to be complete by then, because the members overwrite m_relations.
    client.insertGraphicStyle(nullptr, nullptr, groupStyle, out);
    ODrawToOdf::hideIfHidden(*own, *out.xmlOut);
    // This is set after the style of the group is made, so that it counts for the members and not
    // for an outermost group itself. The drawing is a copy, so the caller doesn't see the change.
    drawing.isInGroup = true;
    // The members take over how the group as a whole lies to the text.
    drawing.runThrough = groupStyle.property("style:run-through", VyGenStyle::GraphicType);
    // Only the outermost group in a line gets this, as a floating one has its own place and inner
    // ones lie on the same canvas.
    if (!drawing.floating && depth == 0)
        writePlainPicture(drawing, out); // the canvas, which is larger than what is drawn on it
    for (int i = 1; i < group.rgfb.size(); ++i) {
        const auto &member = group.rgfb[i].anon;
        if (const auto *shape = MSO::as<MSO::OfficeArtSpContainer>(member))
            writeShape(*shape, drawing, inner);
        else if (const auto *nested = MSO::as<MSO::OfficeArtSpgrContainer>(member))
            writeGroup(*nested, drawing, inner, depth + 1);
    }
    out.xmlOut->endElement();
}

void LettrelGraphicsHandler::writeHorizontalRule(const MSO::OfficeArtSpContainer &shape, const PlacedDrawing &drawing, Writer &out)
{
    constexpr const char *alignments[] = {"left", "center", "right"};
    const ShapeStyle rule(&m_drawingGroup, nullptr, &shape);
    const double lineWidth = m_document.text().lineWidth() / 1440.0; // all in inches
    // The share is in thousandths and goes before the fixed width: 500 on a line of 6.5 inches
    // gives 3.25 inches.
    const double width = rule.pctHR() > 0 ? lineWidth * rule.pctHR() / 1000.0 : rule.dxWidthHR() / 1440.0;
    const quint32 alignment = rule.alignHR();
    // QString::number() writes a point whatever the locale, as the attributes need it.
    const auto inches = [](double length) { return QString::number(length, 'f', 6) + "in"; };

    DrawClient client(*this, drawing);
    VyGenStyle style = client.newGraphicStyle(nullptr, nullptr, rule, out);
    ODrawToOdf(&client).fillGraphicProperties(style, rule, *out.stylesOut);
    // An alignment outside the table counts as left, and so it does for svg:x below.
    style.addProperty("draw:textarea-horizontal-align", alignment < std::size(alignments) ? alignments[alignment] : "left");
    style.addProperty("draw:textarea-vertical-align", "top");
    style.addProperty("draw:shadow", "hidden"); // it would be a second line

    VyXmlWriter &xml = *out.xmlOut;
    xml.startElement("draw:custom-shape");
    client.insertGraphicStyle(nullptr, nullptr, style, out);
    xml.addAttribute("svg:height", inches(rule.dxHeightHR() / 1440.0));
    xml.addAttribute("svg:width", inches(width));
    // With the 3.25 inches on a line of 6.5, a centred rule begins at (6.5 - 3.25) / 2 = 1.625 and
    // one at the right at 3.25.
    xml.addAttribute("svg:x", inches(alignment == 1 ? (lineWidth - width) / 2 : (alignment == 2 ? lineWidth - width : 0)));
    xml.startElement("draw:enhanced-geometry");
    xml.addAttribute("svg:viewBox", "0 0 21600 21600");
    xml.addAttribute("draw:type", "rectangle");
    // The path goes once around the view box, so the rule fills exactly the width and height given
    // above.
    xml.addAttribute("draw:enhanced-path", "M 0 0 L 21600 0 21600 21600 0 21600 0 0 Z N");
    xml.endElement();
    xml.endElement();
}

quint32 LettrelGraphicsHandler::objectInTextBox(quint32 identifier) const
{
    // Body and headers number their text boxes separately, so the index needs to be told which of
    // them is meant.
    return m_document.parser().objectInTextBox(textBoxIndex(identifier), m_document.text().isInStylesDotXml());
}

void LettrelGraphicsHandler::writeTextBox(VyXmlWriter &writer, quint32 identifier, bool isFrame)
{
    const uint index = textBoxIndex(identifier);
    // A text box can contain shapes with text boxes, which lead back to here. Beyond the limit the
    // inner text is left out.
    if (m_openTextBoxes >= deepestNesting)
        return;
    const bool isHeader = m_document.text().isInStylesDotXml();
    // Shapes inside the text box set m_relations to their own. The outer shape isn't finished yet,
    // so its relations are kept here and put back at the end.
    const Relations relations = m_relations;
    ++m_openTextBoxes;
    {
        // This object isn't used by name, it counts by its lifetime: the text handler writes into
        // the box until the block ends, which has to be after the parsing and before the outer
        // state returns.
        const NestedText nested(m_document.text(), writer, isFrame ? NestedText::Box : NestedText::Shape);
        m_document.parser().parseTextBox(index, isHeader);
    }
    --m_openTextBoxes;
    m_relations = relations;
}
