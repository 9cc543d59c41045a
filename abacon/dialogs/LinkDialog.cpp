// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LinkDialog.h"

#include "Selection.h"

#include <Cell.h>
#include <Map.h>
#include <NamedAreaManager.h>
#include <Sheet.h>

#include <VyAsk.h>
#include <VyMainWindow.h>

#include <KLocalizedString>
#include <KRecentDocument>

#include <QComboBox>
#include <QFormLayout>
#include <QIcon>
#include <QLineEdit>
#include <QPushButton>
#include <QUrl>
#include <QUrlQuery>

using namespace Orvanta::Abacon;

namespace
{
const char *const internetSchemes[] = {"https://", "http://", "ftp://"};
}

LinkDialog::LinkDialog(QWidget *parent, Selection *selection)
    : KPageDialog(parent)
{
    setObjectName("LinkDialog");
    setWindowTitle(i18n("Insert Link"));
    setStandardButtons(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    setFaceType(KPageDialog::List);

    m_address = new QLineEdit;
    m_address->setObjectName("internetAddress");
    addLinkPage(Internet, i18n("Internet"), i18n("Link to Internet Address"), "internet-web-browser", {{i18n("Internet address:"), m_address}});

    m_mailAddress = new QLineEdit;
    m_mailAddress->setObjectName("emailAddress");
    m_subject = new QLineEdit;
    m_subject->setObjectName("subject");
    addLinkPage(Mail, i18n("Email"), i18n("Link to Email Address"), "internet-mail", {{i18n("Email address:"), m_mailAddress}, {i18n("Subject:"), m_subject}});

    QWidget *const file = fileField();
    addLinkPage(File, i18n("File"), i18n("Link to File"), "system-file-manager", {{i18n("File location:"), file}, {i18n("Recent file:"), recentFiles()}});

    m_target = new QComboBox;
    m_target->setObjectName("cellOrNamedArea");
    m_target->setEditable(true);
    if (const Sheet *const sheet = selection->activeSheet()) {
        m_target->addItem(Region::quotedSheetName(sheet->sheetName()) + '!' + Cell(sheet, selection->cursor()).name());
        m_target->addItems(sheet->map()->namedAreaManager()->areaNames());
    }
    m_target->setEditText(QString());
    addLinkPage(Target, i18n("Cell"), i18n("Link to Cell"), "table", {{i18n("Cell or Named Area:"), m_target}});

    resize(QSize(400, 300).expandedTo(sizeHint()));
    m_texts[Internet]->setFocus();
}

void LinkDialog::addLinkPage(Page page, const QString &name, const QString &header, const char *icon, const QList<QPair<QString, QWidget *>> &controls)
{
    auto *const widget = new QWidget;
    auto *const form = new QFormLayout(widget);
    form->setRowWrapPolicy(QFormLayout::WrapAllRows);
    auto *const text = new QLineEdit;
    text->setObjectName("textToDisplay");
    form->addRow(i18n("Text to display:"), text);
    for (const auto &[label, control] : controls)
        form->addRow(label, control);
    connect(text, &QLineEdit::textChanged, this, &LinkDialog::setText);

    m_texts[page] = text;
    m_pages[page] = addPage(widget, name);
    m_pages[page]->setHeader(header);
    m_pages[page]->setIcon(QIcon::fromTheme(icon));
}

QWidget *LinkDialog::fileField()
{
    auto *const field = new QWidget;
    m_file = new QLineEdit;
    m_file->setObjectName("fileLocation");
    field->setFocusPolicy(Qt::StrongFocus);
    field->setFocusProxy(m_file);
    auto *const choose = new QPushButton(QIcon::fromTheme("document-open"), QString());
    choose->setAccessibleName(i18n("Choose a file"));
    choose->setToolTip(i18n("Choose a file"));
    auto *const layout = new QHBoxLayout(field);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_file);
    layout->addWidget(choose);
    connect(choose, &QPushButton::clicked, this, [this] {
        VyAsk::Question question{VyAsk::OpenFile, QString()};
        question.parent = this;
        const VyAsk::Answer answer = VyAsk::ask(question);
        if (answer.button == VyAsk::Ok && !answer.text.isEmpty())
            m_file->setText(answer.text);
    });
    return field;
}

QComboBox *LinkDialog::recentFiles()
{
    auto *const recent = new QComboBox;
    recent->setObjectName("recentFile");
    recent->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    recent->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    recent->setMinimumContentsLength(40);
    // Those of this program first, then what others have opened
    const auto *const window = qobject_cast<const VyMainWindow *>(parentWidget() ? parentWidget()->window() : nullptr);
    const QList<QUrl> urls = (window ? window->recentFiles() : QList<QUrl>()) + KRecentDocument::recentUrls();
    for (const QUrl &url : urls) {
        const QString text = url.toString(QUrl::PreferLocalFile);
        if (!url.isEmpty() && recent->findText(text) < 0)
            recent->addItem(text);
    }
    if (recent->count() == 0) {
        recent->addItem(i18n("No Entries"));
        recent->setEnabled(false);
    } else {
        recent->setCurrentIndex(-1); // or those who use the keyboard couldn't choose the first
    }
    connect(recent, &QComboBox::textHighlighted, m_file, &QLineEdit::setText);
    connect(recent, &QComboBox::textActivated, m_file, &QLineEdit::setText);
    return recent;
}

LinkDialog::Page LinkDialog::page() const
{
    return Page(std::find(m_pages.begin(), m_pages.end(), currentPage()) - m_pages.begin());
}

void LinkDialog::setText(const QString &text)
{
    m_text = text;
    for (QLineEdit *const field : m_texts) {
        const QSignalBlocker blocker(field);
        if (field->text() != text)
            field->setText(text);
    }
}

void LinkDialog::setLink(const QString &link)
{
    showLink(link);
    m_givenLink = link;
    m_linkAsShown = typedLink();
}

void LinkDialog::showLink(const QString &link)
{
    for (const char *scheme : internetSchemes) {
        if (!link.startsWith(scheme))
            continue;
        m_scheme = scheme;
        m_address->setText(link.mid(m_scheme.size()));
        setCurrentPage(m_pages[Internet]);
        return;
    }
    if (link.startsWith("mailto:")) {
        const QUrl url(link);
        m_mailAddress->setText(url.isValid() ? url.path() : link.mid(int(strlen("mailto:"))));
        if (url.isValid())
            m_subject->setText(QUrlQuery(url).queryItemValue("subject", QUrl::FullyDecoded));
        setCurrentPage(m_pages[Mail]);
    } else if (link.startsWith("file:/")) {
        m_file->setText(QUrl(link).toLocalFile());
        setCurrentPage(m_pages[File]);
    } else {
        m_target->setEditText(link);
        setCurrentPage(m_pages[Target]);
    }
}

QString LinkDialog::link() const
{
    const QString link = typedLink();
    return !link.isEmpty() && link == m_linkAsShown ? m_givenLink : link;
}

QString LinkDialog::typedLink() const
{
    switch (page()) {
    case Internet: {
        const QString address = m_address->text();
        const bool hasScheme = std::any_of(std::begin(internetSchemes), std::end(internetSchemes), [&](const char *scheme) { return address.contains(scheme); });
        return address.isEmpty() || hasScheme ? address : m_scheme + address;
    }
    case Mail: {
        QString address = m_mailAddress->text();
        if (!address.isEmpty() && !address.contains("mailto:"))
            address.prepend("mailto:");
        const QString subject = m_subject->text().trimmed();
        return subject.isEmpty() ? address : address + "?subject=" + QUrl::toPercentEncoding(subject);
    }
    case File: {
        const QString file = m_file->text();
        if (file.isEmpty())
            return file;
        const QUrl url = QUrl::fromUserInput(file, QString(), QUrl::AssumeLocalFile);
        return url.isValid() ? url.toString() : "file://" + file;
    }
    case Target: return m_target->currentText();
    case PageCount: break;
    }
    return QString();
}

void LinkDialog::accept()
{
    slotOk();
}

void LinkDialog::slotOk()
{
    const QString messages[] = {i18n("Internet address is empty"), i18n("Mail address is empty"), i18n("File name is empty"), i18n("Destination cell is empty")};
    if (link().isEmpty()) {
        VyAsk::tell(VyAsk::Error, messages[page()], this);
        return;
    }
    if (m_text.isEmpty())
        m_text = link();
    KPageDialog::accept();
}
