// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QFile>
#include <QHash>

class ORODocument;
class OROLine;
class OROPrimitive;
class ORORect;
class OROTextBox;
class VyGenStyle;
class VyGenStyles;
class VyOdfWriteStore;
class VyStore;
class VyXmlWriter;

/**
 * A text document that looks like the report on paper.
 *
 * Each page is a paragraph; what lies on it are frames that are anchored to the page.
 */
class VyOdtFramesReportDocument
{
public:
    explicit VyOdtFramesReportDocument(const ORODocument &report);

    QFile::FileError saveDocument(const QString &path);

private:
    void createStyles(VyGenStyles &styles) const;
    bool createContent(VyOdfWriteStore &store, VyGenStyles &styles);

    // Each writes one thing and the style that it needs.
    void writePrimitive(const OROPrimitive &primitive, VyXmlWriter &body, VyGenStyles &styles);
    void writeTextBox(const OROTextBox &box, VyXmlWriter &body, VyGenStyles &styles);
    void writeLine(const OROLine &line, VyXmlWriter &body, VyGenStyles &styles);
    void writeBackground(const ORORect &rect, VyXmlWriter &body, VyGenStyles &styles);
    void writePicture(const OROPrimitive &primitive, VyXmlWriter &body, VyGenStyles &styles);

    /// With name, anchor and style; remains open.
    void startShape(const char *element, const OROPrimitive &primitive, const QString &styleName, VyXmlWriter &body);
    /// The path of the picture in the package; empty if there is none. Equal ones are stored once.
    QString savePicture(const QImage &picture);

    const ORODocument &m_report;
    VyStore *m_store = nullptr; // while it is being saved, as the next one
    VyXmlWriter *m_manifest = nullptr;
    int m_lastId = 0;
    QHash<qint64, QString> m_pictures; // by their keys
};
