// Who shows where the pointer is, beside the status line.
#pragma once

#include "base/listeners.h"
#include "runtime/ZrString.h"

class ZrCoordinateSystemReactor
{
public:
    virtual ~ZrCoordinateSystemReactor() = default;
    virtual void coordinateChanged(const ZrString& text) = 0;
    virtual void outsideOfActiveViewport(bool isOutside) = 0;
    virtual void crosshairHidden(bool isHidden) = 0;
};

class ZrCoordinateSystemManager
{
public:
    static ZrCoordinateSystemManager* instance();

    void addReactor(ZrCoordinateSystemReactor* reactor);
    void removeReactor(ZrCoordinateSystemReactor* reactor);

    void coordinateChanged(const ZrString& text);
    void outsideOfActiveViewport(bool isOutside); // told when it differs from the last time
    void crosshairHidden(bool isHidden);

private:
    ListenerList<ZrCoordinateSystemReactor*> m_reactors;
    bool m_isOutside = false;
};

// The status line stands on a higher floor. It hears from here when something that it shows has changed.
enum class StatusLinePart { Coordinates, UsersLine, UsersLineAlsoUnchanged };
using StatusLineFollower = void (*)(StatusLinePart part);
bool onStatusLineChange(StatusLineFollower follow); // true, so that a constant can register
void statusLineChanges(StatusLinePart part);
