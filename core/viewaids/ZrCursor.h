// The crosshair and pick box under the pointer, one for each document. It keeps its size on the screen.
#pragma once

#include <optional>

#include "geometry/points.h"
#include "viewaids/OverlayPicture.h"

struct upacket;

// What a request for input shows under the pointer.
namespace CursorType
{
inline constexpr int Crosshair = 0;
inline constexpr int Window = 1; // the window itself follows with the request
inline constexpr int RubberBand = 2;
inline constexpr int SystemPointer = 8;
inline constexpr int PickBox = 9, PickBoxToo = 13;
inline constexpr int Idle = 14; // crosshair, with the pick box where objects may be picked without a command
inline constexpr int Nothing = 15;
inline constexpr int Unchanged = 16;
} // namespace CursorType

class ZrCursor
{
public:
    void show(int x, int y, int type);         // pixels of the drawing window, y up
    void leadBandTo(const ZrGePoint3d& local); // where the point goes, until the pointer moves on
    void clear();
    void refresh(); // at the same pixel, after the view has changed

private:
    std::unique_ptr<OverlayPicture> m_picture;
    std::optional<ZrGePoint3d> m_bandEnd; // null: the pointer
    short m_window = 0;
    int m_x = -1, m_y = -1, m_type = CursorType::Idle;
};

ZrCursor* currentCursor();                // null without a document
int cursorTypeFor(const upacket* packet); // null: nothing is asked for
