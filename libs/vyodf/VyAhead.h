// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QThreadPool>

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <type_traits>
#include <utility>

/**
 * What another thread works out before it is asked for.
 *
 * The threads are those of Qt's pool, since starting one takes as long as much of the work. Whoever asks for something that
 * none of them has begun works it out himself: so nothing needs more threads than there are, and work may wait for other work.
 * What nobody asks for any more is left, or waited for if it has begun: it may use whatever outlives this.
 */
template<class T>
class VyAhead
{
public:
    VyAhead() = default;
    /// What doesn't take long waits for whoever asks.
    explicit VyAhead(std::function<T()> work, bool isLong = true)
        : m_task(std::make_shared<Task>(std::move(work)))
    {
        if (isLong)
            QThreadPool::globalInstance()->start([task = m_task] { task->run(); });
    }
    VyAhead(VyAhead &&) = default;
    VyAhead &operator=(VyAhead other)
    {
        std::swap(m_task, other.m_task);
        return *this;
    }
    ~VyAhead()
    {
        if (m_task && !m_task->begin())
            m_task->result.wait();
    }

    bool isValid() const { return bool(m_task); }
    /// Once.
    T take()
    {
        const std::shared_ptr<Task> task = std::exchange(m_task, nullptr);
        task->run();
        return task->result.get();
    }

private:
    struct Task {
        explicit Task(std::function<T()> work)
            : work(std::move(work))
        {
        }

        /// True for the first who asks.
        bool begin() { return !isBegun.exchange(true); }
        void run()
        {
            if (!begin())
                return;
            try {
                // What the work holds goes as soon as it is done.
                if constexpr (std::is_void_v<T>) {
                    std::exchange(work, nullptr)();
                    promise.set_value();
                } else {
                    T value = std::exchange(work, nullptr)();
                    promise.set_value(std::move(value));
                }
            } catch (...) {
                promise.set_exception(std::current_exception());
            }
        }

        std::function<T()> work;
        std::promise<T> promise;
        std::future<T> result = promise.get_future();
        std::atomic<bool> isBegun{false};
    };
    std::shared_ptr<Task> m_task;
};

/// What `work` answers. Another thread does it, and until then this one calls `meanwhile` again and again: windows can be painted.
template<typename Work>
auto answerOf(const Work &work, const std::function<void()> &meanwhile)
{
    auto answer = std::async(std::launch::async, work);
    while (answer.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
        meanwhile();
    return answer.get();
}
