// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Document.h"
#include "ObjectCmd.h"
#include "SetValueCmd.h"

namespace Mondrel
{
class MONDRELKERNEL_EXPORT DocumentAddCmd : public ObjectCmd<Document>
{
public:
    DocumentAddCmd(Documents &documents, Document *document, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Documents &m_documents;
};

class MONDRELKERNEL_EXPORT DocumentRemoveCmd : public ObjectCmd<Document>
{
public:
    DocumentRemoveCmd(Documents &documents, Document *document, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Documents &m_documents;
    int m_index = -1;
};

class DocumentModifyNameCmd : public SetValueCmd<Document, QString, const QString &>
{
public:
    DocumentModifyNameCmd(Document *document, const QString &name, const QString &text = QString())
        : SetValueCmd(document, &Document::name, &Document::setName, name, text) { }
};

class DocumentModifySendAsCmd : public SetValueCmd<Document, int, int>
{
public:
    DocumentModifySendAsCmd(Document *document, int sendAs, const QString &text = QString())
        : SetValueCmd(document, &Document::sendAs, &Document::setSendAs, sendAs, text) { }
};
}
