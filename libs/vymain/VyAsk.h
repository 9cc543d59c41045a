// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

#include <functional>
#include <QStringList>

class QWidget;

/**
 * The only way to a message box or a question.
 *
 * Who runs without a window sets no handler; then nothing blocks: the text is
 * logged, a notice is answered with `Ok` and a question with its `unattended`.
 */
class VYMAIN_EXPORT VyAsk
{
public:
    // clang-format off
    enum Kind { Error, Sorry, Information, ContinueCancel, YesNo, YesNoCancel, Text, Password, NewPassword, OpenFile, SaveFile,
                Notice }; ///< Closes by itself and is answered with `Ok` at once.
    // clang-format on
    enum Button {
        Ok = 1,
        Cancel = 2,
        Yes = 3,
        No = 4,
        Continue = 5,
    };

    struct Question {
        Kind kind;
        QString text = {}, caption = {}, okText = {}, preset = {}, dontAskAgain = {};
        QWidget *parent = nullptr;
        bool richText = false; ///< The text is HTML, and the caller has escaped what comes from files.
        bool dangerous = false;
        Button unattended = Cancel;
        QStringList mimeTypes = {}; ///< What `OpenFile` and `SaveFile` offer.
        QString noText = {}; ///< In place of "No".
        bool offersPassword = false; ///< `SaveFile` has each type a second time, with a password.
        bool withPassword = false; ///< Which of the two is chosen at first.
        bool hasSeveralLines = false; ///< A `Text` in which Return begins another one.
    };
    struct Answer {
        Button button;
        QString text;
        bool withPassword = false;
    };
    using Opens = std::function<bool(const QString &password)>;

    static Answer ask(const Question &question);
    /// Says one sentence: an `Error`, `Sorry` or `Information`.
    static void tell(Kind kind, const QString &text, QWidget *parent = nullptr);
    /// As HTML; the caller has escaped what comes from files.
    static void tellHtml(Kind kind, const QString &text, QWidget *parent = nullptr);
    /// Tries the password that is given, then asks until one opens what `name` stands for. False if nobody knows it.
    static bool password(const QString &name, QString &password, const Opens &opens);
    /// An empty handler means that nobody is there.
    static void setHandler(const std::function<Answer(const Question &)> &handler);
    /// Asks nobody meanwhile, for who is there is busy with something else.
    static void unattended(const std::function<void()> &work);
};
