// What the drag engine holds.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "database/stub.h"
#include "dragging/drag_keys.h"
#include "dragging/hidden_originals.h"
#include "dragging/private/ZrDragStyleManager.h"
#include "dragging/ZrDimTransientReplacer.h"
#include "dragging/ZrDragger.h"
#include "geometry/matrices.h"
#include "spaceviews/ShadedCopies.h"

// Answers of samplers and callbacks, beside ZrEdJig::DragStatus.
namespace DragStatus
{
inline constexpr int Normal = 0;
inline constexpr int StartDragging = -2;
inline constexpr int BrokenOff = -3; // new input came while an object was drawn
inline constexpr int Cancelled = -4;
inline constexpr int NoCallback = -5;
inline constexpr int NoChange = -6;
inline constexpr int NoDrag = -15; // no display, or nothing to ask

constexpr bool changesPicture(int status)
{
    return status == Normal || status == -18 || status == -19;
}
} // namespace DragStatus

inline constexpr double notSampled = 1e50;

struct ZrDragger::Level {
    SSet* set = nullptr;
    const ZrDragCallbackVoid* draw = nullptr;
    ZrEdDragger* dragger = nullptr;
    ZrDbEntity* entity = nullptr;
    ZrDbObjectId original; // of the copy that is being drawn
    ZrDynamicDimManager* dimensions = nullptr;
    ZrDimTransientReplacer dimensionGraphics;
    int interrupted = 0; // 1: by a drag inside this one, 2: which has sampled since
    ZrEdDraggerKeyInputMonitor keys;
    short viewport = 0; // window number of the last sample

    std::map<ZrDbObjectId, std::unique_ptr<ZrDbEntity>> clones; // of what is dragged
    std::unique_ptr<ZrDragStyleManager> styles;                 // while there are drag graphics
    std::unique_ptr<WireframeEntities> inWireframe;             // originals, meanwhile
    std::optional<ZrGeMatrix3d> place; // the objects keep their shape, and lie here (world)
    ZrGeMatrix3d drawnAt;              // where the graphics lie that follow them
    bool drawsEach = false;            // whatever their place
    bool takesLong = false;            // to draw these
    bool showsOwnGraphics = false;     // of the objects, moved
    std::vector<MovedCopies> turned;   // where viewports fill faces: one for each
};

struct ZrDragger::State {
    std::vector<Level> levels{1}; // the innermost drag is the last one
    int status = 0;
    int flags = 0;
    ZrGePoint3d point; // the last sample
    ZrGePoint3d start; // the user's last point before the drag, in the world
    bool forceRedraw = true;
    bool keepGraphics = false;
    bool snapsToObjects = true;
    short suspended = 0; // `dragging` of an asynchronous drag between its samples
};
