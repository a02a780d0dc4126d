// The activity log: what happens to drawings, left in files for other programs on this machine. Nothing is
// written unless TRAILWISESUPPORT is on.
#pragma once

#include <memory>

#include "reporting/event_files.h"
#include "runtime/forward.h"

class ICollabGraphServices;
namespace zr
{
class SerialQueue;
}

bool startTrailwise(); // whether the user wants it now; it follows TRAILWISESUPPORT
void endTrailwise();

class ZrTolvanMgr
{
public:
    static ZrTolvanMgr* instance(); // null before startTrailwise and after endTrailwise

    explicit ZrTolvanMgr(const ICollabGraphServices& services);
    ~ZrTolvanMgr(); // events that wait are written first, if that doesn't take too long
    ZrTolvanMgr(const ZrTolvanMgr&) = delete;
    ZrTolvanMgr& operator=(const ZrTolvanMgr&) = delete;

    bool isEnabled() const;
    // Written in order on a thread of its own, with the time of this call.
    void logEvent(const wchar_t* operation, const EventSide& source, const EventSide& target);

    // A drawing's file was written; or read, and what others did to it since the log last saw it is told.
    void noteSaved(const ZrString& drawingId, const EventSide& saved);
    void noteOpened(const ZrString& drawingId, const EventSide& opened);

private:
    ActivityEvent eventNow() const;

    const ICollabGraphServices& m_services;
    std::unique_ptr<zr::SerialQueue> m_writer;
};
