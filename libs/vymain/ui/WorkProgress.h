// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <QElapsedTimer>
#include <QImage>
#include <QPointer>
#include <QRegion>

#include <functional>
#include <map>
#include <memory>
#include <utility>
#include <vector>

class QPaintEvent;
class QProgressBar;
class QToolButton;

/**
 * Shows in the status bar how far work is that has kept the windows waiting for a second, and lets people stop it there or
 * with Escape.
 *
 * The windows are painted meanwhile. Whatever else people do happens when the work is done, all of it and in its order: text that
 * is typed after a click belongs where that click was. The work ends when the program returns to its event loop.
 */
class VYMAINUI_EXPORT WorkProgress : public QObject
{
public:
    /// `isWhole` is asked when a second has passed. False: until the end the windows keep the picture that they show, since
    /// what they would paint is half changed.
    explicit WorkProgress(const std::function<bool()> &isWhole = [] { return false; });
    ~WorkProgress() override;

    /// Without a total nobody knows how much there is. False from the moment on when somebody wants to end the work.
    bool mayGoOn(qint64 done, qint64 total);
    bool closesWindow() const; ///< Somebody wants to close one as soon as the work is done.

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void show();
    void end();
    bool paintFormer(QWidget *widget, const QPaintEvent &event);

    struct Later {
        QPointer<QObject> receiver;
        std::unique_ptr<QEvent> event;
    };
    template<typename Event> void keep(QObject *receiver, const Event &event);
    void separateFromCounted();
    static void repeat(const Later &later);

    const std::function<bool()> m_isWhole;
    std::vector<Later> m_later;
    std::map<const QWidget *, QImage> m_pictures; ///< what the windows showed before
    std::vector<std::pair<QPointer<QWidget>, QRegion>> m_paintedFormer; ///< from these pictures
    QElapsedTimer m_sinceBegin;
    QElapsedTimer m_sinceShown;
    QPointer<QProgressBar> m_bar;
    QPointer<QToolButton> m_stop;
    bool m_wasIdle = false; ///< before the work: that doesn't count
    bool m_isShown = false;
    bool m_isAsking = false;
    bool m_isStopped = false;
};
