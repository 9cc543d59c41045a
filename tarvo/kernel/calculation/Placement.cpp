// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Placement.h"

namespace Mondrel
{
namespace
{
/// What remains of a task is told in milliseconds: parts of a second are no work.
constexpr double least = 0.01;

// The moment that is reached first when going in this direction: of 10 and 20 it is 10 forward,
// but 20 backward.
qint64 nearer(qint64 a, qint64 b, Direction direction)
{
    return direction == Direction::Forward ? qMin(a, b) : qMax(a, b);
}

qint64 farther(qint64 a, qint64 b, Direction direction)
{
    return direction == Direction::Forward ? qMax(a, b) : qMin(a, b);
}

/// Joins what goes on, over nights too only if nothing lies between.
void append(QVector<Placement::Booking> *bookings, const Placement::Booking &added)
{
    // Only the latest booking of the same resource is compared; those of others in between are
    // skipped.
    for (auto booking = bookings->rbegin(); booking != bookings->rend(); ++booking) {
        if (booking->resource != added.resource)
            continue;
        if (booking->load == added.load && booking->end == added.start) {
            booking->end = added.end;
            return;
        }
        // Backward placing adds the earlier piece after the later one, so the booking there grows
        // at its start.
        if (booking->load == added.load && booking->start == added.end) {
            booking->start = added.start;
            return;
        }
        break;
    }
    bookings->append(added);
}
}

// With overbooking, what is already booked does not reduce what somebody has free.
TaskPlacer::TaskPlacer(TaskNetwork &network, const Horizon &horizon, bool overbooking)
    : m_network(network)
    , m_horizon(horizon)
    , m_overbooking(overbooking)
    , m_withBookings(!overbooking)
{
}

// The time is the start when going forward and the end when going backward. This only works out a
// placement; the resources' times change in book().
Placement TaskPlacer::place(const NetworkTask &task, qint64 time, Direction direction)
{
    Placement placement;
    placement.start = placement.end = time;
    if (task.kind == NetworkTask::Effort || task.kind == NetworkTask::Hours)
        placeWork(task, time, direction, &placement);
    // Work that found no room before the horizon loses its partial bookings and gets its plain
    // length from the given time. It stays marked as unfinished, so that the caller can tell.
    if (task.kind == NetworkTask::Elapsed || !placement.isFinished) {
        placement.bookings.clear();
        const qint64 length = std::llround(task.work);
        placement.start = direction == Direction::Forward ? time : time - length;
        placement.end = placement.start + length;
    }
    // What has begun keeps the given start, even if its people are free only later.
    if (task.isBegun && direction == Direction::Forward)
        placement.start = time;
    // The others are booked for the whole span, so start and end must be final by now.
    if (placement.isFinished)
        bookOthers(task.others, &placement);
    return placement;
}

// The span is given here, so nobody checks whether the work fits in: workers and others are booked
// with whatever they have free.
Placement TaskPlacer::placeBetween(const NetworkTask &task, qint64 start, qint64 end)
{
    Placement placement;
    placement.start = start;
    placement.end = end;
    bookOthers(task.workers + task.others, &placement);
    return placement;
}

/// The summed rate of all requests, with what each resource gives in m_loads, and until when that holds.
double TaskPlacer::rateAt(const QVector<NetworkRequest> &requests, qint64 time, Direction direction, qint64 *until)
{
    // Each call overwrites m_loads, so callers must use it before they ask again. The limit comes
    // in through until, which may only move nearer.
    m_loads.clear();
    // The reference holds only until another resource is added, as the list may move then.
    const auto load = [this](int resource) -> Load & {
        for (Load &there : m_loads) {
            if (there.resource == resource)
                return there;
        }
        m_loads.append({resource, 0, 0});
        return m_loads.last();
    };

    double sum = 0;
    const qint64 limit = *until;
    for (const NetworkRequest &request : requests) {
        // Nothing happens before the last of those who are away is back.
        qint64 change = limit;
        // If somebody is away, the next moment worth a look is when the last of them returns;
        // otherwise it is the first change of anyone's free units. That counts for requests that
        // give nothing now, too.
        qint64 back = time;
        const auto freeUnits = [&](int resource) {
            const WorkTime::Stretch stretch = m_network.times[size_t(resource)]->free(time, direction, m_withBookings);
            change = nearer(change, stretch.until, direction);
            if (stretch.free <= 0)
                back = farther(back, stretch.until, direction);
            return stretch.free;
        };
        // Two requests may name the same resource: with 100 free and 60 asked by each, the second
        // gets 40.
        double units = qMin<double>(request.units, freeUnits(request.resource) - load(request.resource).asked);
        for (int required : request.required)
            units = qMin(units, freeUnits(required));
        *until = nearer(*until, back == time ? change : back, direction);
        if (units <= 0)
            continue;
        sum += units;
        load(request.resource).asked += units;
        // Requests share what they require: 50 and 80 units need 80 of it, not 130.
        for (int required : request.required)
            load(required).required = qMax(load(required).required, units);
    }
    // Units are percents, so 100 of them do one second of work in a second.
    return sum / 100;
}

QVector<NetworkRequest> TaskPlacer::workersOf(const NetworkTask &task)
{
    // Hours of a calendar are treated as work of one resource that gives 100 units.
    return task.kind == NetworkTask::Effort ? task.workers : QVector<NetworkRequest>{{task.calendar, 100, {}}};
}

qint64 TaskPlacer::lastWorkUntil(const NetworkTask &task, qint64 time)
{
    if (task.kind == NetworkTask::Milestone || task.kind == NetworkTask::Elapsed)
        return time;
    const QVector<NetworkRequest> workers = workersOf(task);
    // Bookings are left out for this search only; the former setting must be back before anything
    // else is placed.
    const bool withBookings = std::exchange(m_withBookings, false);
    qint64 found = time;
    while (found > m_horizon.start) {
        qint64 until = m_horizon.start;
        if (rateAt(workers, found, Direction::Backward, &until) > 0)
            break;
        found = until;
    }
    m_withBookings = withBookings;
    // If no working time is found after the start of the horizon, the given time stays.
    return found > m_horizon.start ? found : time;
}

/// Working time in which nobody is free.
qint64 TaskPlacer::waitBetween(const QVector<NetworkRequest> &requests, qint64 from, qint64 to)
{
    qint64 longest = 0;
    for (const NetworkRequest &request : requests) {
        // A request waits only while all it needs would be at work: 8 hours of a worker and 5 of
        // what he requires make 5. The longest wait of all requests counts.
        qint64 wait = m_network.times[size_t(request.resource)]->workBetween(from, to);
        for (int required : request.required)
            wait = qMin(wait, m_network.times[size_t(required)]->workBetween(from, to));
        longest = qMax(longest, wait);
    }
    return longest;
}

void TaskPlacer::placeWork(const NetworkTask &task, qint64 time, Direction direction, Placement *placement)
{
    const bool forward = direction == Direction::Forward;
    const qint64 limit = forward ? m_horizon.end : m_horizon.start;
    const QVector<NetworkRequest> requests = workersOf(task);
    // For these a gap never leads to a new beginning. Otherwise, work is not torn apart by a wait
    // that is longer than the part before it.
    const bool mayWait = task.isBegun || task.hasFixedDate || task.kind != NetworkTask::Effort || !m_withBookings;
    double remaining = task.work;
    bool hasBegun = false;
    qint64 worked = 0, waited = 0;
    while (forward ? time < limit : time > limit) {
        qint64 until = limit;
        const double rate = rateAt(requests, time, direction, &until);
        if (rate > 0) {
            // The part before the gap in time is what has been done when going forward, but what
            // still remains when going backward. After 2 hours of work and 3 of waiting, a forward
            // search begins anew here; after 4 hours it goes on.
            const qint64 beforeWait = forward ? worked : qint64(remaining / rate);
            if (waited > beforeWait) {
                placement->bookings.clear();
                remaining = task.work;
                hasBegun = false;
                worked = 0;
            }
            // Each gap is judged alone, while the work before it adds up.
            waited = 0;
            // Rounded up to whole seconds, but without the tiny rest: 3600.004 seconds become
            // 3600, not 3601. At a rate of 0.5, 90 seconds of work need 180.
            const double needed = std::ceil(remaining / rate - least);
            const qint64 length = qMin(qAbs(until - time), qint64(needed));
            const qint64 next = forward ? time + length : time - length;
            if (!hasBegun)
                (forward ? placement->start : placement->end) = time;
            hasBegun = true;
            for (const Load &load : qAsConst(m_loads)) {
                // The calendar of an Hours task is no resource to book. Times are sorted, as next
                // lies before time when going backward.
                if (task.kind == NetworkTask::Effort && load.sum() > 0)
                    append(&placement->bookings, {load.resource, qMin(time, next), qMax(time, next), load.sum()});
            }
            worked += length;
            remaining -= length * rate;
            // Both are whole numbers, so they are equal exactly when the stretch is long enough
            // for the rest.
            if (length == needed) {
                (forward ? placement->end : placement->start) = next;
                return;
            }
        } else if (hasBegun && !mayWait) {
            // Stretches without work add up until somebody is free again; nights count only as far
            // as they are working time.
            waited += waitBetween(requests, qMin(time, until), qMax(time, until));
        }
        time = until;
    }
    placement->isFinished = false;
}

void TaskPlacer::bookOthers(const QVector<NetworkRequest> &requests, Placement *placement)
{
    // The resources' times do not know these bookings yet, so rateAt() still reports their units
    // as free.
    QVector<Placement::Booking> there; // what workers have with them, and somebody asks for as well
    for (const Placement::Booking &booking : qAsConst(placement->bookings)) {
        if (std::any_of(requests.cbegin(), requests.cend(), [&booking](const NetworkRequest &request) { return request.resource == booking.resource; }))
            there.append(booking);
    }
    qint64 time = placement->start;
    while (!requests.isEmpty() && time < placement->end) {
        qint64 until = placement->end;
        // Stretches are cut where such a booking starts or ends, so that what is subtracted below
        // holds for the whole stretch.
        for (const Placement::Booking &booking : qAsConst(there))
            until = booking.start > time ? qMin(until, booking.start) : booking.end > time ? qMin(until, booking.end)
                                                                                           : until;
        rateAt(requests, time, Direction::Forward, &until);
        for (const Load &load : qAsConst(m_loads)) {
            double more = load.sum();
            // Of 100 units with 60 booked already, only 40 are added.
            for (const Placement::Booking &booking : qAsConst(there))
                more -= booking.resource == load.resource && booking.start <= time && time < booking.end ? booking.load : 0;
            if (more > 0)
                append(&placement->bookings, {load.resource, time, until, more});
        }
        time = until;
    }
}

void TaskPlacer::book(const Placement &placement, bool takeBack)
{
    // Taking back books the negative load, so it needs the same placement that was booked before.
    for (const Placement::Booking &booking : placement.bookings)
        m_network.times[size_t(booking.resource)]->book(booking.start, booking.end, takeBack ? -booking.load : booking.load);
}
}
