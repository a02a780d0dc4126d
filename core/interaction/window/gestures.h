// Fingers and pens. The host recognises their gestures and hands each to the window that it was made in, as a
// message with the address of a GestureData. What one means depends on what the running command asks for: it
// becomes clicks, moves and keys.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <set>
#include <vector>

#include "base/forward.h"
#include "runtime/ZrString.h"

inline constexpr unsigned gestureMessage = 1065;

namespace Quenlark::Zorvexa::ZrApGesture
{

enum GestureType : std::int32_t {
    kGesturePanZoom = 1, // of two fingers
    kGestureTwoFingerTap = 2,
    kGesturePressAndHold = 4,
    kGestureTwoFingerDoubleTap = 5,
    kGestureDoubleTap = 6,
    kGestureDrag = 7, // of one finger, or of the tip of a pen
    kGestureTap = 8,
    kGestureInAirMove = 9 // a pen that doesn't touch
};

enum Phase : std::int32_t { kPhaseChanged = 0, kPhaseBegan = 1, kPhaseEnded = 3 };
enum Device : std::uint8_t { kDeviceTouch = 0, kDevicePen = 1 };

// As hosts fill it in.
struct GestureData {
    GestureType kind;
    float x, y;  // pixels of the window, rows go down
    float scale; // of two fingers: how far they are apart, against the begin
    std::int32_t unused;
    Phase phase;
    Device device;
    std::uint8_t unusedToo[11];
    std::uint32_t pressure; // of a pen, in its own units
};
static_assert(offsetof(GestureData, phase) == 20 && offsetof(GestureData, device) == 24 &&
              offsetof(GestureData, pressure) == 36);

// What gestures mean to one command, before they mean anything else. It counts while no other command runs
// within that one.
class EventHandler
{
public:
    virtual ~EventHandler() = default;
    virtual bool handleEvent(const GestureData& data) = 0; // true: nobody else gets it
};

// One for each window.
class Processor
{
public:
    explicit Processor(ZrApViewImp& view);
    ~Processor();
    Processor(const Processor&) = delete;
    Processor& operator=(const Processor&) = delete;

    bool handleEvent(const GestureData& data); // false: it has no meaning now
    void pointerIsMouse(bool hasMoved); // the user has taken it; a few moves may be echoes of a gesture

    void addOverruleHandler(EventHandler* handler);
    void removeOverruleHandler(const EventHandler* handler);
    // Two fingers, or one where that is wanted: `button` drags the view, and their distance zooms it.
    bool panAndZoom(const GestureData& data, unsigned button, bool alsoOneFinger);

    bool isPointerInContact() const;
    bool isPointerInRange() const;
    bool touchInputMode() const; // a finger was used last
    bool stylusInputMode() const;
    bool hideCursorForGestureInput() const; // a finger points by itself

    class Imp;

private:
    friend class PointOverruleSetter;
    const std::unique_ptr<Imp> m_imp;
};

// For commands that move something with the pointer, while they do so.
class PointOverruleSetter
{
public:
    explicit PointOverruleSetter(
        const Processor* processor); // each tap gives a point, without a drag before it
    ~PointOverruleSetter();
    PointOverruleSetter(const PointOverruleSetter&) = delete;
    PointOverruleSetter& operator=(const PointOverruleSetter&) = delete;

private:
    const std::shared_ptr<bool> m_isOn; // the window may go before
};

// How hard a pen has to press for a click, in its own units. Users choose one of three
// (STYLUSFORCETHRESHOLD).
class StylusPressureHolder
{
public:
    static StylusPressureHolder& instance();
    void setStylusNativePressureThresholds(unsigned light, unsigned medium, unsigned heavy);
    unsigned stylusPressureThreshold() const; // 0: it doesn't click by pressure

private:
    unsigned m_light = 350, m_medium = 450, m_heavy = 550;
};

// They follow the pointer before they ask for a place: after a finger it has to be somewhere when they start.
std::set<ZrString>& commandsWithOwnCursor();

} // namespace Quenlark::Zorvexa::ZrApGesture

// Of the current document's window.
Quenlark::Zorvexa::ZrApGesture::Processor* currentGestures(); // null without one
bool shouldDrawJigWithOffset(); // what a finger moves stands beside it, so that it can be seen
