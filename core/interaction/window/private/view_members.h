#pragma once

#include <memory>
#include <utility>

#include "documents/DwgViewTimers.h"
#include "jigs/ZrEdNudger.h"
#include "pal/View.h"
#include "runtime/ZrPoint.h"
#include "window/edge_pan.h"
#include "window/gestures.h"
#include "window/picked_drag.h"
#include "window/space_pan.h"
#include "window/ZrApViewImp.h"

// Asks for the message that the pointer has left the window. False: there is no such window.
bool zredTrackMouseLeaveEvent(Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle window);

struct ZrApViewImp::State {
    explicit State(ZrApViewImp& view) : spacePan(view), edgePan(view) {}

    ZrApDocument* document = nullptr;
    IZrApViewHost* host = nullptr;
    IZrApZorvView* zorvHost = nullptr;
    Quenlark::Zorvexa::PAL::WindowingSystem::DeviceContext surface;
    std::unique_ptr<Quenlark::Zorvexa::PAL::View> view;
    std::unique_ptr<ZrRgDisplay> regenDisplay;
    ZrDisplay* display = nullptr; // of regenDisplay
    std::unique_ptr<DwgViewTimers> timers;
    std::unique_ptr<Quenlark::Zorvexa::ZrApGesture::Processor> gestures;
    std::pair<unsigned, unsigned> colours; // of background and crosshair
    bool isShown = false;
    bool showsControls = false; // the host's last answer

    Scrolling scrolling;
    CTool* tool = nullptr;
    ZrPoint<int> pointer; // and the keys that were held there
    unsigned pointerKeys = 0;
    unsigned pointerSource = 0;
    ZrEdNudger nudger;
    SpacePan spacePan;
    EdgePan edgePan;
    PickedDrag pickedDrag;
    bool toolHasRightButton = false; // since it was pressed
    bool spaceIsHeld = false;        // pressed with Shift or Ctrl: it is no answer then
    bool isTouched = false;          // a double click came from a finger

    bool resizesAlways = false;  // also to the size that it has
    bool waitsForResize = false; // the drawing could not be changed when the size did
};
