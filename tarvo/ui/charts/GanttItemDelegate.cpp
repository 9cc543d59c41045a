// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GanttItemDelegate.h"

#include "ConfigBase.h"
#include "GanttArrow.h"
#include "GanttRowsModel.h"

#include <KGanttStyleOptionGanttItem>
#include <QApplication>
#include <QFontMetricsF>
#include <QPainter>

namespace Mondrel
{
namespace
{
// Paints the bars, milestones, summaries and dependency lines of a chart and chooses their
// colours. For an item, paintGanttItem() first draws what lies behind it, then its shape by type,
// and the name last. itemBoundingSpan() has to reserve the room that this takes, so both rely on
// spanBehind() and itemText(). Colours come from the config that was set, or else from defaults
// owned by the delegate. Dependencies are left to GanttArrow.
constexpr double textGap = 6;

// An index without this data gives 0, which is TypeNone, and such items are neither measured nor
// painted.
KGantt::ItemType typeOf(const QModelIndex &index)
{
    return KGantt::ItemType(index.data(KGantt::ItemTypeRole).toInt());
}

void paintDiamond(QPainter *painter, const QPointF &center, double radius)
{
    const QPointF points[] = {{center.x(), center.y() - radius}, {center.x() + radius, center.y()}, {center.x(), center.y() + radius}, {center.x() - radius, center.y()}};
    painter->drawPolygon(points, 4);
}

/// A beam with a point at each end.
void paintSummary(QPainter *painter, const QRectF &rect)
{
    const double beam = rect.height() * 0.4;
    // A beam of 100 by 10 is 4 thick with points 5 wide. At a width of 6 the points get 3 each and
    // meet in the middle; without the limit their inner corners would cross.
    const double tip = qMin(rect.height() / 2, rect.width() / 2);
    const QPointF points[] = {rect.topLeft(), rect.topRight(), rect.bottomRight(), {rect.right() - tip, rect.top() + beam}, {rect.left() + tip, rect.top() + beam}, rect.bottomLeft()};
    painter->drawPolygon(points, 6);
}
}

GanttItemDelegate::GanttItemDelegate(QObject *parent)
    : KGantt::ItemDelegate(parent)
    , m_defaults(std::make_unique<ConfigBase>())
{
}

GanttItemDelegate::~GanttItemDelegate() = default;

// Colours

void GanttItemDelegate::setConfig(const ConfigBase *config)
{
    // The config is not copied, so it must live until another or null is set. Null brings back the
    // defaults.
    m_config = config;
}

const ConfigBase &GanttItemDelegate::config() const
{
    return m_config ? *m_config : *m_defaults;
}

QBrush GanttItemDelegate::criticalBrush() const
{
    return config().taskCriticalColor();
}

QBrush GanttItemDelegate::stateBrush(const QModelIndex &index, State state) const
{
    using Color = QBrush (ConfigBase::*)() const;
    // Both lists are indexed by the state, so their order must be that of the State enumerators.
    constexpr Color task[] = {&ConfigBase::taskNormalColor, &ConfigBase::taskErrorColor, &ConfigBase::taskCriticalColor, &ConfigBase::taskFinishedColor};
    constexpr Color milestone[] = {&ConfigBase::milestoneNormalColor, &ConfigBase::milestoneErrorColor, &ConfigBase::milestoneCriticalColor,
                                   &ConfigBase::milestoneFinishedColor};
    return (config().*(typeOf(index) == KGantt::TypeEvent ? milestone : task)[state])();
}

QBrush GanttItemDelegate::summaryBrush(const QModelIndex &index) const
{
    using Color = QBrush (ConfigBase::*)() const;
    constexpr Color levels[] = {&ConfigBase::summaryTaskLevelColor_1, &ConfigBase::summaryTaskLevelColor_2, &ConfigBase::summaryTaskLevelColor_3,
                                &ConfigBase::summaryTaskLevelColor_4};
    int level = 0;
    // Counts the parents in the tree, not in the rows of the chart. An item at the top has level
    // 0.
    for (QModelIndex parent = treeIndex(index).parent(); parent.isValid(); parent = parent.parent())
        ++level;
    // There are four colours, for levels 0 to 3; deeper summaries take the default one, as do all
    // when colours by level are off.
    const bool byLevel = config().summaryTaskLevelColorsEnabled() && level < int(std::size(levels));
    const QBrush brush = byLevel ? (config().*levels[level])() : config().summaryTaskDefaultColor();
    return brush.gradient() ? QBrush(brush.gradient()->stops().last().second) : brush; // a beam would only show the light top
}

const QVector<GanttItemDelegate::Switch> &GanttItemDelegate::switches()
{
    using D = GanttItemDelegate;
    // Built once and kept, since ChartPage::createSwitches() holds on to references into it. Each
    // entry points to the member it switches, so a new switch needs just a line here and its
    // member. The texts are translated later, when toString() is called.
    static const QVector<Switch> switches{
        {"show-resources", ki18n("Resources"), &D::showResources},
        {"show-text", ki18n("Names"), &D::showItemText},
        {"show-relations", ki18n("Dependencies"), &D::showRelations},
        {"show-completion", ki18n("Completion"), &D::showCompletion},
        {"show-float", ki18n("Float"), &D::showFloat},
        {"show-critical-tasks", ki18n("Critical Tasks"), &D::showCriticalTasks},
        {"show-critical-path", ki18n("Critical Path"), &D::showCriticalPath},
        {"show-constraints", ki18n("Time Constraints"), &D::showConstraints},
        {"show-errors", ki18n("Scheduling Errors"), &D::showErrors},
        {"show-appointments", ki18n("Working Hours"), &D::showAppointments},
        {"show-early-late", ki18n("Earliest Start to Latest Finish"), &D::showEarlyLate},
        {"show-nonworking", ki18n("Days Off"), &D::showNonworking},
    };
    return switches;
}

QPair<double, double> GanttItemDelegate::spanBehind(const KGantt::StyleOptionGanttItem &option, const QModelIndex &) const
{
    // Left and right edge, not a width. By default nothing reaches beyond the item; whoever paints
    // wider behind it must return the wider span, or the name is drawn over it and the room is too
    // small.
    return {option.itemRect.left(), option.itemRect.right()};
}

QString GanttItemDelegate::itemText(const QModelIndex &index, KGantt::ItemType) const
{
    return showItemText ? index.data(Qt::DisplayRole).toString() : QString();
}

QModelIndex GanttItemDelegate::treeIndex(const QModelIndex &index)
{
    // From a row of the chart to the item in the tree. Without such data the index is invalid, and
    // summaryBrush() then takes level 0.
    return index.data(GanttRowsModel::TreeIndex).toModelIndex();
}

QBrush GanttItemDelegate::barBrush(const QModelIndex &index) const
{
    // A bold font in the item's data is the sign of an error here. With the switch off, a bold
    // item is painted as a normal one.
    return stateBrush(index, showErrors && index.data(Qt::FontRole).value<QFont>().bold() ? Error : Normal);
}

int GanttItemDelegate::percentFinished(const QModelIndex &) const
{
    // Zero means that no completion is drawn.
    return 0;
}

KGantt::Span GanttItemDelegate::itemBoundingSpan(const KGantt::StyleOptionGanttItem &option, const QModelIndex &index) const
{
    const KGantt::ItemType type = typeOf(index);
    if (type == KGantt::TypeNone)
        return KGantt::Span();
    const double half = option.itemRect.height() / 2;
    // The gap counts twice, once before the name and once after it. This measures the
    // application's font, so names painted in a wider one could need more than is reserved.
    const double text = QFontMetricsF(QApplication::font()).horizontalAdvance(itemText(index, type)) + 2 * textGap;
    const auto behind = spanBehind(option, index);
    // Half the height on the left is for milestones, whose diamond is centred on the left edge.
    // For an item from 100 to 200, 16 high, with a name 50 wide, left is 100 - 8 - 1 = 91 and
    // right is 208 + 62 + 2 = 272.
    const double left = qMin(behind.first, option.itemRect.left()) - half - 1;
    const double right = qMax(behind.second, option.itemRect.right() + half) + text + 2;
    return KGantt::Span(left, right - left);
}

void GanttItemDelegate::paintGanttItem(QPainter *painter, const KGantt::StyleOptionGanttItem &option, const QModelIndex &index)
{
    const KGantt::ItemType type = typeOf(index);
    const QRectF &rect = option.itemRect;
    if (type == KGantt::TypeNone || rect.height() <= 0)
        return;

    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    // First, so that the item covers it. Brush and pen are set afterwards and don't depend on what
    // it leaves behind.
    paintBehind(painter, option, index);
    painter->setBrush(type == KGantt::TypeUser ? summaryBrush(index) : barBrush(index));
    painter->setPen(QPen(QColor(60, 60, 60), option.state & QStyle::State_Selected ? 1.6 : 0.8));
    // A milestone is a point in time at its left edge, so its shape ends half a height to the
    // right of that, whatever the width.
    const double end = type == KGantt::TypeEvent ? rect.left() + rect.height() / 2 : rect.right();
    // The name starts beyond whatever reaches further, the item or what lies behind it.
    const double textLeft = qMax(end, spanBehind(option, index).second) + textGap;
    if (type == KGantt::TypeEvent) {
        paintDiamond(painter, {rect.left(), rect.center().y()}, rect.height() * 0.45);
    } else if (type == KGantt::TypeUser) {
        paintSummary(painter, rect);
    } else {
        painter->drawRoundedRect(rect, 2, 2);
        // A dark stripe over the middle 30 percent of the height. At 40 percent, a bar 200 wide
        // and 20 high gets one of 80 by 6. The value should lie between 0 and 100, as nothing here
        // limits the stripe to the bar.
        if (const int percent = showCompletion ? percentFinished(index) : 0) {
            QRectF done = rect.adjusted(0, rect.height() * 0.35, 0, -rect.height() * 0.35);
            done.setWidth(rect.width() * percent / 100);
            painter->fillRect(done, QColor(40, 40, 40));
        }
    }
    // Names stand beside the bars on the background, so they take the palette's colour instead of
    // the outline's.
    painter->setPen(option.palette.color(QPalette::Text));
    const QString text = itemText(index, type);
    if (!text.isEmpty())
        painter->drawText(QRectF(textLeft, option.boundingRect.top(), option.boundingRect.right() - textLeft + textGap, option.boundingRect.height()),
                          Qt::AlignLeft | Qt::AlignVCenter | Qt::TextDontClip, text);
    painter->restore();
}

QRectF GanttItemDelegate::constraintBoundingRect(const QPointF &start, const QPointF &end, const KGantt::Constraint &constraint) const
{
    // Built from the same values as in paintConstraintItem(), so that the reserved room fits the
    // painted line.
    return GanttArrow(start, end, constraint.relationType()).boundingRect();
}

void GanttItemDelegate::paintConstraintItem(QPainter *painter, const QStyleOptionGraphicsItem &, const QPointF &start, const QPointF &end,
                                            const KGantt::Constraint &constraint)
{
    // A pen that comes with the constraint goes before the default one.
    const QVariant pen = constraint.data(KGantt::Constraint::ValidConstraintPen);
    GanttArrow(start, end, constraint.relationType()).paint(painter, pen.isValid() ? pen.value<QPen>() : QPen(QColor(80, 95, 115)));
}
}
