// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <KDialog>
#include <QPointer>

class KJob;
class KUrlRequester;
class QRadioButton;

namespace Mondrel
{
class Node;
class Project;

/// Asks for a file, and where in the project its tasks are to go.
class TARVOPRIVATE_EXPORT InsertFileDialog : public KDialog
{
    Q_OBJECT
public:
    InsertFileDialog(Project &project, Node *current, QWidget *parent);

    QUrl url() const;
    Node *parentNode() const;
    Node *afterNode() const; ///< Null for the end.

private:
    void changed();

    Project &m_project;
    QPointer<Node> m_current; ///< Null for the project.
    QRadioButton *m_useProject, *m_isParent, *m_isAfter;
    KUrlRequester *m_url;
    QPointer<KJob> m_search; ///< For a file on another computer.
};
}
