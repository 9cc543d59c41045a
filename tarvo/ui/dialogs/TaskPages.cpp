// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskPages.h"

#include "Allocation.h"
#include "DocumentCommands.h"
#include "ItemModelBase.h"
#include "NumberDelegate.h"
#include "Project.h"
#include "RelationCommands.h"
#include "Resource.h"
#include "ResourceGroup.h"
#include "Task.h"
#include "TaskCommands.h"
#include "TypedText.h"
#include "UndoText.h"

#include <KLocalizedString>
#include <QAction>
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
    // The delegate finds its lower limit in the item, where addPerson puts it as Role::Minimum.
    m_resources->setItemDelegateForColumn(1, new NumberDelegate(this));
    for (int i = 0; i < project.resourceGroupCount(); ++i) {
        const ResourceGroup *group = project.resourceGroupAt(i);
        auto *row = new QTreeWidgetItem(m_resources, {group->name()});
        // Groups are top-level rows that can be neither ticked nor edited. The handlers below tell
        // them from resources by their lack of a parent.
        row->setFlags(Qt::ItemIsEnabled);
        row->setExpanded(true);
        const auto resources = group->resources();
        for (Resource *resource : resources)
            addPerson(*row, *resource);
    }
    // The items are editable in all columns, so with triggers a name or the list of the third
    // column could be typed over. Only the explicit editItem calls below open an editor, and only
    // in column 1.
    m_resources->setEditTriggers(QAbstractItemView::NoEditTriggers);
    connect(m_resources, &QTreeWidget::itemDoubleClicked, this, [this](QTreeWidgetItem *item, int column) {
        if (!item->parent())
            return; // a group
        if (column == 1)
            m_resources->editItem(item, column);
        else if (column == 2)
            chooseRequired(*item);
    });
    // The same by the keyboard, from wherever one is in the row
    auto *editShare = new QAction(this);
    editShare->setShortcut(Qt::Key_F2);
    // The key works only while the list itself has the focus and stays free for other widgets of
    // the window.
    editShare->setShortcutContext(Qt::WidgetShortcut);
    m_resources->addAction(editShare);
    m_resources->setContextMenuPolicy(Qt::CustomContextMenu);
    const auto person = [this] { return m_resources->currentItem() && m_resources->currentItem()->parent() ? m_resources->currentItem() : nullptr; };
    connect(editShare, &QAction::triggered, this, [this, person] {
        if (QTreeWidgetItem *item = person())
            m_resources->editItem(item, 1);
    });
    // This signal also comes from the menu key, so the current row counts and not the position of
    // the mouse.
    connect(m_resources, &QWidget::customContextMenuRequested, this, [this, person] {
        if (QTreeWidgetItem *item = person())
            chooseRequired(*item);
    });
    // Connected after the rows are filled, else opening the page would already count as a change.
    connect(m_resources, &QTreeWidget::itemChanged, this, &RequestsPage::changed);
    auto *layout = new QHBoxLayout(this);
    layout->addWidget(m_resources);
}

void RequestsPage::addPerson(QTreeWidgetItem &group, Resource &resource)
{
    const auto requests = m_task.resourceRequests(false);
    const auto request = std::find_if(requests.begin(), requests.end(), [&](const ResourceRequest *request) { return request->resource() == &resource; });
    const bool isAsked = request != requests.end();
    auto *item = new QTreeWidgetItem(&group, {resource.name()});
    item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsEditable | Qt::ItemIsUserCheckable);
    item->setCheckState(0, isAsked ? Qt::Checked : Qt::Unchecked);
    item->setData(0, Qt::UserRole, resource.id());
    item->setData(1, Role::Minimum, 1);
    // Whoever isn't asked for yet starts with 100 percent, which is used as soon as the row is
    // ticked.
    item->setData(1, Qt::EditRole, isAsked ? (*request)->units() : 100);
    setRequired(*item, isAsked ? (*request)->requiredResources() : QList<Resource *>());
    // Has to come last, as it reads the finished row. The former choice thus goes through the same
    // conversions as the later one: units of 0 would read as 1 both times and make no command.
    m_former.insert(item, choiceOf(*item));
}

RequestsPage::Choice RequestsPage::choiceOf(const QTreeWidgetItem &item) const
{
    return {item.checkState(0) == Qt::Checked, qMax(1, item.data(1, Qt::EditRole).toInt()), requiredOf(item)};
}

void RequestsPage::setRequired(QTreeWidgetItem &item, const QList<Resource *> &resources)
{
    QStringList ids, names;
    for (const Resource *resource : resources) {
        ids << resource->id();
        names << nameAmongAll(*resource);
    }
    // The ids are what counts and what requiredOf reads back; the names are only for the eye and
    // need not be unique.
    item.setData(2, Qt::UserRole, ids);
    item.setText(2, names.join(QStringLiteral(", ")));
}

QList<Resource *> RequestsPage::requiredOf(const QTreeWidgetItem &item) const
{
    QList<Resource *> resources;
    const auto ids = item.data(2, Qt::UserRole).toStringList();
    for (const QString &id : ids) {
        // Looking up the ids each time leaves out resources that have left the project since the
        // row was filled.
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
        // Nobody can be required together with himself, and teams aren't offered.
        if (resource->id() == item.data(0, Qt::UserRole).toString() || resource->type() == Resource::Type_Team)
            continue;
        QAction *action = menu.addAction(nameAmongAll(*resource));
        action->setCheckable(true);
        action->setChecked(required.contains(resource));
        action->setData(resource->id());
    }
    const QPoint below(m_resources->header()->sectionViewportPosition(2), m_resources->visualItemRect(&item).bottom());
    const QAction *chosen = menu.exec(m_resources->viewport()->mapToGlobal(below));
    // The resource is looked up by its id only after the menu has closed, as the project may have
    // changed while it was open. A menu closed without a choice gives null.
    Resource *const resource = chosen ? m_project.findResource(chosen->data().toString()) : nullptr;
    if (!resource)
        return;
    QList<Resource *> wanted = required;
    // Each opening of the menu switches one resource. With A and B required, choosing B leaves A,
    // and choosing C gives A, B and C.
    if (!wanted.removeOne(resource))
        wanted << resource;
    setRequired(item, wanted);
    if (!wanted.isEmpty())
        item.setCheckState(0, Qt::Checked); // else there would be nobody to be together with
}

void RequestsPage::addCommands(MacroCommand &macro) const
{
    // The requests are fetched anew, since the task may have got or lost some while the dialog was
    // open. Each row then has three states to compare: the former choice, the wanted one and the
    // request that exists now.
    const auto requests = m_task.resourceRequests(false);
    for (QTreeWidgetItemIterator each(m_resources); *each; ++each) {
        Resource *const resource = m_project.findResource((*each)->data(0, Qt::UserRole).toString());
        if (!resource)
            continue; // a group, or somebody removed while the dialog was open
        const auto found = std::find_if(requests.begin(), requests.end(), [resource](const ResourceRequest *request) { return request->resource() == resource; });
        ResourceRequest *const request = found == requests.end() ? nullptr : *found;
        const Choice former = m_former.value(*each), wanted = choiceOf(**each);
        // A request is added only if the user ticked the row and nobody else has added one
        // meanwhile. If it was ticked all along but its request has gone, no branch applies and it
        // stays removed.
        if (wanted.isAsked && !former.isAsked && !request) {
            auto *added = new ResourceRequest(resource, wanted.units);
            added->setRequiredResources(wanted.required);
            macro.addCommand(new AddResourceRequestCmd(&m_task, added));
        } else if (!wanted.isAsked && former.isAsked && request) {
            macro.addCommand(new RemoveResourceRequestCmd(&m_task, request));
        } else if (wanted.isAsked && request) {
            // The comparison is with the former choice and not with the request, so values the
            // user left alone keep what others have set. Going from 100 to 50 percent with the
            // same companions makes one command, for the units.
            if (wanted.units != former.units)
                macro.addCommand(new SetValueCmd(request, &ResourceRequest::units, &ResourceRequest::setUnits, wanted.units));
            if (wanted.required != former.required)
                macro.addCommand(new SetValueCmd(request, &ResourceRequest::requiredResources, &ResourceRequest::setRequiredResources, wanted.required));
        }
    }
}

// Documents

namespace
{
// The order must match the header labels in the constructor and the texts that addRow passes.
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
    // The text shown isn't always the whole URL, so the stored one is used as long as the text
    // still matches it. A local file appears as /tmp/plan.odt; if that is edited to /tmp/new.odt,
    // the text is read as a path, whether or not such a file exists.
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
        // A document of the node is noted for a command, while a row that was only attached here
        // just vanishes. Both maps are keyed by the item, so they are cleared before it is
        // deleted.
        if (Document *document = m_shown.take(m_documents->currentItem()))
            m_removed << document;
        m_former.erase(m_documents->currentItem());
        delete m_documents->currentItem();
        // Deleting a row sends no itemChanged, so the change is reported here.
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
        // activated comes only from the user, so setting the index above isn't reported.
        connect(choices, qOverload<int>(&QComboBox::activated), this, &DocumentsPage::changed);
        m_documents->setItemWidget(item, column, choices);
    };
    addChoices(TypeColumn, Document::typeList(true), document.type());
    addChoices(SendAsColumn, Document::sendAsList(true), document.sendAs());
    // documentIn reads type and way of sending from the combo boxes, so both must be in place
    // before the former state is stored.
    m_former.emplace(item, documentIn(item));
    return item;
}

Document DocumentsPage::documentIn(QTreeWidgetItem *item) const
{
    const auto chosen = [&](int column) { return static_cast<QComboBox *>(m_documents->itemWidget(item, column))->currentIndex(); };
    // The position in each combo box is used as the value itself, so the lists must be in the
    // order of the values they name.
    Document document(urlOf(item), chosen(TypeColumn), chosen(SendAsColumn));
    document.setName(item->text(NameColumn));
    return document;
}

void DocumentsPage::attach()
{
    VyAsk::Question question{VyAsk::OpenFile};
    question.caption = i18n("Attach Document");
    question.parent = this;
    const VyAsk::Answer answer = VyAsk::ask(question);
    // Cancelling, or an answer without a file, leaves the list as it was.
    if (answer.button != VyAsk::Ok || answer.text.isEmpty())
        return;
    const QUrl url = QUrl::fromUserInput(answer.text);
    Document document(url, Document::Type_Reference, url.isLocalFile() ? Document::SendAs_Copy : Document::SendAs_Reference); // others have no such path
    document.setName(document.url().fileName());
    addRow(document);
    Q_EMIT changed();
}

void DocumentsPage::addCommands(MacroCommand &macro) const
{
    Documents &documents = m_node.documents();
    const auto there = documents.documents();
    // The loop runs over the documents that exist now and only compares pointers with m_removed.
    // One that has been removed elsewhere in the meantime is never touched.
    for (Document *document : there) {
        if (m_removed.contains(document))
            macro.addCommand(new DocumentRemoveCmd(documents, document, UndoText::removeDocument()));
    }
    for (int row = 0; row < m_documents->topLevelItemCount(); ++row) {
        QTreeWidgetItem *const item = m_documents->topLevelItem(row);
        const Document wanted = documentIn(item), &former = m_former.at(item);
        Document *const document = m_shown.value(item);
        // The command gets a copy of its own, as wanted lives only for this turn of the loop. A
        // new row then ends at the next test, because its null pointer isn't among the documents
        // of the node.
        if (!document)
            macro.addCommand(new DocumentAddCmd(documents, new Document(wanted), UndoText::addDocument()));
        if (!there.contains(document)) // removed while the dialog was open
            continue;
        // Each field is compared with its state at opening. Renaming a document makes a single
        // command and leaves a URL alone that was changed elsewhere meanwhile.
        if (former.name() != wanted.name())
            macro.addCommand(new DocumentModifyNameCmd(document, wanted.name()));
        if (former.url() != wanted.url())
            macro.addCommand(new SetValueCmd(document, &Document::url, &Document::setUrl, wanted.url()));
        if (former.type() != wanted.type())
            macro.addCommand(new SetValueCmd(document, &Document::type, &Document::setType, wanted.type()));
        if (former.sendAs() != wanted.sendAs())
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
        // With a null answer the document goes on by itself and decodes the picture contained in a
        // data URL. Any other name gets a byte array as its answer, so that no file is looked for.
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
    // addCommands goes by this flag, so the text just loaded must not count as modified.
    m_text->document()->setModified(false);
    auto *layout = new QHBoxLayout(this);
    layout->addWidget(m_text);
    connect(m_text, &QTextEdit::textChanged, this, &DescriptionPage::changed);
}

void DescriptionPage::addCommands(MacroCommand &macro) const
{
    // Comparing the texts wouldn't do, because toHtml() writes the HTML in its own form and can
    // differ from the stored description without any edit. If the user undoes everything in the
    // editor, the flag is cleared again and no command is made.
    if (m_text->document()->isModified())
        macro.addCommand(new NodeModifyDescriptionCmd(&m_node, m_text->toHtml()));
}
}
