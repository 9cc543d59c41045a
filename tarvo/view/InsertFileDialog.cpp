// SPDX-License-Identifier: LGPL-2.0-or-later
#include "InsertFileDialog.h"

#include "PlainText.h"
#include "Project.h"
#include "fileformat.h"

#include <KIO/StatJob>
#include <KLocalizedString>
#include <KUrlCompletion>
#include <KUrlRequester>
#include <QFileInfo>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

namespace Mondrel
{
// Asks for a file and a place in the project, which url(), parentNode() and afterNode() then give
// to the caller. Each edit of the address runs changed(), which enables Ok at once for an existing
// local file and after a KIO query for a remote one. If the project itself is the current node, it
// counts as none, and just the top level can be chosen.
InsertFileDialog::InsertFileDialog(Project &project, Node *current, QWidget *parent)
    : KDialog(parent)
    , m_project(project)
    , m_current(current && current->type() != Node::Type_Project ? current : nullptr)
    , m_useProject(new QRadioButton(i18n("Insert on top level")))
    , m_isParent(new QRadioButton(i18n("Insert as children to current node")))
    , m_isAfter(new QRadioButton(i18n("Insert after current node")))
    , m_url(new KUrlRequester)
{
    setCaption(i18n("Insert File"));
    setButtons(Ok | Cancel);
    setDefaultButton(Ok);
    showButtonSeparator(true);
    enableButtonOk(false);

    auto *page = new QWidget;
    page->setMinimumWidth(350);
    auto *form = new QFormLayout(page);
    form->setContentsMargins(0, 0, 0, 0);
    form->addRow(i18n("Current node:"), plainLabel(m_current ? m_current->name() : project.name()));
    form->addRow(m_useProject);
    form->addRow(m_isParent);
    form->addRow(m_isAfter);
    form->addRow(i18n("File:"), m_url);
    setMainWidget(page);

    m_isParent->setEnabled(m_current);
    m_isAfter->setEnabled(m_current);
    (m_current ? m_isAfter : m_useProject)->setChecked(true);
    m_url->setMimeTypeFilters({plannerMimeType});
    m_url->completionObject()->setMimeTypeFilters({plannerMimeType}); // else it offers the backup copies, too
    m_url->setFocus();
    connect(m_url, &KUrlRequester::textChanged, this, &InsertFileDialog::changed);
    connect(m_url, QOverload<const QString &>::of(&KUrlRequester::returnPressed), button(Ok), &QPushButton::click); // the field keeps Return to itself
    // Without its node the dialog would quietly fall back to the top level, so it closes instead.
    if (m_current)
        connect(m_current, &QObject::destroyed, this, &QDialog::reject);
}

void InsertFileDialog::changed()
{
    // A killed job emits no result, so the answer for a former address can't enable Ok for the new
    // one.
    if (m_search)
        m_search->kill();
    enableButtonOk(url().isLocalFile() && QFileInfo(url().toLocalFile()).isFile());
    // An address without a host, such as one that is half typed, isn't worth a query.
    if (url().isLocalFile() || url().host().isEmpty())
        return;
    m_search = KIO::statDetails(url(), KIO::StatJob::SourceSide, KIO::StatNoDetails, KIO::HideProgressInfo);
    connect(m_search, &KJob::result, this, [this](const KJob *search) { enableButtonOk(!search->error()); });
}

QUrl InsertFileDialog::url() const
{
    return m_url->url();
}

// For a place after the current node this is that node's parent, so both results name siblings.
Node *InsertFileDialog::parentNode() const
{
    if (m_current && m_isParent->isChecked())
        return m_current;
    if (m_current && m_isAfter->isChecked())
        return m_current->parentNode();
    return &m_project;
}

Node *InsertFileDialog::afterNode() const
{
    return m_isAfter->isChecked() ? m_current.data() : nullptr;
}
}
