// What a viewport shows of the drawing: larger, smaller, elsewhere.
#pragma once

#include <optional>

struct DisplayRect;

void zoomc(); // ZOOM
// A part of what is seen, by two corners; the last point may be one. It isn't drawn by, so nothing is snapped
// to, unless the user asks for it. None: cancelled.
std::optional<DisplayRect> askSeenArea(bool hasFirst = false);
void zoomd(); // its option Dynamic

// While the button is held the view follows the pointer. RTZOOM and RTPAN
void DoQnlZoom();
void DoQnlPan();
void DoQnlPanDirect(); // PAN; who shows something beside the crosshair takes it away
// Runs a command of the module for views in space, now. False: there is no such module, or no such command.
bool invokeCommandFuncInNavkit(const wchar_t* name);
void zredZoomToolHook(int mode, signed char keepsView, bool staysOpen); // 0 zooms, 1 pans
bool zredMonitorQnlDragging(bool stop); // whether the button is held in one of them; it lets go

// Zooms by programs.
namespace ZoomAuto
{
inline constexpr short Centre = 0;  // centre (a, b, c) in display coordinates, height d
inline constexpr short Extents = 1; // of everything drawn
inline constexpr short All = 2;     // with the limits
inline constexpr short Scale = 3;   // factor a, kind b
inline constexpr short Ask = 4;     // for a window
inline constexpr short Window = 5;  // corners (a, b) and (c, d) in display coordinates
inline constexpr short Previous = 6;
} // namespace ZoomAuto

namespace ZoomScale
{
inline constexpr short OfLimits = 0;
inline constexpr short OfView = 1;  // "2x"
inline constexpr short OfPaper = 2; // "2xp"
} // namespace ZoomScale

void zoomauto(short mode, double a, double b, double c, double d);
void zredZoomAuto(short mode, double a, double b, double c, double d);
void zredZoomAuto(short mode);
void zrInternalZoomPrevious();

void panc(double (*displacement)[3]); // null: asks for it
void viewback();                      // walks through the views that were seen before
void viewforward();

void viewCmd(); // VIEW
void dviewCmd();
void regenautoCmd(); // REGENAUTO: whether views that need it are drawn anew at once
void vpointCmd();
void planCmd();
