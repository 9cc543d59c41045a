// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AskDialogs.h"

#include <KLocalizedString>
#include <KMessageBox>
#include <KNewPasswordDialog>
#include <KPassivePopup>
#include <KPasswordDialog>
#include <QApplication>
#include <QFileDialog>
#include <QInputDialog>
#include <QLineEdit>
#include <QMimeDatabase>
#include <QPlainTextEdit>
#include <QPointer>
#include <QShortcut>
#include <QStandardPaths>
#include <QTimer>
#include <VyFilterManager.h>

namespace
{
/// Who must answer can point at things, even if the program was busy when it asked.
struct WorkingPointer {
    // Override cursors form a stack: this one covers a busy cursor, and the destructor takes just
    // this one off again, so the busy cursor returns.
    WorkingPointer() { QGuiApplication::setOverrideCursor(Qt::ArrowCursor); }
    ~WorkingPointer() { QGuiApplication::restoreOverrideCursor(); }
};

QString markup(const VyAsk::Question &question)
{
    if (question.richText)
        return question.text;
    // Escaping comes first, otherwise the inserted line breaks would be escaped too. "a < b"
    // becomes "a &lt; b" and is shown as typed.
    return "<qt>" + question.text.toHtmlEscaped().replace('\n', "<br>") + "</qt>";
}

// A caller's own text replaces the whole standard button, including its icon.
KGuiItem button(const QString &text, const KGuiItem &standard)
{
    return text.isEmpty() ? standard : KGuiItem(text);
}

// `dontAskAgain` is the name under which KMessageBox remembers that the user wants no more of this
// question. It then returns at once, without a dialog, so an answer need not mean that somebody
// has just clicked.
VyAsk::Answer askForButton(const VyAsk::Question &question)
{
    const QString text = markup(question);
    const KGuiItem yes = button(question.okText, KGuiItem(i18n("Yes"), "dialog-ok-apply"));
    const KGuiItem no = button(question.noText, KGuiItem(i18n("No"), "process-stop"));
    // Dangerous makes Cancel or No the default button, so that a hasty Return does no damage.
    const KMessageBox::Options options = question.dangerous ? KMessageBox::Dangerous : KMessageBox::Option(0);

    // Messages with a single button leave this value as it is, so they are answered with Ok
    // however they are closed.
    int answer = KMessageBox::Ok;
    switch (question.kind) {
    case VyAsk::Information:
        KMessageBox::information(question.parent, text, question.caption, question.dontAskAgain);
        break;
    case VyAsk::ContinueCancel:
        // The button is made anew instead of taking `yes`, because without a text of its own it
        // must say "Continue" here.
        answer = KMessageBox::warningContinueCancel(question.parent, text, question.caption,
                                                    button(question.okText, KStandardGuiItem::cont()),
                                                    KStandardGuiItem::cancel(), question.dontAskAgain, options);
        break;
    case VyAsk::YesNo:
        answer = question.dangerous
            ? KMessageBox::warningTwoActions(question.parent, text, question.caption, yes, no, question.dontAskAgain, options)
            : KMessageBox::questionTwoActions(question.parent, text, question.caption, yes, no, question.dontAskAgain, options);
        break;
    case VyAsk::YesNoCancel:
        answer = KMessageBox::warningTwoActionsCancel(question.parent, text, question.caption, yes, no,
                                                      KStandardGuiItem::cancel(), question.dontAskAgain, options);
        break;
    default:
        KMessageBox::error(question.parent, text, question.caption);
    }
    return {VyAsk::Button(answer), QString()}; // both count their buttons alike
}

// A cancelled dialog never hands over text. An empty text together with Ok means that the user
// confirmed an empty field.
VyAsk::Answer answer(bool accepted, const QString &text)
{
    return accepted ? VyAsk::Answer{VyAsk::Ok, text} : VyAsk::Answer{VyAsk::Cancel, QString()};
}

VyAsk::Answer askForText(const VyAsk::Question &question)
{
    constexpr int letters = 60; // enough for a title, which windows otherwise cut
    // exec() runs an event loop in which the parent, and the dialog with it, may be destroyed. The
    // QPointer then becomes null, which is why it is tested after exec() and before the text is
    // read. Deleting null does nothing.
    const QPointer<QInputDialog> dialog = new QInputDialog(question.parent);
    dialog->setWindowTitle(question.caption);
    dialog->setLabelText(question.text);
    // A preset with line breaks needs the larger field even if the caller didn't ask for it, since
    // a single-line field can't show them as lines.
    dialog->setOption(QInputDialog::UsePlainTextEditForTextInput, question.hasSeveralLines || question.preset.contains('\n'));
    dialog->setTextValue(question.preset);
    dialog->resize(dialog->fontMetrics().averageCharWidth() * letters, dialog->sizeHint().height());
    if (auto *const lines = dialog->findChild<QPlainTextEdit *>()) { // in which Return is a letter
        // Otherwise Tab would be typed into the text, and the keyboard would not get to the
        // buttons.
        lines->setTabChangesFocus(true);
        QTimer::singleShot(0, lines, [lines] { lines->moveCursor(QTextCursor::End); }); // shown, all is marked: one letter would replace it
        // With Ctrl, both Return and the Enter key of the number pad close the dialog, as plain
        // Return does in a single-line field.
        for (const int key : {Qt::Key_Return, Qt::Key_Enter})
            QObject::connect(new QShortcut(Qt::CTRL + key, dialog), &QShortcut::activated, dialog, &QDialog::accept);
    }
    const bool accepted = dialog->exec() == QDialog::Accepted && dialog;
    const VyAsk::Answer result = answer(accepted, accepted ? dialog->textValue() : QString());
    delete dialog;
    return result;
}

void prepare(KPasswordDialog *) { }

/// Having no password is something else than having a weak one: whoever asks says what it means.
void prepare(KNewPasswordDialog *dialog)
{
    // The usual level must be read before the last line of this function sets it to 0.
    const int usual = dialog->passwordStrengthWarningLevel();
    // Level 0 turns the warning off while the field is empty; the first letter brings the usual
    // level back. The lambda copies what it needs, because it is called long after this function
    // has returned.
    const auto warn = [=](const QString &password) { dialog->setPasswordStrengthWarningLevel(password.isEmpty() ? 0 : usual); };
    for (const QLineEdit *field : dialog->findChildren<QLineEdit *>())
        QObject::connect(field, &QLineEdit::textChanged, dialog, warn);
    // textChanged has not been emitted yet, so the empty state at the start is set by hand.
    warn(QString());
}

/// KPasswordDialog, or KNewPasswordDialog where the password is typed twice.
template<typename Dialog>
VyAsk::Answer askForPassword(const VyAsk::Question &question)
{
    const QPointer<Dialog> dialog = new Dialog(question.parent);
    dialog->setWindowTitle(question.caption);
    dialog->setPrompt(markup(question));
    // The overload is chosen by the type of the dialog: it does nothing for KPasswordDialog and
    // sets up the warning for KNewPasswordDialog.
    prepare(dialog);
    // As in askForText(), the dialog may have vanished with its parent during exec().
    const bool accepted = dialog->exec() == QDialog::Accepted && dialog;
    const VyAsk::Answer result = answer(accepted, accepted ? dialog->password() : QString());
    delete dialog;
    return result;
}

// Unlike the other questions this one doesn't wait: it returns Ok while the popup is still to be
// seen. The popup deletes itself when it goes away, so nobody has to keep it.
VyAsk::Answer showNotice(const VyAsk::Question &question)
{
    auto *popup = new KPassivePopup(question.parent);
    popup->setAutoDelete(true);
    popup->setView(question.caption, markup(question));
    popup->show();
    return {VyAsk::Ok, QString()};
}

QString documentFolder()
{
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    // The standard location is only a path and need not exist, so the home folder takes its place.
    return QFileInfo::exists(documents) ? documents : QDir::homePath();
}

/// What a file may be.
struct KindOfFile {
    QString filter;
    QString suffix = {};
    bool hasPassword = false;
};

// The order counts for askForFile(): first all types without a password, then, if offered, the
// same types with one. Two types thus give the entries 0 and 1, then 2 and 3. When opening, an
// entry for all of them may come in front.
QVector<KindOfFile> kindsOfFiles(const VyAsk::Question &question)
{
    QVector<KindOfFile> kinds;
    QStringList allPatterns;
    for (const bool hasPassword : {false, true}) {
        for (const QString &name : question.mimeTypes) {
            const QMimeType type = QMimeDatabase().mimeTypeForName(name);
            const QString patterns = type.globPatterns().join(' '), text = VyFilterManager::nameOfType(type);
            const QString filter = hasPassword ? i18n("%1 with a password (%2)", text, patterns) : QString("%1 (%2)").arg(text, patterns);
            if (!hasPassword || question.offersPassword)
                kinds.append({filter, type.preferredSuffix(), hasPassword});
            allPatterns += type.globPatterns();
        }
    }
    // Both rounds of the loop add the same patterns, and types can share some.
    allPatterns.removeDuplicates();
    if (question.kind == VyAsk::OpenFile && kinds.size() > 1) // who opens a file need not know its type
        kinds.prepend({i18n("All supported files (%1)", allPatterns.join(' '))});
    return kinds;
}

VyAsk::Answer askForFile(const VyAsk::Question &question)
{
    const bool saves = question.kind == VyAsk::SaveFile;
    const QPointer<QFileDialog> dialog = new QFileDialog(question.parent, question.caption);
    dialog->setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog->setFileMode(saves ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
    if (!question.okText.isEmpty())
        dialog->setLabelText(QFileDialog::Accept, question.okText);
    const QVector<KindOfFile> kinds = kindsOfFiles(question);
    QStringList filters;
    for (const KindOfFile &kind : kinds)
        filters.append(kind.filter);
    if (!kinds.isEmpty())
        dialog->setNameFilters(filters);
    // The first kind with a password follows the plain ones: with three types to save as, those
    // are 0 to 2 and this is 3.
    if (question.withPassword)
        dialog->selectNameFilter(filters.value(question.mimeTypes.size()));
    // The dialog knows only the text of the filter, so the kind is looked up by it. If the text
    // isn't found, indexOf() gives -1 and value() a default KindOfFile, with neither suffix nor
    // password.
    const auto chosenKind = [&] { return kinds.value(filters.indexOf(dialog->selectedNameFilter())); };
    if (saves) {
        // Names without a suffix get that of the chosen type, which others need to open the file.
        const auto followType = [&] { dialog->setDefaultSuffix(chosenKind().suffix); };
        QObject::connect(dialog, &QFileDialog::filterSelected, dialog, followType);
        // The signal comes only when the user changes the type, so the suffix of the type selected
        // at the start is set here.
        followType();
    }
    // The preset may be a folder, a full path or a bare name. "/tmp/a.odt" opens /tmp with a.odt
    // selected, while "a.odt" is proposed in the folder for documents.
    const QFileInfo proposed(question.preset);
    if (proposed.isDir()) {
        dialog->setDirectory(proposed.filePath());
    } else {
        dialog->setDirectory(proposed.isAbsolute() ? proposed.path() : documentFolder());
        dialog->selectFile(proposed.fileName());
    }
    const bool accepted = dialog->exec() == QDialog::Accepted && dialog;
    VyAsk::Answer result = answer(accepted, accepted ? dialog->selectedFiles().value(0) : QString());
    // `accepted` comes first because chosenKind() uses the dialog, which exists for certain only
    // then. For the same reason this stands before the delete.
    result.withPassword = accepted && chosenKind().hasPassword;
    delete dialog;
    return result;
}

/// A program that is just starting, or asks from the background, has no active window. Without a parent the question
/// would soon lie hidden behind the window that waits for its answer.
QWidget *windowToAsk()
{
    if (QWidget *active = QApplication::activeWindow())
        return active;
    // A question that comes up during another dialog belongs on top of that one, since the windows
    // below it take no input.
    if (QWidget *modal = QApplication::activeModalWidget())
        return modal;
    const QWidgetList windows = QApplication::topLevelWidgets();
    // Only plain, visible windows qualify; popups, tooltips and the like also count as top-level
    // widgets. If there is none, the question goes without a parent.
    const auto shown = std::find_if(windows.cbegin(), windows.cend(), [](const QWidget *window) { return window->isVisible() && window->windowType() == Qt::Window; });
    return shown == windows.cend() ? nullptr : *shown;
}
}

VyAsk::Answer askWithDialog(const VyAsk::Question &asked)
{
    VyAsk::Question question = asked;
    if (!question.parent)
        question.parent = windowToAsk();
    // It lives until the return, and so as long as a dialog is waiting for its answer.
    const WorkingPointer pointer;

    switch (question.kind) {
    case VyAsk::Text:
        return askForText(question);
    case VyAsk::Password:
        return askForPassword<KPasswordDialog>(question);
    case VyAsk::NewPassword:
        return askForPassword<KNewPasswordDialog>(question);
    case VyAsk::OpenFile:
    case VyAsk::SaveFile:
        return askForFile(question);
    case VyAsk::Notice:
        return showNotice(question);
    // The kinds left over are those answered with a button.
    default:
        return askForButton(question);
    }
}
