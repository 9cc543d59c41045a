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
}

VyView *BookPart::createViewInstance(QWidget *parent)
{
    return new BookView(this, static_cast<BookDocument *>(document()), parent);
}
