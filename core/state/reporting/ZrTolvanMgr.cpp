#include "reporting/ZrTolvanMgr.h"

#include <chrono>
#include <ctime>
#include <future>

#include "pal/workers.h"
#include "reporting/drawing_events.h"
#include "reporting/ICollabGraphServices.h"
#include "reporting/saved_versions.h"
#include "settings/product_texts.h"

namespace
{
std::unique_ptr<ZrTolvanMgr> running;

// A folder on a machine that no longer answers must not keep the program from ending.
constexpr std::chrono::seconds LongestWaitAtEnd{3};

ZrString secondsAsText(long long time)
{
    return ZrString::format(L"%lld", time);
}
} // namespace

ZrTolvanMgr* ZrTolvanMgr::instance()
{
    return running.get();
}

ZrTolvanMgr::ZrTolvanMgr(const ICollabGraphServices& services)
    : m_services(services), m_writer(std::make_unique<zr::SerialQueue>())
{
}

ZrTolvanMgr::~ZrTolvanMgr()
{
    const auto written = std::make_shared<std::promise<void>>();
    m_writer->add([written] { written->set_value(); });
    if (written->get_future().wait_for(LongestWaitAtEnd) == std::future_status::timeout)
        static_cast<void>(m_writer.release()); // its thread still uses it
}

bool ZrTolvanMgr::isEnabled() const
{
    return m_services.isTolvanCollabGraphEnabled();
}

ActivityEvent ZrTolvanMgr::eventNow() const
{
    ActivityEvent event;
    event.time = secondsAsText(std::time(nullptr));
    event.userName = zrGetUserName();
    event.product = GetProductName();
    return event;
}

void ZrTolvanMgr::logEvent(const wchar_t* operation, const EventSide& source, const EventSide& target)
{
    if (!isEnabled())
        return;
    ActivityEvent event = eventNow();
    event.operation = operation;
    event.source = source;
    event.target = target;
    m_writer->add([event, folder = m_services.eventsToPost()] { writeEventFile(folder, event); });
}

void ZrTolvanMgr::noteSaved(const ZrString& drawingId, const EventSide& saved)
{
    if (isEnabled())
        m_writer->add(
            [=, folder = m_services.savedVersions()] { SavedVersions(folder, drawingId).note(saved); });
}

void ZrTolvanMgr::noteOpened(const ZrString& drawingId, const EventSide& opened)
{
    if (!isEnabled())
        return;
    ActivityEvent event = eventNow();
    event.userName.clear(); // nobody knows who it was
    event.target = opened;
    m_writer->add([=, folder = m_services.savedVersions(), events = m_services.eventsToPost()]() mutable {
        SavedVersions versions(folder, drawingId);
        if (const auto change = versions.changeByOthers(opened)) {
            event.operation = change->operation;
            event.source = change->before;
            event.time = secondsAsText(change->time);
            writeEventFile(events, event);
        }
        versions.note(opened);
    });
}

bool startTrailwise()
{
    if (!running) {
        running = std::make_unique<ZrTolvanMgr>(localActivityServices());
        followDrawings();
    }
    return running->isEnabled();
}

void endTrailwise()
{
    if (running)
        stopFollowingDrawings();
    running.reset();
}
