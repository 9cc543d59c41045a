// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StartUpWidget.h"

#include "VyMainWindow.h"
#include "VyPart.h"

#include <KConfigGroup>
#include <KLocalizedString>
#include <QApplication>
#include <QCheckBox>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QLabel>
#include <QListWidget>
#include <QMimeDatabase>
#include <QPushButton>
#include <QVBoxLayout>
#include <VyComponentData.h>
#include <VyDocument.h>

namespace
{
constexpr int widest = 760; // pixels; longer lines of a large window are no easier to read

// The entry BeginEmpty in this group links createSwitch(), which writes it, with show(), which
// reads it for the next start. Both take false if it is missing.
KConfigGroup startUpConfig(const VyPart *part)
{
    return part->component().config()->group("StartUp");
}
}

// Either the widget becomes the window's content and keeps the part as its child until a document
// is chosen, or the document is made empty and the part goes straight to the window.
void StartUpWidget::show(VyPart *part, VyMainWindow *window, bool always)
{
    if (always || !startUpConfig(part).readEntry("BeginEmpty", false)) {
        auto *widget = new StartUpWidget(part, window);
        window->setContent(widget);
        // Goes on to the focus proxy, the button that createButtons() has chosen.
        widget->setFocus();
        return;
    }
    part->document()->initEmpty();
    window->setPart(part);
}

StartUpWidget::StartUpWidget(VyPart *part, VyMainWindow *window)
    : QWidget(window)
    , m_part(part)
    , m_window(window)
{
    part->setParent(this); // until a window shows it

    auto *title = new QLabel(part->component().aboutData().displayName(), this);
    QFont font = title->font();
    font.setPointSizeF(font.pointSizeF() * 1.8);
    title->setFont(font);

    auto *content = new QWidget(this);
    content->setMaximumWidth(widest);
    auto *layout = new QVBoxLayout(content);
    layout->addWidget(title);
    layout->addLayout(createButtons());
    auto *lists = new QHBoxLayout;
    const auto addList = [&](const QString &title, const QList<QUrl> &files, const std::function<void(const QUrl &)> &open) {
        if (!files.isEmpty())
            lists->addLayout(createList(title, files, open));
    };
    addList(i18n("Recent Documents"), window->recentFiles(), [this](const QUrl &file) { m_window->openDocument(file); });
    addList(i18n("Templates"), templates(), [this](const QUrl &file) { beginLike(file); });
    layout->addLayout(lists, 1);
    if (part->isReadWrite())
        layout->addWidget(createSwitch());

    // The content gets 100 of 102 shares until it reaches its greatest width. In a window of 1000
    // pixels it takes 760, and about 120 remain on either side.
    auto *centered = new QHBoxLayout(this);
    centered->addStretch(1);
    centered->addWidget(content, 100);
    centered->addStretch(1);
}

QLayout *StartUpWidget::createButtons()
{
    auto *buttons = new QHBoxLayout;
    const auto add = [&](const char *icon, const QString &text) {
        auto *button = new QPushButton(QIcon::fromTheme(icon), text, this);
        // Outside a dialog this is what lets the Enter key press the focused button.
        button->setAutoDefault(true);
        buttons->addWidget(button);
        return button;
    };
    if (m_part->isReadWrite()) {
        QPushButton *empty = add("document-new", i18n("Empty &Document"));
        empty->setObjectName("emptyDocument");
        connect(empty, &QPushButton::clicked, this, &StartUpWidget::beginEmpty);
        setFocusProxy(empty);
    }
    QPushButton *open = add("document-open", i18n("&Open a File..."));
    connect(open, &QPushButton::clicked, m_window, &VyMainWindow::askForDocument);
    // The button for an empty document comes first if there is one; a part that only shows
    // documents leaves the focus to this one.
    if (!focusProxy())
        setFocusProxy(open);
    buttons->addStretch(1);
    return buttons;
}

QLayout *StartUpWidget::createList(const QString &title, const QList<QUrl> &files,
                                   const std::function<void(const QUrl &)> &open)
{
    auto *list = new QListWidget(this);
    list->setObjectName(title);
    for (const QUrl &file : files) {
        const QFileInfo info(file.toLocalFile());
        // Goes by the name alone, so that no file has to be read for the list.
        const QString icon = QMimeDatabase().mimeTypeForFile(info, QMimeDatabase::MatchExtension).iconName();
        // Only the last suffix is dropped: "report.v2.odt" appears as "report.v2". The tool tip
        // tells files of the same name apart.
        auto *item = new QListWidgetItem(QIcon::fromTheme(icon, QIcon::fromTheme("text-plain")), info.completeBaseName(), list);
        item->setToolTip(info.filePath());
        item->setData(Qt::UserRole, file);
    }
    // The function is copied into the connection, because the reference is to a temporary of the
    // constructor's call, long gone when somebody activates an item.
    connect(list, &QListWidget::itemActivated, this,
            [open](const QListWidgetItem *item) { open(item->data(Qt::UserRole).toUrl()); });

    auto *label = new QLabel(title, this);
    label->setBuddy(list);
    auto *layout = new QVBoxLayout;
    layout->addWidget(label);
    layout->addWidget(list, 1);
    return layout;
}

QWidget *StartUpWidget::createSwitch()
{
    auto *beginsEmpty = new QCheckBox(i18n("From now on begin with an &empty document"), this);
    // Set before the connection is made, so that showing the stored choice does not write it
    // again.
    beginsEmpty->setChecked(startUpConfig(m_part).readEntry("BeginEmpty", false));
    connect(beginsEmpty, &QCheckBox::toggled, this, [this](bool checked) {
        // Null once the part has been destroyed, which may happen before the widget goes.
        if (m_part)
            startUpConfig(m_part).writeEntry("BeginEmpty", checked);
    });
    return beginsEmpty;
}

QList<QUrl> StartUpWidget::templates() const
{
    QList<QUrl> files;
    // The pattern wants a last character other than a tilde: "letter.odt" matches, "letter.odt~"
    // does not.
    const QStringList paths = VyComponentData::findAllResources(m_part->templateType().toLatin1(), "*[!~]"); // no backups
    for (const QString &path : paths)
        files.append(QUrl::fromLocalFile(path));
    return files;
}

/// A program that only shows documents has none to begin with.
void StartUpWidget::beginEmpty()
{
    // The button for this is made only if the part can write, so the check is for others who call
    // this public method.
    if (!m_part->isReadWrite())
        return m_window->askForDocument();
    m_part->document()->initEmpty();
    m_window->setPart(m_part);
}

void StartUpWidget::beginLike(const QUrl &file)
{
    // The part may hold half a document after a failure.
    m_window->openTemplate(file);
}
