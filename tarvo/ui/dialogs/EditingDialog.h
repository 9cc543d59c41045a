// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MacroCommand.h"
#include "mondrelui_export.h"

#include <KDialog>

namespace Mondrel
{
class Node;
class Project;
class PropertyForm;
class Resource;

/**
 * The base of dialogs that edit something of a project.
 *
 * They never change the project: their work is a command. Ok is possible once
 * something was typed or changed, and done once all that was typed can be read. They stand open beside the window, so they give up
 * when what they were made for leaves the project.
 */
class MONDRELUI_EXPORT EditingDialog : public KDialog
{
    Q_OBJECT
public:
    EditingDialog(const QString &caption, QWidget *parent);

    virtual MacroCommand *buildCommand(); ///< Null when nothing has changed; the caller owns it.
    void accept() override;

protected:
    void showEvent(QShowEvent *event) override;
    void watch(const Node &node);
    void watch(const Resource &resource);
    void setChanged() { enableButtonOk(true); }
    PropertyForm *formFor(Node &node, const QList<int> &properties); ///< Of NodeModel.

    /// Null for one without commands.
    static MacroCommand *orNull(std::unique_ptr<MacroCommand> macro);
};
}
