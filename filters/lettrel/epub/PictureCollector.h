// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <memory>
#include <PictureLook.h>
#include <QHash>
#include <QSet>
#include <QSize>
#include <QVector>

class DrawingPainter;
class FileCollector;
class OdfParser;
class QPainter;
class VyXmlElement;

/// A picture as the pages refer to it; number 0 stands for none.
struct StoredPicture {
    int number = 0; ///< From 1, in the order stored.
    QString fileName; ///< Beside the pages.
    QSize size; ///< In pixels of its own.
    QString words; ///< In it, as far as they tell what it shows.
    QPoint topLeft; ///< Of a drawing, from the place where it is anchored.
};

/// Takes pictures out of the document into the book, each once, in a form that book readers show.
class PictureCollector
{
public:
    /// Old readers know no drawings, only pixels.
    enum Drawings {
        DrawingsAsSvg,
        DrawingsAsPng,
    };
    PictureCollector(OdfParser &document, FileCollector &collector, Drawings drawings);
    ~PictureCollector();

    /// Stores what is seen of the first one that can be read. `frame` is the size in pixels at which it stands in the text.
    StoredPicture store(const QVector<VyXmlElement> &images, const QSize &frame, const PictureLook &look);
    /// Lines and boxes that stand together; `frame` becomes their size.
    StoredPicture storeDrawing(const QVector<VyXmlElement> &shapes, QSize &frame);
    /// A sentence about pictures that could not be read; empty if there were none.
    QString loss() const;

private:
    struct Converted {
        QByteArray data;
        QByteArray mimeType;
        QSize size;
    };
    /// A chart, or a drawing that stands whole in the text.
    StoredPicture storeObject(const VyXmlElement &object, const QSize &frame);
    QString titlesIn(const QString &chart);
    StoredPicture storePainted(const QSize &size, const std::function<void(QPainter &)> &paint);
    StoredPicture storeFile(const QString &path, const QSize &frame, const PictureLook &look);
    StoredPicture storeData(const QByteArray &data, const QString &path, const QSize &frame, const PictureLook &look);
    QSize shapeOf(const QSize &frame) const;
    Converted convert(const QByteArray &data, const QSize &frame, const PictureLook &look) const;
    QString freeName(const QString &path, const Converted &picture);

    OdfParser &m_document;
    FileCollector &m_collector;
    Drawings m_drawings;
    std::unique_ptr<DrawingPainter> m_painter; // made for the first drawing
    QHash<QString, QVector<StoredPicture>> m_stored; // by path, or by what stands in the text itself, and look; each in the proportions of its frames
    QSet<QString> m_names;
    int m_count = 0;
    int m_missing = 0;
};
