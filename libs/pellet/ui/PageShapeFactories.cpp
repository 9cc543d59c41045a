// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageShapeFactories.h"

#include "ShapeCollection.h"

#include <KLocalizedString>
#include <QFileInfo>
#include <QImageReader>
#include <VyAsk.h>
#include <VyMarkupShape.h>
#include <VyShapeFactoryBase.h>
#include <VyShapeRegistry.h>

namespace
{
/// A shape that people have to say something about before there is any.
class AskingFactory : public VyShapeFactoryBase
{
public:
    using VyShapeFactoryBase::VyShapeFactoryBase;
    // Never claims an element while a document is loaded, so these factories serve only for
    // inserting and no dialog opens during loading.
    bool supports(const VyXmlElement &, VyShapeLoadingContext &) const override { return false; }
};

class TextFactory : public AskingFactory
{
public:
    TextFactory()
        : AskingFactory("TextShapeID", i18n("Text"))
    {
        setToolTip(i18n("A text without a frame"));
        setIconName("insert-text");
    }

    // Asks before it makes anything. Null means that the dialog was cancelled or the text left
    // empty, so a caller has to expect it.
    VyShape *createDefaultShape(VyDocumentResourceManager *resources) const override
    {
        VyAsk::Question question{VyAsk::Text, i18n("Text:")};
        question.caption = i18nc("@title:window", "Insert Text");
        question.hasSeveralLines = true;
        const VyAsk::Answer answer = VyAsk::ask(question);
        if (answer.button != VyAsk::Ok || answer.text.isEmpty())
            return nullptr;
        // The shape comes from a drawing in the resources and only its text is replaced. That
        // drawing has to begin with a VyMarkupShape, as front() and the cast take this for
        // granted.
        auto items = ShapeCollection::load(":/pelletui/text.fodg", resources);
        // Released from its item, or it would be deleted together with the list on return.
        auto *text = static_cast<VyMarkupShape *>(items.front().shape.release());
        text->setText(answer.text);
        return text;
    }
};

class PictureFactory : public AskingFactory
{
public:
    PictureFactory()
        : AskingFactory("PictureShape", i18n("Picture"))
    {
        setToolTip(i18n("A picture from a file"));
        setIconName("insert-image");
    }

    VyShape *createDefaultShape(VyDocumentResourceManager *) const override
    {
        VyAsk::Question question{VyAsk::OpenFile};
        question.caption = i18nc("@title:window", "Insert Picture");
        // The dialog offers just the types that Qt's image plug-ins can read here.
        const auto types = QImageReader::supportedMimeTypes();
        for (const QByteArray &type : types)
            question.mimeTypes.append(type);
        const QString file = VyAsk::ask(question).text;
        // No file was chosen, which is no error and so gets no message.
        if (file.isEmpty())
            return nullptr;
        return readPicture(file).release();
    }
};
}

std::unique_ptr<VyShape> readPicture(const QString &file)
{
    std::unique_ptr<VyShape> picture(VyMarkupShape::fromPicture(file));
    // The message is shown here, so callers have only to deal with null.
    if (!picture)
        VyAsk::ask({VyAsk::Error, i18n("%1 is no picture that can be shown.", QFileInfo(file).fileName())});
    return picture;
}

void addPageShapeFactories()
{
    VyShapeRegistry *registry = VyShapeRegistry::instance();
    // Each id is looked up on its own, so a factory that is already registered under it stays.
    if (!registry->contains("TextShapeID"))
        registry->add(new TextFactory);
    if (!registry->contains("PictureShape"))
        registry->add(new PictureFactory);
}
