// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QElapsedTimer>
#include <QKeyEvent>
#include <QPointer>

#include <functional>
#include <memory>
#include <vector>

class QProgressBar;
class QToolButton;

namespace Orvanta::Abacon
{
/**
 * Shows in the status bar how far work is that takes longer than a second, and lets people stop it there or with Escape.
 *
 * The windows are painted meanwhile. What somebody types arrives when the work is done. Clicks and shortcuts would hit
 * what is about to change, and go.
 */
class ABACONCOMMON_EXPORT WorkProgress : public QObject
{
public:
    /// `prepare` is called before the windows are painted for the first time.
    explicit WorkProgress(const std::function<void()> &prepare = [] {})
        : m_prepare(prepare) { }
    ~WorkProgress() override;

    /// Begins with nothing done, and ends with everything or with the answer false.
    bool mayGoOn(qint64 done, qint64 total);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void show();
    void hide();

    struct Typed {
        QPointer<QObject> window;
        std::unique_ptr<QKeyEvent> key;
    };
    const std::function<void()> m_prepare;
    std::vector<Typed> m_typed;
    QElapsedTimer m_sinceBegin;
    QElapsedTimer m_sinceShown;
    QPointer<QProgressBar> m_bar;
    QPointer<QToolButton> m_stop;
    bool m_isStopped = false;
};
}
