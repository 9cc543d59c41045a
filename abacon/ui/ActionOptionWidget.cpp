// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ActionOptionWidget.h"

#include "GroupFlowLayout.h"

#include <VyToolBase.h>

#include <KLocalizedString>

#include <QDebug>
#include <QDomDocument>
#include <QFile>
#include <QHBoxLayout>
#include <QToolButton>
#include <QWidgetAction>

using namespace Orvanta::Abacon;

/// What the action brings along, or a button.
static QWidget *widgetFor(QAction *action, QWidget *panel)
{
    auto *const chooser = qobject_cast<QWidgetAction *>(action);
    // requestWidget() may return null even for a QWidgetAction; such an action gets a button like
    // any plain one.
    if (QWidget *const widget = chooser ? chooser->requestWidget(panel) : nullptr) {
        if (widget->inherits("QFontComboBox")) // as wide as the longest name of a font
            widget->setMinimumWidth(widget->minimumSizeHint().width() / 2);
        return widget;
    }
    auto *const button = new QToolButton(panel);
    // A click on the button leaves the keyboard where it is, for instance in a field where a cell
    // is being typed.
    button->setFocusPolicy(Qt::NoFocus);
    button->setDefaultAction(action);
    return button;
}

// Turns one description into a panel: each "group" child becomes a line, and its "action" children
// are looked up in the tool by name and placed in the order of the file.
ActionOptionWidget::ActionOptionWidget(const VyToolBase *tool, const QDomElement &description, QWidget *parent)
    : QWidget(parent)
{
    const QString name = description.attribute("name");
    setObjectName(name);
    // An empty message is not meant for i18n(), so a panel without a name gets an empty title.
    setWindowTitle(name.isEmpty() ? name : i18n(name.toUtf8().constData()));
    auto *const layout = new GroupFlowLayout(this);
    for (QDomElement group = description.firstChildElement("group"); !group.isNull(); group = group.nextSiblingElement("group")) {
        // The whole line is one item of the flow layout, which is why a group isn't torn apart
        // when the panel wraps.
        auto *const line = new QHBoxLayout;
        layout->addItem(line);
        for (QDomElement entry = group.firstChildElement("action"); !entry.isNull(); entry = entry.nextSiblingElement("action")) {
            // An unknown name costs only its own widget; the rest of the panel is still built.
            if (QAction *const action = tool->action(entry.attribute("name")))
                line->addWidget(widgetFor(action, this));
            else
                qWarning() << "unknown action" << entry.attribute("name") << "in CellToolOptionWidgets.xml";
        }
    }
    auto *const spacer = new QWidget(this);
    spacer->setObjectName("SpecialSpacer");
    layout->addWidget(spacer);
}

QList<QWidget *> ActionOptionWidget::panels(const VyToolBase *tool, const QString &fileName)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly)) {
        qWarning() << "couldn't open CellToolOptionWidgets.xml file" << fileName;
        return {};
    }
    QDomDocument document;
    QString problem;
    int line = 0, column = 0;
    // A syntax error anywhere in the file means no panels at all, not just those before the error.
    if (!document.setContent(&file, &problem, &line, &column)) {
        qWarning() << "couldn't parse CellToolOptionWidgets.xml file:" << problem << "on line" << line << "column" << column;
        return {};
    }
    QList<QWidget *> panels;
    const QDomNodeList descriptions = document.elementsByTagName("optionWidget");
    // The panels come in the order of the file and without a parent, so whoever calls this has to
    // give them one or delete them.
    for (int i = 0; i < descriptions.size(); ++i)
        panels.append(new ActionOptionWidget(tool, descriptions.at(i).toElement()));
    return panels;
}
