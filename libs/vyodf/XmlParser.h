// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

#include <memory>

class QIODevice;
class VyXmlTree;

/// Why a text is no XML that can be read, and where.
struct XmlFault {
    QString message;
    int line = 0;
    int column = 0;
};

/// Null when the text can't be read. Of a large one the rows of tables are parsed on several threads.
std::shared_ptr<const VyXmlTree> parseXml(QIODevice &device, bool namespaces, bool stripWhitespace, const char *encoding, XmlFault &fault);

void setXmlLimits(int depth, qint64 treeBytes);
