// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <KPageDialog>

#include <array>

class QComboBox;
class QLineEdit;

namespace Orvanta::Abacon
{
class Selection;

/// Asks for a link to an address, a file or a cell, and for the text that stands for it. It changes nothing itself.
class ABACONCOMMON_EXPORT LinkDialog : public KPageDialog
{
    Q_OBJECT
public:
    LinkDialog(QWidget *parent, Selection *selection);

    QString text() const { return m_text; }
    QString link() const;

public Q_SLOTS:
    void setText(const QString &text);
    void setLink(const QString &link);
    void slotOk();
    void accept() override;

private:
    enum Page {
        Internet,
        Mail,
        File,
        Target,
        PageCount,
    };

    void addLinkPage(Page page, const QString &name, const QString &header, const char *icon, const QList<QPair<QString, QWidget *>> &controls);
    QWidget *fileField();
    QComboBox *recentFiles();
    Page page() const;
    void showLink(const QString &link);
    QString typedLink() const;

    QString m_text;
    QString m_givenLink; // goes back as it is while the fields say the same
    QString m_linkAsShown;
    QString m_scheme = "http://"; // of addresses that are typed without one
    std::array<KPageWidgetItem *, PageCount> m_pages;
    std::array<QLineEdit *, PageCount> m_texts;
    QLineEdit *m_address;
    QLineEdit *m_mailAddress;
    QLineEdit *m_subject;
    QLineEdit *m_file;
    QComboBox *m_target;
};
}
