// The current document's screen, for applications.
#pragma once

#include <optional>

#include "base/forward.h"
#include "runtime/ZrDbObjectId.h"

class ZrCmColor;

void zredUpdateDisplay();
void zredUpdateDisplayNoForce(); // only what is pending
bool zredUpdateDisplayPause(bool pause);
bool zredIsUpdateDisplayPaused();
void fitDrawingsToWindows(); // all open ones, as after a new size
// Whatever it sets ends with it.
class ZrEdUpdateDisplayPauseScope
{
public:
    ZrEdUpdateDisplayPauseScope() = default;
    ~ZrEdUpdateDisplayPauseScope();
    void SaveAndSet(bool pause); // the first call counts
    ZrEdUpdateDisplayPauseScope(const ZrEdUpdateDisplayPauseScope&) = delete;
    ZrEdUpdateDisplayPauseScope& operator=(const ZrEdUpdateDisplayPauseScope&) = delete;

private:
    std::optional<bool> m_before;
};

// The colours behind viewports and references whose layers have looks of their own there.
ZrCmColor zredGetVpOvrBackgColor();
ZrCmColor zredGetXrefOvrBackgColor();

float zredGetDpiScalingValue(); // 2: sizes in pixels count twice, the screen has so many
