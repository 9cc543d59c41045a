// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyXmlElement.h"
#include "vyodf_export.h"

// Reads settings as a chain of small views on the XML: an item set leads to its items or to a map,
// and a map entry leads to items again, to any depth. Each view holds one element and looks up
// names when asked. A failed lookup gives a view on a null element, so callers can chain calls
// without checks and test isNull() where the difference matters.
class VyXmlDocument;

/// The settings of a document. Every level may be missing and then answers with defaults.
class VYODF_EXPORT VyOasisSettings
{
public:
    explicit VyOasisSettings(const VyXmlDocument &settings);

    // Declared ahead because Items returns both maps, while their entries are Items in turn.
    class IndexedMap;
    class NamedMap;

    class VYODF_EXPORT Items
    {
    public:
        Items() = default;
        bool isNull() const { return m_element.isNull(); }
        IndexedMap indexedMap(const QString &name) const;
        NamedMap namedMap(const QString &name) const;
        QString parseConfigItemString(const QString &name, const QString &defaultValue = QString()) const;
        bool parseConfigItemBool(const QString &name, bool defaultValue = false) const;
        int parseConfigItemInt(const QString &name, int defaultValue = 0) const;
        double parseConfigItemDouble(const QString &name, double defaultValue = 0) const;

    private:
        friend class VyOasisSettings;
        friend class IndexedMap;
        friend class NamedMap;
        // Private, so that views on an element come from the lookups of the friends above.
        explicit Items(const VyXmlElement &element);
        VyXmlElement m_element;
    };

    class VYODF_EXPORT IndexedMap
    {
    public:
        IndexedMap() = default;
        bool isNull() const { return m_element.isNull(); }
        // The index starts at 0; one that is out of range gives null Items.
        Items entry(int index) const;

    private:
        friend class Items;
        VyXmlElement m_element;
    };

    class VYODF_EXPORT NamedMap
    {
    public:
        NamedMap() = default;
        bool isNull() const { return m_element.isNull(); }
        Items entry(const QString &name) const;

    private:
        friend class Items;
        VyXmlElement m_element;
    };

    /// A prefix in the file ("ooo:view-settings") is ignored.
    Items itemSet(const QString &name) const;

private:
    VyXmlElement m_settings;
};
