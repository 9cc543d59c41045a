// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>
#include <QVector>

class VyGenStyle;
class VyGenStyles;
class VyXmlWriter;

/// What a field of Word says: `HYPERLINK "http://example.org" \o "tip"`.
class FieldInstruction
{
public:
    /// The kind of field goes before the keyword in the text, which may be in the language of the program that wrote it.
    explicit FieldInstruction(const QString &text = QString(), const QString &kind = QString());

    const QString &kind() const { return m_kind; } ///< Its keyword in capitals.
    QString argument(int i = 0) const { return m_arguments.value(i); }
    bool has(char letter) const;
    QString valueOf(char letter) const; ///< What follows a switch.

    /// Where a link leads to, or a button that moves; empty for nowhere.
    QString link() const;

    bool showsNow() const { return m_kind == "DATE" || m_kind == "TIME"; } ///< What it shows changes from day to day.

    /// Whether ODF has such a field.
    bool hasElement() const { return element(); }
    /// ODF's field with the text that it last showed.
    void write(VyXmlWriter &writer, const QString &text, VyGenStyles &styles, bool inStylesDotXml) const;

    /// What stands for a field without a result: the text of a button, a sign, an equation. Empty for most fields.
    QString replacement() const;
    /// The same as it should look.
    void writeReplacement(VyXmlWriter &writer, VyGenStyles &styles, bool inStylesDotXml) const;

private:
    struct Switch {
        QChar letter;
        QString value;
    };
    struct Sign {
        QString text;
        QString font; ///< Empty when the text looks the same in every font.
    };

    void read();
    QString behind(int words) const;
    const char *element() const;
    Sign sign() const;
    QString numberFormat() const;
    QString datePicture() const;

    QString m_text, m_kind;
    QStringList m_arguments;
    QVector<Switch> m_switches;
};

/// An address as links have it.
QString encodedUrl(const QString &address);
