// SPDX-License-Identifier: LGPL-2.0-or-later

// A plug-in for tests, with an item that draws a moment after it was asked to.
#include <KPluginFactory>
#include <OROPage.h>
#include <OROPrimitives.h>
#include <QTimer>
#include <VyReportASyncItemBase.h>
#include <VyReportPluginInterface.h>

// Provides a report item whose `render` returns before anything is drawn, as a test case for
// asynchronous rendering. The plug-in registers under "report:slow" and creates the item for the
// renderer only; the designer and script instances are null. The item adds its text box to the
// page from a timer and then signals that it has finished.
class SlowItem : public VyReportASyncItemBase
{
    Q_OBJECT
public:
    SlowItem()
        : VyReportASyncItemBase("Slow")
    {
    }

    QString typeName() const override { return "report:slow"; }
    QString itemDataSource() const override { return "n"; }

    using VyReportItemBase::render;
    int render(OROPage *page, OROSection *, const QPointF &, const QVariant &value, ZpScriptHandler *) override
    {
        // The value is captured as a copy, since the reference may be gone when the timer fires.
        // With `this` as context, the call is dropped if the item is deleted first; the page has
        // no such guard and must live until then.
        QTimer::singleShot(1, this, [this, page, value] {
            const auto box = new OROTextBox;
            box->setText("slow " + value.toString());
            page->addPrimitive(box, false, true);
            // Comes after the box is added, because VyReportASyncItemManager starts the next
            // waiting item on this signal.
            emit finishedRendering();
        });
        return 0;
    }
};

class SlowPlugin : public VyReportPluginInterface
{
    Q_OBJECT
public:
    SlowPlugin(QObject *parent, const QVariantList &args)
        : VyReportPluginInterface(parent, args)
    {
        const auto info = new VyReportPluginInfo;
        info->setClassName("report:slow");
        info->setPriority(0);
        setInfo(info);
    }

    QObject *createDesignerInstance(const QDomNode &, VyReportDesigner *, QGraphicsScene *) override { return nullptr; }
    QObject *createDesignerInstance(VyReportDesigner *, QGraphicsScene *, const QPointF &) override { return nullptr; }
    QObject *createRendererInstance(const QDomNode &) override { return new SlowItem; }
    QObject *createScriptInstance(VyReportItemBase *) override { return nullptr; }
};

K_PLUGIN_FACTORY_WITH_JSON(SlowPluginFactory, "slowitem.json", registerPlugin<SlowPlugin>();)

#include "SlowItem.moc"
