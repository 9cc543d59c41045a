// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPointer>
#include <QWidget>

class QLayout;
class QUrl;
class VyMainWindow;
class VyPart;

/// What a window shows before it shows a document: the ways to get one.
class StartUpWidget : public QWidget
{
    Q_OBJECT
public:
    /// Takes the part over. Who always begins with an empty document gets that, unless `always` is set.
    static void show(VyPart *part, VyMainWindow *window, bool always);
    void beginEmpty();

private:
    StartUpWidget(VyPart *part, VyMainWindow *window);

    QLayout *createButtons();
    QLayout *createList(const QString &title, const QList<QUrl> &files, const std::function<void(const QUrl &)> &open);
    QWidget *createSwitch();
    QList<QUrl> templates() const;
    void beginLike(const QUrl &file);

    QPointer<VyPart> m_part;
    VyMainWindow *m_window;
};
