#include "reporting/ZrTolvanMgr.h"

#include <chrono>
#include <future>

#include "pal/workers.h"
#include "reporting/drawing_events.h"
#include "reporting/ICollabGraphServices.h"
#include "reporting/interaction_telemetry.h"
#include "settings/product_texts.h"

namespace
{
std::unique_ptr<ZrTolvanMgr> running;

// A folder on a machine that no longer answers must not keep the program from ending.
constexpr std::chrono::seconds LongestWaitAtEnd{3};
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

void ZrTolvanMgr::logEvent(const wchar_t* operation, const EventSide& source, const EventSide& target)
{
    if (!isEnabled())
        return;
    using namespace std::chrono;
    const long long now = duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
    const ActivityEvent event{operation,       source,          target, ZrString::format(L"%lld", now),
                              zrGetUserName(), GetProductName()};
    m_writer->add([event, folder = m_services.eventsToPost()] { writeEventFile(folder, event); });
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
