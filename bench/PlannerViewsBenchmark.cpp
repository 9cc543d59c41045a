// SPDX-License-Identifier: LGPL-2.0-or-later
// Views of a plan of 10,000 tasks: how long until they show, scroll and follow an edit
#include <benchmark/benchmark.h>
#include <BuiltinSchedulerPlugin.h>
#include <DependencyEditor.h>
#include <GanttTreeView.h>
#include <GanttView.h>
#include <GanttViewBase.h>
#include <QCoreApplication>
#include <QEvent>
#include <QScrollBar>
#include <RandomPlan.h>
#include <TaskEditor.h>
#include <TaskStatusView.h>

using namespace Mondrel;

static SampleProject &plan()
{
    static BuiltinSchedulerPlugin scheduler(nullptr);
    static SampleProject *plan = [] {
        auto *plan = new SampleProject;
        RandomPlan::fill(*plan, 10000, 200);
        scheduler.calculate(plan->project, plan->addManager(), true);
        return plan;
    }();
    return *plan;
}

/// Draws what has changed, as the window system would ask for at its next picture.
static void paint(QWidget &window)
{
    QCoreApplication::processEvents();
    QEvent picture(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(&window, &picture);
}

static void show(ViewBase &view)
{
    view.resize(1200, 800);
    view.setProject(&plan().project);
    view.updateReadWrite(true);
    view.show();
    paint(view);
}

template<class View>
static void firstShow(benchmark::State &state)
{
    plan();
    for (auto _ : state) {
        View view(nullptr, nullptr, nullptr);
        show(view);
    }
}
BENCHMARK_TEMPLATE(firstShow, TaskEditor)->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(firstShow, TaskStatusView)->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(firstShow, GanttView)->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(firstShow, DependencyEditor)->Unit(benchmark::kMillisecond);

static QAbstractScrollArea *treeOf(TaskTreePage &view) { return view.doubleTree()->slaveView(); }
static QAbstractScrollArea *treeOf(GanttView &view) { return view.chart()->treeView(); }

template<class View>
static void scrollByARow(benchmark::State &state)
{
    View view(nullptr, nullptr, nullptr);
    show(view);
    QScrollBar *bar = treeOf(view)->verticalScrollBar();
    int step = 0;
    for (auto _ : state) {
        bar->setValue((bar->maximum() / 2 + ++step * 20) % bar->maximum());
        paint(view);
    }
}
BENCHMARK_TEMPLATE(scrollByARow, TaskEditor)->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(scrollByARow, TaskStatusView)->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(scrollByARow, GanttView)->Unit(benchmark::kMillisecond);

template<class View>
static void changeAnEstimate(benchmark::State &state)
{
    View view(nullptr, nullptr, nullptr);
    show(view);
    const Node *task = plan().project.allNodes().at(5);
    int hours = 0;
    for (auto _ : state) {
        task->estimate()->setExpectedEstimate(1 + ++hours % 9);
        paint(view);
    }
}
BENCHMARK_TEMPLATE(changeAnEstimate, TaskEditor)->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(changeAnEstimate, TaskStatusView)->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(changeAnEstimate, GanttView)->Unit(benchmark::kMillisecond);
BENCHMARK_TEMPLATE(changeAnEstimate, DependencyEditor)->Unit(benchmark::kMillisecond);
