// The current document's screen, for applications.
#pragma once

#include <optional>

#include "base/forward.h"
#include "runtime/ZrDbObjectId.h"

class ZrViewportContextColors;

class ZrCmColor;
class ZrCmEntityColor;

ZrDisplay* getCurDisplay(); // null without a document
void zredUpdateDisplay();
void zredUpdateDisplayNoForce(); // only what is pending
void zredImmediateUpdateDisplay();
bool zredUpdateDisplayPause(bool pause);
bool zredIsUpdateDisplayPaused();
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

void zrediDimDisplayAll(bool dim); // as far as XFADECTL says, or no more
void zredHideViewport(int number);
void zredShowViewport(int number);
void zredLayerDisplayVisibility(ZrDbObjectId layer, bool visible); // on the screen alone

// The colour of what programs draw without objects.
bool zredGetCurrentEntityColor(ZrCmEntityColor& colour);
bool zredSetCurrentEntityColor(const ZrCmEntityColor& colour);

// The colour (0x00BBGGRR) behind the current viewport, and behind viewports and references whose layers have
// looks of their own there.
unsigned zredGetCurrentVPBackgroundColor();
ZrViewportContextColors* zrInternalGetCurrentViewportContextColors(); // null: no viewport is current
unsigned zredGetVpOvrBackgColorValue();
unsigned zredGetXrefOvrBackgColorValue();
ZrCmColor zredGetVpOvrBackgColor();
ZrCmColor zredGetXrefOvrBackgColor();
void zredSetVpOvrBackgColor(const ZrCmColor& colour);
void zredSetXrefOvrBackgColor(const ZrCmColor& colour);

bool zrediHwAccelerationAvailable();
float zredGetDpiScalingValue(); // 2: sizes in pixels count twice, the screen has so many
