// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Document.h"
#include "DrawClient.h"

#include <Pictures.h>
#include <records/OfficeArt.h>

class Writer;

/**
 * Writes pictures, text boxes and drawings into the text.
 *
 * All pictures that floating drawings may show are stored at the start, those that stand in the line when
 * they come.
 */
class LettrelGraphicsHandler : public WordBin::GraphicsHandler
{
public:
    LettrelGraphicsHandler(Document &document, const WordStreams &streams, const OdfOutput &output);
    ~LettrelGraphicsHandler() override;

    /// The colour of all pages; empty for white paper.
    QString pageColor() const;
    /// The picture that all pages show behind their text, as a path in the package.
    QString pagePicture() const;
    /// A floating drawing without a picture's head.
    void write(VyXmlWriter &writer, unsigned globalCP, const WordBin::PictureData *picture);

    QString handleInlineObject(const WordBin::PictureData &data, bool isBulletPicture) override;

    // For the client of the drawing that is being written:
    struct Relations {
        int horizontal = -1, vertical = -1;
    };
    Relations relations() const { return m_relations; } ///< What the shape itself says; -1 where it says nothing.
    const MSO::OfficeArtDggContainer *drawingGroup() const { return &m_drawingGroup; } ///< What shapes look like that say nothing themselves.
    QString picturePath(quint32 pib, QSizeF *size) const;
    QString picturePath(const QString &name, QSizeF *size) const;
    QString storePicture(const QImage &picture);
    QString objectPath(quint32 number);
    quint32 objectInTextBox(quint32 identifier) const;
    void writeTextBox(VyXmlWriter &writer, quint32 identifier, bool isFrame);

private:
    void readDrawings();
    void storePictures();
    QString storeInlinePictures(const MSO::OfficeArtInlineSpContainer &container);

    void writeInline(VyXmlWriter &writer, const WordBin::PictureData &data);
    void writeObject(VyXmlWriter &writer, const WordBin::PictureData &data);
    void writePlainPicture(const PlacedDrawing &drawing, Writer &out);
    void writeFloating(VyXmlWriter &writer, unsigned globalCP);
    bool writeShapeWithId(const MSO::OfficeArtSpgrContainer &group, PlacedDrawing &drawing, Writer &out, int depth);
    void writeShape(const MSO::OfficeArtSpContainer &shape, const PlacedDrawing &drawing, Writer &out);
    void writeGroup(const MSO::OfficeArtSpgrContainer &group, PlacedDrawing drawing, Writer &out, int depth);
    void writeHorizontalRule(const MSO::OfficeArtSpContainer &shape, const PlacedDrawing &drawing, Writer &out);

    Document &m_document;
    const WordStreams &m_streams;
    OdfOutput m_output;
    MSO::OfficeArtDggContainer m_drawingGroup;
    QSharedPointer<MSO::OfficeArtDgContainer> m_bodyDrawing, m_headerDrawing;
    StoredPictures m_pictures;
    QMap<QString, QSizeF> m_pictureSizes;
    QSet<quint32> m_storedObjects;
    Relations m_relations;
    int m_openTextBoxes = 0;
};
