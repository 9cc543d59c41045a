// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportDesignPanel.h"

#include "EditorView.h"
#include "ReportData.h"
#include "ReportDefinition.h"
#include "ReportPages.h"
#include "ScriptPermissions.h"
#include "VyAsk.h"
#include "VyReportDesigner.h"

#include <KLocalizedString>
#include <KStandardAction>

#include <PageToolBar.h>
#include <QAction>
#include <QActionGroup>
#include <QComboBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QSaveFile>
#include <QScrollArea>
#include <QSplitter>
#include <QTabWidget>
#include <QVBoxLayout>

namespace Report
{
// Puts a designer, a script editor and a preview into three tabs around one report. The designer
// holds the content, the combo box the source, and the script editor writes into a property of the
// designer, so definition() can gather the present state for both the preview and the file.
// Entries of the combo box stand in the order of the data list, which lets currentData() find the
// chosen one by its index. The preview is rendered when its tab comes to the front.
ReportDesignPanel::ReportDesignPanel(const QDomElement &element, const QList<ReportData *> &data, QWidget *parent)
    : QWidget(parent)
    , m_data(data)
    , m_source(new QComboBox)
    , m_script(new QPlainTextEdit)
    , m_preview(new ReportPages)
    , m_areScriptsAllowed(ScriptPermissions::isGiven(QUrl(), element.ownerDocument()))
{
    const ReportDefinition definition(element);
    m_designer = definition.content.isNull() ? new VyReportDesigner(nullptr) : new VyReportDesigner(nullptr, definition.content);
    for (const ReportData *source : data)
        m_source->addItem(source->caption(), source->sourceName());
    // A source that is not in the list gives -1, which becomes the first entry. Without any data
    // the combo box stays empty and its index -1, so currentData() is null.
    m_source->setCurrentIndex(qMax(0, m_source->findData(definition.source)));
    m_designer->setReportData(currentData());
    // Comes after the set-up, so that loading a report does not count as a change by the user.
    m_designer->setModified(false);
    // activated() tells only of choices by the user, not of setCurrentIndex(); that is why the
    // first data were set by hand above.
    connect(m_source, qOverload<int>(&QComboBox::activated), this, [this] { m_designer->setReportData(currentData()); });

    // The lambda below keeps this reference, so the property must stay in the designer's set for
    // as long as the text can change.
    VyProperty::Property &script = m_designer->propertySet()->property("script");
    // Filled before textChanged is connected, or the loaded script would be written straight back
    // as if it had been typed.
    m_script->setPlainText(script.value().toString());
    m_script->setTabChangesFocus(true);
    connect(m_script, &QPlainTextEdit::textChanged, this, [this, &script] { script.setValue(m_script->toPlainText()); });

    // The permission has to be set first: showPreview() reads it, and would otherwise leave the
    // scripts out again.
    connect(m_preview, &ReportPages::scriptsAllowed, this, [this] {
        allowScripts();
        showPreview();
    });

    const auto tabs = new QTabWidget;
    tabs->addTab(createDesignPage(), i18n("Design"));
    tabs->addTab(m_script, i18n("Script"));
    tabs->addTab(m_preview, i18n("Preview"));
    connect(tabs, &QTabWidget::currentChanged, this, [this, tabs] {
        if (tabs->currentWidget() == m_preview)
            showPreview();
    });
    const auto layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(tabs);
}

QWidget *ReportDesignPanel::createDesignPage()
{
    const auto area = new QScrollArea;
    area->setWidget(m_designer);
    const auto properties = new VyProperty::EditorView;
    const auto showProperties = [this, properties] { properties->setPropertySet(m_designer->itemPropertySet()); };
    connect(m_designer, &VyReportDesigner::propertySetChanged, properties, showProperties);
    // The signal tells only of later changes, so the first set is shown by hand.
    showProperties();
    properties->setMinimumWidth(fontMetrics().averageCharWidth() * 40); // names and values side by side

    const auto splitter = new QSplitter;
    splitter->addWidget(area);
    splitter->addWidget(properties);
    splitter->setStretchFactor(0, 3);
    splitter->setStretchFactor(1, 1);

    QToolBar *const bar = createToolBar();
    addEditActions(*bar, *area);
    const auto page = new QWidget;
    const auto layout = new QVBoxLayout(page);
    layout->addWidget(bar);
    layout->addWidget(splitter, 1);
    return page;
}

QToolBar *ReportDesignPanel::createToolBar()
{
    const auto bar = new PageToolBar;
    bar->addWidget(new QLabel(i18n("Data:")));
    bar->addWidget(m_source);
    bar->addSeparator();

    const auto items = new QActionGroup(this);
    bar->addActions(VyReportDesigner::actions(items));
    // The object name of each action is the key by which the designer knows the kind of item to
    // insert.
    connect(items, &QActionGroup::triggered, m_designer, [this](const QAction *action) { m_designer->slotItem(action->objectName()); });
    // Releases the button once its item is in place. No action may be checked by then, hence the
    // test for null.
    connect(m_designer, &VyReportDesigner::itemInserted, items, [items] {
        if (items->checkedAction())
            items->checkedAction()->setChecked(false);
    });
    bar->addSeparator();
    bar->addAction(QIcon::fromTheme("document-properties"), i18n("Sections..."), m_designer, &VyReportDesigner::slotSectionEditor);
    bar->addAction(QIcon::fromTheme("document-save-as"), i18n("Save As..."), this, &ReportDesignPanel::saveAs);
    bar->addSeparator();
    return bar;
}

/// Their shortcuts count only where items are; elsewhere they are for texts.
void ReportDesignPanel::addEditActions(QToolBar &bar, QWidget &area)
{
    const auto add = [&](QAction *action) {
        action->setShortcutContext(Qt::WidgetWithChildrenShortcut);
        // A shortcut of this context works only in widgets that have the action and in their
        // children. The bar does not contain the designer, so the area needs the action too.
        area.addAction(action);
        bar.addAction(action);
    };
    add(KStandardAction::cut(m_designer, &VyReportDesigner::slotEditCut, this));
    add(KStandardAction::copy(m_designer, &VyReportDesigner::slotEditCopy, this));
    add(KStandardAction::paste(m_designer, qOverload<>(&VyReportDesigner::slotEditPaste), this));
    const auto action = [this](const char *icon, const QString &text, void (VyReportDesigner::*slot)()) {
        const auto made = new QAction(QIcon::fromTheme(icon), text, this);
        connect(made, &QAction::triggered, m_designer, slot);
        return made;
    };
    QAction *const remove = action("edit-delete", i18n("Delete"), &VyReportDesigner::slotEditDelete);
    remove->setShortcut(Qt::Key_Delete);
    add(remove);
    add(action("object-order-front", i18n("Raise"), &VyReportDesigner::slotRaiseSelected));
    add(action("object-order-back", i18n("Lower"), &VyReportDesigner::slotLowerSelected));
}

ReportData *ReportDesignPanel::currentData() const
{
    // value() gives null for an index outside the list, such as the -1 of an empty combo box.
    return m_data.value(m_source->currentIndex());
}

void ReportDesignPanel::showPreview()
{
    // Without data the preview keeps what it had. Only the project and the schedule are taken from
    // them, as the preview makes its own data for the source named in the definition.
    if (const ReportData *const data = currentData())
        m_preview->setReport(definition(), data->project(), data->scheduleManager(), m_areScriptsAllowed ? ReportPages::RunScripts : ReportPages::LeaveOutScripts);
}

QDomDocument ReportDesignPanel::definition() const
{
    ReportDefinition definition;
    definition.source = m_source->currentData().toString();
    definition.content = m_designer->document();
    return definition.toXml();
}

bool ReportDesignPanel::isModified() const
{
    return m_designer->isModified();
}

bool ReportDesignPanel::mayClose()
{
    // Unchanged reports close without a question. Otherwise only the answer "Discard" lets the
    // panel close, and any other keeps it open.
    if (!isModified())
        return true;
    VyAsk::Question question{VyAsk::ContinueCancel};
    question.text = i18n("The changes to this report will be lost.");
    question.okText = i18n("Discard");
    question.parent = this;
    question.dangerous = true;
    return VyAsk::ask(question).button == VyAsk::Continue;
}

void ReportDesignPanel::saveAs()
{
    VyAsk::Question question{VyAsk::SaveFile};
    question.caption = i18nc("@title:window", "Save Report Definition");
    question.preset = "report.tarvoreport";
    question.parent = this;
    const VyAsk::Answer answer = VyAsk::ask(question);
    if (answer.button != VyAsk::Ok)
        return;
    QSaveFile file(answer.text);
    // QSaveFile replaces the target only in commit(), so a failure at any of the three steps
    // leaves an earlier file as it was. The report then also stays modified, and mayClose() still
    // asks.
    if (file.open(QIODevice::WriteOnly) && file.write(definition().toByteArray()) >= 0 && file.commit())
        m_designer->setModified(false);
    else
        VyAsk::ask({VyAsk::Error, i18n("The report could not be written to \"%1\".", answer.text), question.caption, {}, {}, {}, this});
}
}
