// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookPart.h"

#include "BookDocument.h"
#include "BookView.h"

#include <VyComponentData.h>

BookPart::BookPart(QWidget *, QObject *parent, const QVariantList &)
    : VyPart(parent)
{
    setComponent(VyComponentData());
    VyComponentData::addResourceType("penlow_template", "penlow/templates/");
    setTemplateType("penlow_template");
    setDocument(new BookDocument(this));
    setReadWrite(false);
    // Only what comes out of a template may be saved, once, so that somebody can write on elsewhere.
    connect(this, QOverload<>::of(&VyPart::completed), this, [this] {
        setReadWrite(url().isEmpty());
        Q_EMIT urlChanged(url()); // the window offers to save then
    });
}

bool BookPart::saveFile()
{
    const bool isSaved = VyPart::saveFile();
    setReadWrite(!isSaved && url().isEmpty());
    return isSaved;
}

VyView *BookPart::createViewInstance(QWidget *parent)
{
    return new BookView(this, static_cast<BookDocument *>(document()), parent);
}
