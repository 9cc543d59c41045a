// SPDX-License-Identifier: LGPL-2.0-or-later
#include "XmlField.h"

#include "TimeText.h"

#include <QLocale>

namespace Mondrel
{
namespace
{
template<class T>
bool keep(bool isValue, const T &read, T *value)
{
    if (isValue)
        *value = read;
    return isValue;
}
}

void writeXml(VyXmlWriter &writer, const char *name, const QString &value)
{
    if (!value.isEmpty())
        writer.addAttribute(name, value);
}

void writeXml(VyXmlWriter &writer, const char *name, bool value)
{
    writer.addAttribute(name, value ? "1" : "0");
}

void writeXml(VyXmlWriter &writer, const char *name, int value)
{
    writer.addAttribute(name, value);
}

void writeXml(VyXmlWriter &writer, const char *name, long value)
{
    writer.addAttribute(name, value);
}

void writeXml(VyXmlWriter &writer, const char *name, double value)
{
    writer.addAttribute(name, QByteArray::number(value, 'g', QLocale::FloatingPointShortest));
}

void writeXml(VyXmlWriter &writer, const char *name, const Duration &value)
{
    writer.addAttribute(name, value.milliseconds());
}

void writeXml(VyXmlWriter &writer, const char *name, const DateTime &value)
{
    writeXmlTime(writer, name, value.seconds());
}

void writeXml(VyXmlWriter &writer, const char *name, const QDate &value)
{
    writeXml(writer, name, value.toString(Qt::ISODate));
}

void writeXmlTime(VyXmlWriter &writer, const char *name, qint64 secondsSinceEpoch)
{
    const QByteArray text = timeToXml(secondsSinceEpoch);
    if (!text.isEmpty())
        writer.addAttribute(name, text);
}

bool readXml(const QString &text, QString *value)
{
    *value = text;
    return true;
}

bool readXml(const QString &text, bool *value)
{
    *value = text == QLatin1String("1") || text == QLatin1String("true");
    return true;
}

bool readXml(const QString &text, int *value)
{
    bool isNumber;
    const int number = text.toInt(&isNumber);
    return keep(isNumber, number, value);
}

bool readXml(const QString &text, long *value)
{
    bool isNumber;
    const long number = text.toLong(&isNumber);
    return keep(isNumber, number, value);
}

bool readXml(const QString &text, double *value)
{
    bool isNumber;
    const double number = text.toDouble(&isNumber);
    return keep(isNumber && std::isfinite(number), number, value);
}

bool readXml(const QString &text, Duration *value)
{
    bool isNumber;
    const qint64 number = text.toLongLong(&isNumber);
    return keep(isNumber, Duration(number), value);
}

bool readXml(const QString &text, DateTime *value)
{
    const qint64 seconds = timeFromXml(text);
    return keep(seconds != DateTime::noSeconds, DateTime::fromSeconds(seconds), value);
}

bool readXml(const QString &text, QDate *value)
{
    const QDate date = QDate::fromString(text, Qt::ISODate);
    return keep(date.isValid(), date, value);
}
}
