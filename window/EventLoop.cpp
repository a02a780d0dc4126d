/*
 * Serves the toolkit's events on behalf of the core's queue: read() handles what has come while
 * the core computes, wait() sleeps until something comes or the time is up, and wake() ends that
 * sleep.
 */
#include "window/EventLoop.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>

EventLoop::EventLoop()
{
    m_end.setSingleShot(true);
    m_end.setTimerType(Qt::PreciseTimer);
    zr::setEventSource(this);
}

EventLoop::~EventLoop()
{
    zr::setEventSource(nullptr);
}

void EventLoop::read()
{
    constexpr std::chrono::milliseconds isLong(700);
    // Once 700 ms have gone by without a rest, every read() calls this, until hasRested() sets the
    // time anew.
    if (onLongWork && std::chrono::steady_clock::now() > s_lastRest + isLong)
        onLongWork();
    QCoreApplication::processEvents();
}

void EventLoop::wait(int milliseconds)
{
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // only the main loop would do it
    // A negative time starts no timer, so that only an event or wake() ends the sleep.
    if (milliseconds >= 0)
        m_end.start(milliseconds); // without a receiver: it only ends the sleep
    s_isWaiting = true;
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    s_isWaiting = false;
    m_end.stop();
    hasRested();
}

void EventLoop::wake()
{
    if (auto* dispatcher = QAbstractEventDispatcher::instance(qApp->thread()))
        dispatcher->wakeUp();
}
