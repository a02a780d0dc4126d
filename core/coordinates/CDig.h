// Turns what pointer, tablet and keyboard report into events for the input engine. One a document.
#pragma once

#include "base/forward.h"
#include "commands/idevpkt.h"
#include "geometry/points.h"

// What happened. The event's value says where, or which item.
namespace InputEventCode
{
inline constexpr int None = 0;
inline constexpr int Character = 2;
inline constexpr int Pick = 3;
inline constexpr int MenuKey = 4;
inline constexpr int Sample = 5;
inline constexpr int TabletMenu = 7; // to 10: tablet areas 1 to 4
inline constexpr int ReleasePick = 12;
inline constexpr int MenuPick = 13;
inline constexpr int PaperPick = 14; // over paper, outside the current viewport
inline constexpr int PaperSample = 15;
inline constexpr int TabletButton = 16;  // to 19, by modifiers
inline constexpr int PointerButton = 20; // to 23
inline constexpr int MotionSample = 24;
inline constexpr int ContextMenu = 25;
inline constexpr int Flushed = 26;
inline constexpr int Modeless = 27;
} // namespace InputEventCode

struct DocumentInput;

class CDig
{
public:
    // Waits for an event. Mode −1: a sample when something is dragged.
    int digin(upacket* packet, int* x, int* y, int mode, CZrCoreInput* input);

    void ptrack(upacket* packet, int level); // the drawing point: 1 snapped, 2 with ortho too
    void strack(upacket* packet);            // the cursor and its coordinates
    bool digpass(bool on); // tablet coordinates instead of those of the drawing; the old value

    int x() const { return m_x; } // the crosshair, in pixels from the lower left corner of the view
    int y() const { return m_y; }

private:
    enum class Outcome { Event, Movement, Nothing };

    int m_x = 0;
    int m_y = 0;
    int m_code = InputEventCode::None;
    int m_valueX = 0; // of the event
    int m_valueY = 0;
    int m_device = DeviceKind::None; // that moves the crosshair
    bool m_passThrough = false;
    int m_keyStep = 1; // of the crosshair: pixels, or snap steps
    idevpkt m_event;

    Outcome interpret(upacket* packet);
    Outcome pointerEvent(upacket* packet);
    Outcome tabletEvent(upacket* packet);
    Outcome areaEvent(upacket* packet);
    Outcome keyEvent(upacket* packet);
    Outcome moveByKey(upacket* packet, int cursorKey);
    Outcome buttonEvent(int firstCode);
    Outcome finish(int code, int x, int y);
    void samplePoint(upacket* packet, int mode, Outcome& outcome);
    void showToWatchers(upacket* packet);
    void track(DocumentInput& input, upacket* packet, int level);
    void trackOrtho(DocumentInput& input, upacket* packet);
};

// The same on the digitiser of the current document.
int digin(upacket* packet, int* x, int* y, int mode, CZrCoreInput* input = nullptr);
void ptrack(upacket* packet, int level);
int digpass(int on);

bool togchar(int key, int* code);    // a key that switches a drafting aid: the character for it
bool unused_key(int key, int* code); // spare keys
void set_auxbits(upacket* packet, const idevpkt* event);
void wipe_auxbits(upacket* packet);

ZrGePoint3d getTentativePointInUcs(upacket* packet); // that the pointer stands for now
void applyDynInputConstraints();
void orpnts(double* xs, double* ys, int count, double baseX, double baseY, double angle);

// The tablet.
int cvtatl(int x, int y, double* point); // to the current UCS; −1: this place cannot be mapped
int dgintma(int x, int y, int* cell);    // the menu area there, 1 to 4; 0: none
