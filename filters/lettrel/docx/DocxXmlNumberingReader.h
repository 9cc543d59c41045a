// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxXmlDocumentReader.h"

/// Reads the definitions of numbered and bulleted lists.
class DocxXmlNumberingReader : public DocxXmlDocumentReader
{
public:
    explicit DocxXmlNumberingReader(VyOdfWriters *writers);
    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

private:
    using Level = DocxListLevel;

    Status read_abstractNum();
    Status read_num();
    Status read_numPicBullet();
    Status read_lvlOverride(QList<Level> &levels);
    Status read_lvl(Level &level);
    Status readLevelIndent(Level &level);

    struct Definition {
        QList<Level> levels;
        QString styleLink; ///< The numbering style that it takes its levels from.
    };
    QMap<QString, Definition> m_definitions; ///< By abstract numbering id.
    QMap<QString, QString> m_styles; ///< The definition of each numbering style.
    QMap<QString, QString> m_pictureBullets; ///< By id: the picture in the output.
};
