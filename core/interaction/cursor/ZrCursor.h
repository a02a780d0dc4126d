// The crosshair and pick box under the pointer, one for each document. It keeps its size on the screen.
#pragma once

#include <optional>

#include "geometry/points.h"
#include "viewaids/OverlayPicture.h"

class ZrGiImageBGRA32;
struct upacket;

// What a request for input shows under the pointer.
namespace CursorType
{
inline constexpr int Crosshair = 0;
inline constexpr int Window = 1; // the window itself follows with the request
inline constexpr int RubberBand = 2;
inline constexpr int Aperture = 4; // how far object snaps look
inline constexpr int SystemPointer = 8;
inline constexpr int PickBox = 9, PickBoxToo = 13;
inline constexpr int Arrow = 10, ArrowToo = 11; // of a tablet's puck
inline constexpr int UcsRectangle = 12;         // from the last point, along the user's axes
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

    // From the next picture on.
    void setRubberbandWidth(double start, double end); // drawing units; 0: a line
    void setSnapsToObjects(bool snaps) { m_snaps = snaps; }

    // Beside the pointer, what the window that is being drawn will select.
    void setSelectionCursorBadge(bool window);
    void clearSelectionCursorBadge();

private:
    std::unique_ptr<OverlayPicture> m_picture;
    std::vector<std::unique_ptr<OverlayPicture>> m_labels; // one for each axis
    std::optional<ZrGePoint3d> m_bandEnd;                  // null: the pointer
    const ZrGiImageBGRA32* m_badge = nullptr;              // of a selection; null: none
    double m_startWidth = 0, m_endWidth = 0;
    bool m_snaps = false;
    short m_window = 0;
    int m_x = -1, m_y = -1, m_type = CursorType::Idle;

    void setBadge(const ZrGiImageBGRA32* badge);
    void hide();
};

ZrCursor* currentCursor(); // null without a document
// The names of the axes beside the crosshair. False: nothing has changed.
bool zredSetCrosshairLabelDisplay(bool on);
int cursorTypeFor(const upacket* packet); // null: nothing is asked for
