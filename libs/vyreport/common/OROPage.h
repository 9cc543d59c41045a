// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QList>

class ORODocument;
class OROPrimitive;

/// A rendered page: what lies on it, from the bottom to the top.
class VYREPORT_EXPORT OROPage
{
public:
    /// Whoever makes a page also adds it to the document, which owns it then.
    explicit OROPage(ORODocument *document = nullptr);
    ~OROPage();

    ORODocument *document() const { return m_document; }
    /// Its place in the document, from 0; -1 if it is in none.
    int page() const;

    int primitives() const { return m_primitives.size(); }
    OROPrimitive *primitive(int index) const { return m_primitives.at(index); }
    /// Takes the primitive over, also from another page. At the beginning, it lies below all others.
    void addPrimitive(OROPrimitive *primitive, bool atBeginning = false, bool notify = false);

private:
    Q_DISABLE_COPY(OROPage)
    friend class ORODocument;
    friend class OROPrimitive;

    ORODocument *m_document;
    QList<OROPrimitive *> m_primitives;
};
