// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "DrawingMLTheme.h"
#include "RevaZivImport.h"
#include "RevaZivRelationships.h"
#include "Units.h"
#include "Utils.h"

#include <KLocalizedString>

namespace REVAZIV
{
DrawingMLReader::DrawingMLReader(VyOdfWriters *writers)
    : RevaZivCommonReader(writers)
{
}

DrawingMLReader::~DrawingMLReader() = default;

QByteArray DrawingMLReader::shapeElement(const char *localName) const
{
    return QByteArray(m_inLockedCanvas ? "a" : shapePrefix()) + ':' + localName;
}

bool DrawingMLReader::isShapeElement(const char *localName) const
{
    return name() == QLatin1String(localName) && prefix() == QLatin1String(m_inLockedCanvas ? "a" : shapePrefix());
}

QString DrawingMLReader::attributeValueString(const QXmlStreamAttributes &attributes, const char *name)
{
    return attributes.value(QLatin1String(name)).toString();
}

bool DrawingMLReader::toLong(const QString &text, qint64 &value, const char *attribute)
{
    if (text.isEmpty())
        return true;
    bool ok = false;
    const qint64 number = text.toLongLong(&ok);
    if (ok)
        value = number;
    else
        raiseError(i18n("\"%1\" is no number (%2)", text, QString::fromLatin1(attribute)));
    return ok;
}

bool DrawingMLReader::toInt(const QString &text, int &value, const char *attribute)
{
    qint64 number = value;
    if (!toLong(text, number, attribute))
        return false;
    value = int(qBound(qint64(std::numeric_limits<int>::min()), number, qint64(std::numeric_limits<int>::max())));
    return true;
}

bool DrawingMLReader::toReal(const QString &text, qreal &value, const char *attribute)
{
    if (text.isEmpty())
        return true;
    bool ok = false;
    const qreal number = text.toDouble(&ok);
    if (ok && qIsFinite(number))
        value = number;
    else
        raiseError(i18n("\"%1\" is no number (%2)", text, QString::fromLatin1(attribute)));
    return ok;
}

QString DrawingMLReader::emuToCmString(qint64 emu)
{
    return QString::number(emu / emuPerCm, 'f', 3) + "cm";
}

void DrawingMLReader::addEmuStyleProperty(const char *name, const QString &emu)
{
    const QString length = emu == "0" ? QString() : Utils::EMU_to_ODF(emu);
    if (!length.isEmpty())
        m_currentDrawStyle->addProperty(name, length, VyGenStyle::GraphicType);
}

const DrawingMLTheme &DrawingMLReader::theme() const
{
    static const DrawingMLTheme empty;
    return m_context->theme ? *m_context->theme : empty;
}

QString DrawingMLReader::relationshipTarget(const QString &id) const
{
    return id.isEmpty() || !m_context->relationships ? QString() : m_context->relationships->target(m_context->path, m_context->file, id);
}
}
