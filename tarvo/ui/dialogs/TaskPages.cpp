// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskPages.h"

#include "DocumentCommands.h"
#include "Project.h"
#include "RelationCommands.h"
#include "Resource.h"
#include "Task.h"
#include "TaskCommands.h"
#include "UndoText.h"

#include <KLocalizedString>
#include <QHBoxLayout>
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
    , m_resources(new QTreeWidget)
{
    m_resources->setHeaderLabels({i18n("Resource"), i18n("Allocation (%)")});
    m_resources->setRootIsDecorated(false);
    m_resources->setColumnWidth(0, 240);
    const auto requests = task.resourceRequests(false);
    const auto resources = project.resourceList();
    for (Resource *resource : resources) {
        const auto request = std::find_if(requests.begin(), requests.end(), [resource](const ResourceRequest *request) { return request->resource() == resource; });
        auto *item = new QTreeWidgetItem(m_resources, {resource->name()});
        item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsEditable | Qt::ItemIsUserCheckable);
        item->setCheckState(0, request == requests.end() ? Qt::Unchecked : Qt::Checked);
        item->setData(0, Qt::UserRole, resource->id());
        item->setData(1, Qt::EditRole, request == requests.end() ? 100 : (*request)->units());
    }
    m_resources->setEditTriggers(QAbstractItemView::NoEditTriggers);
    connect(m_resources, &QTreeWidget::itemDoubleClicked, this, [this](QTreeWidgetItem *item, int column) {
        if (column == 1)
            m_resources->editItem(item, column);
    });
    connect(m_resources, &QTreeWidget::itemChanged, this, &RequestsPage::changed);
    auto *layout = new QHBoxLayout(this);
    layout->addWidget(m_resources);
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
        if (wanted && !request)
            macro.addCommand(new AddResourceRequestCmd(&m_task, new ResourceRequest(resource, units)));
        else if (!wanted && request)
            macro.addCommand(new RemoveResourceRequestCmd(&m_task, request));
        else if (request && request->units() != units)
            macro.addCommand(new SetValueCmd(request, &ResourceRequest::units, &ResourceRequest::setUnits, units));
    }
}

// Documents

DocumentsPage::DocumentsPage(Node &node)
    : m_node(node)
    , m_documents(new QTreeWidget)
{
    m_documents->setHeaderLabels({i18n("Name"), i18n("Url")});
    m_documents->setRootIsDecorated(false);
    m_documents->setColumnWidth(0, 200);
    const auto documents = node.documents().documents();
    for (const Document *document : documents) {
        auto *item = new QTreeWidgetItem(m_documents, {document->name(), document->url().toDisplayString(QUrl::PreferLocalFile)});
        item->setData(1, Qt::UserRole, document->url());
        item->setFlags(item->flags() | Qt::ItemIsEditable);
    }
    auto *add = new QPushButton(i18n("Add..."));
    auto *remove = new QPushButton(i18n("Remove"));
    remove->setEnabled(false);
    auto *buttons = new QVBoxLayout;
    buttons->addWidget(add);
    buttons->addWidget(remove);
    buttons->addStretch();
    auto *layout = new QHBoxLayout(this);
    layout->addWidget(m_documents);
    layout->addLayout(buttons);

    connect(add, &QPushButton::clicked, this, &DocumentsPage::attach);
    connect(remove, &QPushButton::clicked, this, [this] {
        delete m_documents->currentItem();
        Q_EMIT changed();
    });
    connect(m_documents, &QTreeWidget::currentItemChanged, remove, [remove](const QTreeWidgetItem *item) { remove->setEnabled(item); });
    connect(m_documents, &QTreeWidget::itemChanged, this, &DocumentsPage::changed);
}

void DocumentsPage::attach()
{
    VyAsk::Question question{VyAsk::OpenFile};
    question.caption = i18n("Attach Document");
    question.parent = this;
    const VyAsk::Answer answer = VyAsk::ask(question);
    if (answer.button != VyAsk::Ok || answer.text.isEmpty())
        return;
    const QUrl url = QUrl::fromUserInput(answer.text);
    auto *item = new QTreeWidgetItem(m_documents, {url.fileName(), url.toDisplayString(QUrl::PreferLocalFile)});
    item->setData(1, Qt::UserRole, url);
    item->setFlags(item->flags() | Qt::ItemIsEditable);
    Q_EMIT changed();
}

void DocumentsPage::addCommands(MacroCommand &macro) const
{
    QHash<QUrl, QString> names;
    for (int row = 0; row < m_documents->topLevelItemCount(); ++row) {
        const QTreeWidgetItem *item = m_documents->topLevelItem(row);
        names.insert(item->data(1, Qt::UserRole).toUrl(), item->text(0));
    }
    Documents &documents = m_node.documents();
    const auto there = documents.documents();
    for (Document *document : there) {
        if (!names.contains(document->url()))
            macro.addCommand(new DocumentRemoveCmd(documents, document, UndoText::removeDocument()));
        else if (names.value(document->url()) != document->name())
            macro.addCommand(new DocumentModifyNameCmd(document, names.value(document->url())));
        names.remove(document->url());
    }
    for (auto name = names.cbegin(); name != names.cend(); ++name) {
        auto *document = new Document(name.key());
        document->setName(name.value());
        macro.addCommand(new DocumentAddCmd(documents, document, UndoText::addDocument()));
    }
}

// Description

DescriptionPage::DescriptionPage(Node &node, bool readOnly)
    : m_node(node)
    , m_text(new QTextEdit)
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
