// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Factory.h"
#include "GanttView.h"
#include "ReportView.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"
#include "mndviewlistdialog.h"

#include <KComboBox>
#include <QDomDocument>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using namespace Mondrel;

namespace
{
// Tests the view selector through whole parts and main views. A test makes a Plan, opens one or
// more Window objects on its part and waits until hasViews() is true, because the list needn't be
// filled as soon as the window exists. It then changes the list directly, through the main view or
// through a dialog, and compares texts(), a flat picture of the tree in its own order. To check
// saving, the plan is written to a temporary folder and opened in another Plan. A Plan is declared
// before its windows, so the windows are destroyed first.
struct Window {
    explicit Window(PartPart *part)
        : view(part->createView(nullptr))
    {
    }

    View *main() const { return static_cast<View *>(view.get()); }
    ViewListWidget *list() const { return main()->viewList(); }
    bool isReady() const { return main()->hasViews(); }

    /// "Editors: Tasks, Resources"
    QStringList texts() const
    {
        QStringList lines;
        const auto categories = list()->categories();
        for (const ViewListItem *category : categories) {
            QStringList views;
            for (int i = 0; i < category->childCount(); ++i)
                views << category->child(i)->text(0);
            lines << category->text(0) + ": " + views.join(", ");
        }
        return lines;
    }

    std::unique_ptr<VyView> view;
};

// The part is declared before the document pointer because the document is constructed with
// part.get(), and members are initialised in the order of their declaration.
struct Plan {
    Plan()
        : part(new PartPart(nullptr))
        , document(new Mondrel::Part(part.get()))
    {
        part->setDocument(document);
        document->setAutoSave(0);
    }

    std::unique_ptr<PartPart> part;
    Mondrel::Part *document;
};

// An index out of range gives null, as QTreeWidgetItem::child() does.
ViewListItem *child(ViewListItem *category, int index)
{
    return static_cast<ViewListItem *>(category->child(index));
}
}

class ViewListTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void defaultViews();
    void uniqueTags();
    void comesBackAsSaved();
    void otherWindowFollows();
    void savesTheListThatWasChangedLast();
    void addsAndMovesViews();
};

void ViewListTest::defaultViews()
{
    Plan document;
    const Window window(document.part.get());
    QTRY_VERIFY(window.isReady());
    // clang-format off
    QCOMPARE(window.texts(), QStringList({
        "Editors: Work & Vacation, Cost Breakdown Structure, Resources, Tasks, Dependencies (Graphic), Dependencies (List), Schedules",
        "Views: Gantt, Milestone Gantt, Resource Assignments, Resource Assignments (Gantt), Cost Breakdown",
        "Execution: Project Performance Chart, Tasks Performance Chart, Task Status, Task Execution, Work Package View",
        "Reports: Task Status Report"}));
    // clang-format on
    QVERIFY(!document.document->isModified());
    QVERIFY(!static_cast<ReportView *>(window.list()->findView("ReportView"))->definition()->isNull());
}

void ViewListTest::uniqueTags()
{
    Plan document;
    const Window window(document.part.get());
    QTRY_VERIFY(window.isReady());
    // A free seed comes back as it is. Categories count as well as views, so "Editors" is already
    // taken and gets a number.
    QCOMPARE(window.list()->uniqueTag("New"), QString("New"));
    QCOMPARE(window.list()->uniqueTag("Editors"), QString("Editors-1"));
    ViewListItem *views = window.list()->findCategory("Views");
    // The default Gantt view holds the plain tag, so this one becomes "GanttView-1"; index 0 puts
    // it in front.
    window.main()->createView(views, "GanttView", "GanttView", "Mine", defaultTip, 0);
    QCOMPARE(child(views, 0)->tag(), QString("GanttView-1"));
    QCOMPARE(window.list()->uniqueTag("GanttView"), QString("GanttView-2"));
    // The lower-case spelling matches no kind of view, so the result is null.
    QCOMPARE(window.main()->createView(views, "ganttview", "x", QString(), QString(), -1), nullptr);
}

void ViewListTest::comesBackAsSaved()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("plan.tarvo");
    QStringList texts;
    {
        // The inner scope destroys the first plan and its window before the file is opened, so
        // what is compared below can only come from the file.
        Plan document;
        const Window window(document.part.get());
        QTRY_VERIFY(window.isReady());
        ViewListItem *weekly = window.list()->addCategory("Weekly", "Every week");
        weekly->setToolTip(0, "On Mondays");
        // The ampersand has to survive being written to XML and read back.
        window.main()->createView(weekly, "GanttView", "GanttView", "Bars & more", "Mine", -1);
        QVERIFY(document.document->isModified());
        window.list()->setSelected(child(weekly, 0));
        texts = window.texts();
        QVERIFY(document.document->saveNativeFormat(file));
        QVERIFY2(!document.document->isModified(), "the list is saved, too");
    }
    Plan document;
    QVERIFY(document.part->openUrl(QUrl::fromLocalFile(file)));
    const Window window(document.part.get());
    QTRY_VERIFY(window.isReady());
    QCOMPARE(window.texts(), texts);
    const ViewListItem *item = window.list()->currentItem();
    QVERIFY(item);
    QCOMPARE(item->tag(), QString("GanttView-1"));
    QCOMPARE(item->toolTip(0), QString("Mine"));
    QCOMPARE(item->parent()->toolTip(0), QString("On Mondays"));
    QCOMPARE(window.main()->canvas(), static_cast<QWidget *>(item->view()));
    // Filling the list from a file must not count as a change.
    QVERIFY(!document.document->isModified());
}

void ViewListTest::otherWindowFollows()
{
    Plan document;
    const Window first(document.part.get());
    QTRY_VERIFY(first.isReady());
    const Window second(document.part.get());
    QTRY_VERIFY(second.isReady());
    QCOMPARE(second.texts(), first.texts());

    first.main()->createView(first.list()->findCategory("Views"), "GanttView", "GanttView", "Mine", defaultTip, 1);
    QCOMPARE(second.texts(), first.texts());
    // Five default views and the new one.
    QCOMPARE(second.list()->findCategory("Views")->childCount(), 6);
    // Pointers are compared: the report views of both windows must work on the same definition,
    // not on equal copies.
    QCOMPARE(static_cast<ReportView *>(first.list()->findView("ReportView"))->definition(),
             static_cast<ReportView *>(second.list()->findView("ReportView"))->definition());

    ViewListItem *removed = second.list()->findItem("GanttView-1");
    second.list()->takeViewListItem(removed);
    // takeViewListItem() leaves the item and its view to the caller. The view goes first because
    // it is reached through the item.
    delete removed->view();
    delete removed;
    QCOMPARE(first.texts(), second.texts());
    // Only the default Gantt view is left, so the first window has deleted the view of its own
    // entry, too.
    QCOMPARE(first.main()->findChildren<GanttView *>().count(), 1);
}

void ViewListTest::savesTheListThatWasChangedLast()
{
    const QTemporaryDir folder;
    Plan document;
    const Window first(document.part.get());
    QTRY_VERIFY(first.isReady());
    auto second = std::make_unique<Window>(document.part.get());
    QTRY_VERIFY(second->isReady());
    // Setting the text on the item doesn't emit the list's modified(), so the next line has to
    // report the change.
    second->list()->findItem("GanttView")->setText(0, "Bars");
    second->list()->setModified();
    const QStringList texts = second->texts();
    const auto savedTexts = [&](const char *name) {
        document.document->saveNativeFormat(folder.filePath(name));
        Plan saved;
        saved.part->openUrl(QUrl::fromLocalFile(folder.filePath(name)));
        const Window window(saved.part.get());
        // QTRY_VERIFY can't be used here, as it returns without a value on failure. A window that
        // isn't ready in time gives an empty list, which fails the comparison.
        return QTest::qWaitFor([&] { return window.isReady(); }) ? window.texts() : QStringList();
    };
    QCOMPARE(savedTexts("open.tarvo"), texts);
    // With the second window closed, its list must still be the one that is saved, not that of the
    // window left open.
    second.reset();
    QCOMPARE(savedTexts("closed.tarvo"), texts);
    // The first list still says "Gantt" where the second said "Bars"; marking it modified is
    // enough to have it saved instead.
    first.list()->setModified();
    QCOMPARE(savedTexts("changed.tarvo"), first.texts());
}

void ViewListTest::addsAndMovesViews()
{
    Plan document;
    const Window window(document.part.get());
    QTRY_VERIFY(window.isReady());
    window.list()->setSelected(window.list()->findItem("GanttView"));

    ViewListDialog add(window.main(), *window.list(), nullptr);
    QVERIFY(!add.isButtonEnabled(KDialog::Ok));
    QCOMPARE(add.findChild<KComboBox *>("insertAfter")->currentText(), QString("Gantt"));
    QCOMPARE(add.findChild<QLineEdit *>("viewname")->text(), QString("Work & Vacation"));
    QCOMPARE(add.focusWidget(), add.findChild<QLineEdit *>("viewname"));
    auto *type = add.findChild<KComboBox *>("viewtype");
    type->setCurrentIndex(type->findText("Task Editor"));
    QCOMPARE(add.findChild<QLineEdit *>("viewname")->text(), QString("Tasks"));
    QSignalSpy created(&add, &ViewListDialog::viewCreated);
    add.button(KDialog::Ok)->click();
    QCOMPARE(created.count(), 1);
    QVERIFY(window.texts().at(1).startsWith("Views: Gantt, Tasks, Milestone Gantt"));

    const QStringList before = window.texts();
    ViewListEditViewDialog rename(*window.list(), window.list()->findItem("ResourceEditor"), nullptr);
    rename.findChild<QLineEdit *>("viewname")->setText("People");
    rename.button(KDialog::Ok)->click();
    // replace() changes the string it is called on, so it gets a copy of the first line.
    QCOMPARE(window.texts().first(), QString(before.first()).replace("Resources", "People"));

    // The default task editor has the plain tag, so the one added above is "TaskEditor-1".
    ViewListEditViewDialog edit(*window.list(), window.list()->findItem("TaskEditor-1"), nullptr);
    // No category has this name yet, so the dialog has to create one, which lands at the end.
    edit.findChild<KComboBox *>("category")->setEditText("Weekly");
    edit.findChild<QLineEdit *>("viewname")->setText("Plan");
    edit.button(KDialog::Ok)->click();
    QCOMPARE(window.texts().last(), QString("Weekly: Plan"));
    QCOMPARE(window.list()->currentItem()->tag(), QString("GanttView"));
}

QTEST_MAIN(ViewListTest)
#include "ViewListTest.moc"
