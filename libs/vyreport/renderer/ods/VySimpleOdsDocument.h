// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QFile>
#include <QStringList>
#include <QVector>

class VyOdfWriteStore;
class VyXmlWriter;

/// A spreadsheet of nothing but texts.
class VySimpleOdsDocument
{
public:
    /// The lines of each cell, row by row.
    struct Sheet {
        QString name;
        QVector<QVector<QStringList>> rows;
        QVector<qreal> columnWidths = {}; ///< In points; the columns behind have the usual one.
    };

    void addSheet(const Sheet &sheet) { m_sheets << sheet; }
    QFile::FileError saveDocument(const QString &path) const;

private:
    bool createContent(VyOdfWriteStore &store) const;
    void saveColumnStyles(VyXmlWriter &writer) const;
    void saveSheet(int sheet, VyXmlWriter &writer) const;

    QVector<Sheet> m_sheets;
};
