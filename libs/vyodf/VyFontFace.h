// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>

/// A font that a document names, with what helps to find another one in its place.
class VYODF_EXPORT VyFontFace
{
public:
    enum Pitch {
        NoPitch,
        FixedPitch,
        VariablePitch,
    };

    explicit VyFontFace(const QString &name = QString())
        : m_name(name)
    {
    }

    bool isNull() const { return m_name.isEmpty(); }
    QString name() const { return m_name; }
    void setName(const QString &name) { m_name = name; }
    QString family() const { return m_family.isEmpty() ? m_name : m_family; }
    void setFamily(const QString &family) { m_family = family; }
    QString familyGeneric() const { return m_familyGeneric; }
    void setFamilyGeneric(const QString &familyGeneric) { m_familyGeneric = familyGeneric; }
    Pitch pitch() const { return m_pitch; }
    void setPitch(Pitch pitch) { m_pitch = pitch; }
    /// Whether its characters are signs that stand for themselves, not letters.
    bool isSymbol() const { return m_isSymbol; }
    void setSymbol(bool isSymbol) { m_isSymbol = isSymbol; }

private:
    QString m_name;
    QString m_family;
    QString m_familyGeneric;
    Pitch m_pitch = NoPitch;
    bool m_isSymbol = false;
};
