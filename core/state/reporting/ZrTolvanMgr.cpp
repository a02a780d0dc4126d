#include "reporting/ZrTolvanMgr.h"

#include <ctime>
#include <memory>
#include <utility>

#include "reporting/CollabGraphApiHub.h"
#include "reporting/drawing_events.h"
#include "reporting/folder_identity.h"
#include "reporting/ICollabGraphServices.h"
#include "reporting/saved_versions.h"
#include "reporting/usage_client.h"
#include "reporting/user_information.h"
#include "settings/product_texts.h"

namespace
{
std::unique_ptr<ZrTolvanMgr> running;

ZrString secondsAsText(long long time)
{
    return ZrString::format(L"%lld", time);
}

// An installed client knows the parts of an event by other names.
void tellClient(const ActivityEvent& event)
{
    if (!zrtallyUtil()->isOperational())
        return;
    constexpr std::pair<const wchar_t*, const wchar_t*> names[] = {{L"SrcVersionId", L"ZTWSrcVersionGuid"},
                                                                   {L"SrcPath", L"ZTWSrcPath"},
                                                                   {L"SrcType", L"ZTWSrcType"},
                                                                   {L"SrcMetadata", L"ZTWSrcMetadata"},
                                                                   {L"DstVersionId", L"ZTWDstVersionGuid"},
                                                                   {L"DstPath", L"ZTWDstPath"},
                                                                   {L"DstType", L"ZTWDstType"},
                                                                   {L"DstMetadata", L"ZTWDstMetadata"},
                                                                   {L"Op", L"ZTWOperation"},
                                                                   {L"Datetime", L"ZTWDatetime"},
                                                                   {L"Username", L"ZTWUsername"},
                                                                   {L"Product", L"ZTWProduct"}};
    const EventMetadata members = membersOf(event);
    ZrTallyUtil::WideTexts attributes;
    for (const auto& [member, name] : names)
        attributes.append({name, std::get<ZrString>(members.at(member)).c_str()});
    attributes.append({L"ZTWCommonFolderId", folderIdentity().c_str()});
    zrtallyUtil()->waypointReachedWithAttributes(L"WTrailwiseEvent", L"", &attributes);
}
} // namespace

ZrTolvanMgr* ZrTolvanMgr::instance()
{
    return running.get();
}

CollabGraphApiHub& CollabGraphApiHub::instance()
{
    static CollabGraphApiHub hub;
    return hub;
}

ZrTolvanMgr::ZrTolvanMgr(ICollabGraphServices& services) : m_services(services) {}

ZrTolvanMgr::~ZrTolvanMgr()
{
    m_services.endServices();
}

bool ZrTolvanMgr::isEnabled() const
{
    return m_services.isTolvanCollabGraphEnabled();
}

bool ZrTolvanMgr::enableSendingActivities(bool enable)
{
    return std::exchange(m_sends, enable);
}

ActivityEvent ZrTolvanMgr::eventNow() const
{
    ActivityEvent event;
    event.time = secondsAsText(std::time(nullptr));
    event.userName = getOnlineFullName();
    if (event.userName.empty())
        event.userName = zrGetUserName();
    event.product = GetProductName();
    return event;
}

void ZrTolvanMgr::logEvent(const wchar_t* operation, const EventSide& source, const EventSide& target,
                           std::optional<std::chrono::system_clock::time_point> time)
{
    if (!isEnabled() || !m_sends)
        return;
    ActivityEvent event = eventNow();
    event.operation = operation;
    event.source = source;
    event.target = target;
    if (time)
        event.time = secondsAsText(std::chrono::system_clock::to_time_t(*time));
    tellClient(event);
    const CollabGraphApiHub& hub = CollabGraphApiHub::instance();
    const auto isOnline = [&](const EventSide& side) {
        return hub.drawings && hub.drawings->keeps(side.path);
    };
    if (isOnline(source) || isOnline(target))
        hub.sendEvent(event);
    if (!isOnline(source) || !isOnline(target))
        leaveEvent(event);
}

void ZrTolvanMgr::leaveEvent(const ActivityEvent& event)
{
    const bool isTaken = m_services.startServices();
    m_services.logEventInvoker(
        [event, folder = m_services.getSettings().eventsToPost] { writeEventFile(folder, event); });
    if (isTaken)
        m_services.syncNow();
}

void ZrTolvanMgr::noteSaved(const ZrString& drawingId, const EventSide& saved)
{
    if (isEnabled())
        m_services.logEventInvoker(
            [=, folder = m_services.savedVersions()] { SavedVersions(folder, drawingId).note(saved); });
}

void ZrTolvanMgr::noteOpened(const ZrString& drawingId, const EventSide& opened)
{
    if (!isEnabled())
        return;
    ActivityEvent event = eventNow();
    event.userName.clear(); // nobody knows who it was
    event.target = opened;
    m_services.logEventInvoker(
        [=, folder = m_services.savedVersions(), events = m_services.getSettings().eventsToPost]() mutable {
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
    return localActivityServices().startServices();
}

void endTrailwise()
{
    if (running)
        stopFollowingDrawings();
    running.reset();
}
