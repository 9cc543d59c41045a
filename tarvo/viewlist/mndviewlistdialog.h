// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <KDialog>
#include <QMap>

class KComboBox;
class QLineEdit;

namespace Mondrel
{
class View;
class ViewBase;
class ViewListItem;
class ViewListWidget;
struct AddableView;

/// The base of dialogs that add entries to the view selector or change them. They close when one is removed meanwhile.
class TARVOPRIVATE_EXPORT ViewListItemDialog : public KDialog
{
    Q_OBJECT
protected:
    ViewListItemDialog(const QString &caption, ViewListWidget &views, QWidget *parent);

    void slotButtonClicked(int button) override;
    virtual bool ok() = 0; ///< False if the dialog must stay open.

    void addCategoryFields(ViewListItem *placed = nullptr); ///< A view that is there already stays where it is, if nothing else is chosen.
    void addField(const QString &label, QWidget *field);
    void addNameFields();
    void fillAfter(const ViewListItem *category);
    virtual void changed();
    ViewListItem *chosenCategory(); ///< A name that no category has makes a new one.

    ViewListWidget &m_views;
    KComboBox *m_category = nullptr;
    KComboBox *m_insertAfter;
    QLineEdit *m_name, *m_tip;

private:
    QMap<QString, ViewListItem *> m_categories; ///< By their names.
    ViewListItem *m_placed = nullptr;
};

class TARVOPRIVATE_EXPORT ViewListDialog : public ViewListItemDialog
{
    Q_OBJECT
public:
    ViewListDialog(View *view, ViewListWidget &views, QWidget *parent);

Q_SIGNALS:
    void viewCreated(ViewBase *view);

protected:
    ViewListDialog(const QString &caption, const QList<AddableView> &types, View *view, ViewListWidget &views, QWidget *parent);
    bool ok() override;

private:
    void viewtypeChanged();

    View *m_view;
    KComboBox *m_type;
    bool m_nameEdited = false, m_tipEdited = false; ///< By the user; until then they follow the type.
};

class TARVOPRIVATE_EXPORT ViewListReportsDialog : public ViewListDialog
{
    Q_OBJECT
public:
    ViewListReportsDialog(View *view, ViewListWidget &views, QWidget *parent);
};

class TARVOPRIVATE_EXPORT ViewListEditViewDialog : public ViewListItemDialog
{
    Q_OBJECT
public:
    ViewListEditViewDialog(ViewListWidget &views, ViewListItem *item, QWidget *parent);

protected:
    bool ok() override;

private:
    ViewListItem *m_item;
};

class TARVOPRIVATE_EXPORT ViewListEditCategoryDialog : public ViewListItemDialog
{
    Q_OBJECT
public:
    ViewListEditCategoryDialog(ViewListWidget &views, ViewListItem *category, QWidget *parent);

protected:
    bool ok() override;

private:
    ViewListItem *m_item;
};
}
