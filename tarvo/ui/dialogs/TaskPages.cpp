// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskPages.h"

#include "DocumentCommands.h"
#include "ItemModelBase.h"
#include "NumberDelegate.h"
#include "Project.h"
#include "RelationCommands.h"
#include "Resource.h"
#include "Task.h"
#include "TaskCommands.h"
#include "TypedText.h"
#include "UndoText.h"

#include <KLocalizedString>
#include <QComboBox>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QMenu>
#include <QPushButton>
#include <QTextDocument>
#include <QTextEdit>
#include <QTreeWidget>
#include <VyAsk.h>

namespace Mondrel
{
// Requests

RequestsPage::RequestsPage(const Project &project, Task &task)
    : m_project(project)
    , m_task(task)
    , m_resources(new TypingView<QTreeWidget>)
{
    m_resources->setHeaderLabels({i18n("Resource"), i18n("Allocation (%)"), i18n("Together with")});
    m_resources->setRootIsDecorated(false);
    m_resources->setColumnWidth(0, 240);
    m_resources->setItemDelegateForColumn(1, new NumberDelegate(this));
    const auto requests = task.resourceRequests(false);
    const auto resources = project.resourceList();
    for (Resource *resource : resources) {
        const auto request = std::find_if(requests.begin(), requests.end(), [resource](const ResourceRequest *request) { return request->resource() == resource; });
        auto *item = new QTreeWidgetItem(m_resources, {resource->name()});
        item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsEditable | Qt::ItemIsUserCheckable);
        item->setCheckState(0, request == requests.end() ? Qt::Unchecked : Qt::Checked);
        item->setData(0, Qt::UserRole, resource->id());
        item->setData(1, Role::Minimum, 1);
        item->setData(1, Qt::EditRole, request == requests.end() ? 100 : (*request)->units());
        setRequired(*item, request == requests.end() ? QList<Resource *>() : (*request)->requiredResources());
    }
    m_resources->setEditTriggers(QAbstractItemView::NoEditTriggers);
    connect(m_resources, &QTreeWidget::itemDoubleClicked, this, [this](QTreeWidgetItem *item, int column) {
        if (column == 1)
            m_resources->editItem(item, column);
        else if (column == 2)
            chooseRequired(*item);
    });
    connect(m_resources, &QTreeWidget::itemChanged, this, &RequestsPage::changed);
    auto *layout = new QHBoxLayout(this);
    layout->addWidget(m_resources);
}

void RequestsPage::setRequired(QTreeWidgetItem &item, const QList<Resource *> &resources)
{
    QStringList ids, names;
    for (const Resource *resource : resources) {
        ids << resource->id();
        names << resource->name();
    }
    item.setData(2, Qt::UserRole, ids);
    item.setText(2, names.join(QStringLiteral(", ")));
}

QList<Resource *> RequestsPage::requiredOf(const QTreeWidgetItem &item) const
{
    QList<Resource *> resources;
    const auto ids = item.data(2, Qt::UserRole).toStringList();
    for (const QString &id : ids) {
        if (Resource *resource = m_project.findResource(id))
            resources << resource;
    }
    return resources;
}

/// Whoever is ticked has to be free at the same time.
void RequestsPage::chooseRequired(QTreeWidgetItem &item)
{
    const QList<Resource *> required = requiredOf(item);
    QMenu menu;
    const auto resources = m_project.resourceList();
    for (Resource *resource : resources) {
        if (resource->id() == item.data(0, Qt::UserRole).toString() || resource->type() == Resource::Type_Team)
            continue;
        QAction *action = menu.addAction(resource->name());
        action->setCheckable(true);
        action->setChecked(required.contains(resource));
        action->setData(resource->id());
    }
    const QAction *chosen = menu.exec(QCursor::pos());
    Resource *const resource = chosen ? m_project.findResource(chosen->data().toString()) : nullptr;
    if (!resource)
        return;
    QList<Resource *> wanted = required;
    if (!wanted.removeOne(resource))
        wanted << resource;
    setRequired(item, wanted);
    if (!wanted.isEmpty())
        item.setCheckState(0, Qt::Checked); // else there would be nobody to be together with
}

void RequestsPage::addCommands(MacroCommand &macro) const
{
    const auto requests = m_task.resourceRequests(false);
    for (int row = 0; row < m_resources->topLevelItemCount(); ++row) {
        const QTreeWidgetItem *item = m_resources->topLevelItem(row);
        Resource *const resource = m_project.findResource(item->data(0, Qt::UserRole).toString());
        if (!resource)
            continue; // removed while the dialog was open
        const auto found = std::find_if(requests.begin(), requests.end(), [resource](const ResourceRequest *request) { return request->resource() == resource; });
        ResourceRequest *const request = found == requests.end() ? nullptr : *found;
        const bool wanted = item->checkState(0) == Qt::Checked;
        const int units = qMax(1, item->data(1, Qt::EditRole).toInt());
        const QList<Resource *> required = requiredOf(*item);
        if (wanted && !request) {
            auto *added = new ResourceRequest(resource, units);
            added->setRequiredResources(required);
            macro.addCommand(new AddResourceRequestCmd(&m_task, added));
        } else if (!wanted && request) {
            macro.addCommand(new RemoveResourceRequestCmd(&m_task, request));
        } else if (request) {
            if (request->units() != units)
                macro.addCommand(new SetValueCmd(request, &ResourceRequest::units, &ResourceRequest::setUnits, units));
            if (request->requiredResources() != required)
                macro.addCommand(new SetValueCmd(request, &ResourceRequest::requiredResources, &ResourceRequest::setRequiredResources, required));
        }
    }
}

// Documents

namespace
{
enum DocumentColumn {
    NameColumn,
    UrlColumn,
    TypeColumn,
    SendAsColumn,
};
constexpr int urlRole = Qt::UserRole; ///< Of the URL that the text stands for.

QString textOf(const QUrl &url)
{
    return url.toDisplayString(QUrl::PreferLocalFile);
}

QUrl urlOf(const QTreeWidgetItem *item)
{
    const QUrl url = item->data(UrlColumn, urlRole).toUrl();
    const QString text = item->text(UrlColumn);
    return text == textOf(url) ? url : QUrl::fromUserInput(text, QString(), QUrl::AssumeLocalFile);
}
}

DocumentsPage::DocumentsPage(Node &node)
    : m_node(node)
    , m_documents(new QTreeWidget)
{
    m_documents->setHeaderLabels({i18n("Name"), i18n("Url"), i18n("Type"), i18n("Send As")});
    m_documents->setRootIsDecorated(false);
    const auto documents = node.documents().documents();
    for (Document *document : documents)
        m_shown.insert(addRow(*document), document);
    m_documents->setTextElideMode(Qt::ElideMiddle);
    m_documents->header()->setStretchLastSection(false);
    m_documents->header()->setSectionResizeMode(UrlColumn, QHeaderView::Stretch);
    for (const DocumentColumn column : {TypeColumn, SendAsColumn})
        m_documents->header()->setSectionResizeMode(column, QHeaderView::ResizeToContents);
    auto *add = new QPushButton(i18n("Add..."));
    auto *remove = new QPushButton(i18n("Remove"));
    remove->setEnabled(false);
    auto *buttons = new QHBoxLayout;
    buttons->addWidget(add);
    buttons->addWidget(remove);
    buttons->addStretch();
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(m_documents);
    layout->addLayout(buttons);

    connect(add, &QPushButton::clicked, this, &DocumentsPage::attach);
    connect(remove, &QPushButton::clicked, this, [this] {
        m_shown.remove(m_documents->currentItem());
        delete m_documents->currentItem();
        Q_EMIT changed();
    });
    connect(m_documents, &QTreeWidget::currentItemChanged, remove, [remove](const QTreeWidgetItem *item) { remove->setEnabled(item); });
    connect(m_documents, &QTreeWidget::itemChanged, this, &DocumentsPage::changed);
}

QTreeWidgetItem *DocumentsPage::addRow(const Document &document)
{
    auto *item = new QTreeWidgetItem(m_documents, {document.name(), textOf(document.url())});
    item->setData(UrlColumn, urlRole, document.url());
    item->setFlags(item->flags() | Qt::ItemIsEditable);
    const auto addChoices = [&](int column, const QStringList &names, int chosen) {
        auto *choices = new QComboBox;
        choices->addItems(names);
        choices->setCurrentIndex(chosen);
        connect(choices, qOverload<int>(&QComboBox::activated), this, &DocumentsPage::changed);
        m_documents->setItemWidget(item, column, choices);
    };
    addChoices(TypeColumn, Document::typeList(true), document.type());
    addChoices(SendAsColumn, Document::sendAsList(true), document.sendAs());
    return item;
}

void DocumentsPage::attach()
{
    VyAsk::Question question{VyAsk::OpenFile};
    question.caption = i18n("Attach Document");
    question.parent = this;
    const VyAsk::Answer answer = VyAsk::ask(question);
    if (answer.button != VyAsk::Ok || answer.text.isEmpty())
        return;
    Document document(QUrl::fromUserInput(answer.text));
    document.setName(document.url().fileName());
    addRow(document);
    Q_EMIT changed();
}

void DocumentsPage::addCommands(MacroCommand &macro) const
{
    Documents &documents = m_node.documents();
    const auto there = documents.documents();
    for (Document *document : there) {
        if (!m_shown.key(document))
            macro.addCommand(new DocumentRemoveCmd(documents, document, UndoText::removeDocument()));
    }
    for (int row = 0; row < m_documents->topLevelItemCount(); ++row) {
        QTreeWidgetItem *const item = m_documents->topLevelItem(row);
        const auto chosen = [&](int column) { return static_cast<QComboBox *>(m_documents->itemWidget(item, column))->currentIndex(); };
        Document wanted(urlOf(item), chosen(TypeColumn), chosen(SendAsColumn));
        wanted.setName(item->text(NameColumn));
        Document *const document = m_shown.value(item);
        if (!document)
            macro.addCommand(new DocumentAddCmd(documents, new Document(wanted), UndoText::addDocument()));
        if (!there.contains(document)) // removed while the dialog was open
            continue;
        if (document->name() != wanted.name())
            macro.addCommand(new DocumentModifyNameCmd(document, wanted.name()));
        if (document->url() != wanted.url())
            macro.addCommand(new SetValueCmd(document, &Document::url, &Document::setUrl, wanted.url()));
        if (document->type() != wanted.type())
            macro.addCommand(new SetValueCmd(document, &Document::type, &Document::setType, wanted.type()));
        if (document->sendAs() != wanted.sendAs())
            macro.addCommand(new DocumentModifySendAsCmd(document, wanted.sendAs()));
    }
}

// Description

namespace
{
/// A description comes with the plan. Its pictures do, too, or they are none: other files are nobody's business.
class DescriptionEdit : public QTextEdit
{
public:
    QVariant loadResource(int, const QUrl &name) override
    {
        return name.scheme() == QLatin1String("data") ? QVariant() : QByteArray("");
    }
};
}

DescriptionPage::DescriptionPage(Node &node, bool readOnly)
    : m_node(node)
    , m_text(new DescriptionEdit)
{
    m_text->setHtml(node.description());
    m_text->setReadOnly(readOnly);
    m_text->document()->setModified(false);
    auto *layout = new QHBoxLayout(this);
    layout->addWidget(m_text);
    connect(m_text, &QTextEdit::textChanged, this, &DescriptionPage::changed);
}

void DescriptionPage::addCommands(MacroCommand &macro) const
{
    if (m_text->document()->isModified())
        macro.addCommand(new NodeModifyDescriptionCmd(&m_node, m_text->toHtml()));
}
}
