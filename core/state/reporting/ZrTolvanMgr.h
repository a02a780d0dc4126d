// The activity log: what happens to drawings, left in files for other programs on this machine. Nothing is
// written unless TRAILWISESUPPORT is on.
#pragma once

#include <chrono>
#include <optional>

#include "reporting/event_files.h"
#include "runtime/forward.h"

class ICollabGraphServices;

bool startTrailwise(); // false: no companion program takes the events now
void endTrailwise();

class ZrTolvanMgr
{
public:
    static ZrTolvanMgr* instance(); // null before startTrailwise and after endTrailwise

    explicit ZrTolvanMgr(ICollabGraphServices& services);
    ~ZrTolvanMgr();
    ZrTolvanMgr(const ZrTolvanMgr&) = delete;
    ZrTolvanMgr& operator=(const ZrTolvanMgr&) = delete;

    bool isEnabled() const;
    bool enableSendingActivities(bool enable); // false: events are dropped for a while. As it was before
    // Written in order on a thread of its own, with the time of this call unless another one is given.
    void logEvent(const wchar_t* operation, const EventSide& source, const EventSide& target,
                  std::optional<std::chrono::system_clock::time_point> time = {});

    // A drawing's file was written; or read, and what others did to it since the log last saw it is told.
    void noteSaved(const ZrString& drawingId, const EventSide& saved);
    void noteOpened(const ZrString& drawingId, const EventSide& opened);

private:
    ActivityEvent eventNow() const;
    void leaveEvent(const ActivityEvent& event); // for other programs

    ICollabGraphServices& m_services;
    bool m_sends = true;
};
