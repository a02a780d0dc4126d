// Viewports that show faces: lines behind them are left out, and faces may be filled, lit from the eye.
//
// First the faces of the drawing fill a picture of depths, finer than the window; then everything is drawn as
// ever, and each line keeps the parts that lie before the faces. The picture stays with the viewport
// (RegenMarks::faces) for what is drawn afterwards.
#pragma once

#include <cstdint>
#include <vector>

#include "database/stub.h"
#include "geometry/edge_records.h"
#include "runtime/ZrDbObjectId.h"

class ZrGiVisualStyle;
class ZrViewport;
struct ShownFaces;

// SHADEMODE, as viewports keep it.
enum class ShadeMode : short {
    Flat2d = 0,
    Wireframe = 1,
    Hidden = 2,
    Flat = 3,
    Smooth = 4,
    FlatWithEdges = 5,
    SmoothWithEdges = 6
};
ShadeMode shadeModeOf(const ZrViewport& viewport); // on paper: as it plots
ShadeMode shadeModeOf(ZrDbObjectId visualStyle);   // the one that comes nearest to it
ShadeMode shadeModeOf(const ZrGiVisualStyle& look);

// The objects of the viewports on the generation list, each as its viewport shows them. False: the user
// interrupts.
bool drawAsShown();

// Its style or its light isn't that of the faces that are shown: a variable was set, or a change undone.
bool styleHasChanged(ZrViewport& viewport);

// After a change of all objects: viewports that show faces are drawn anew before the next prompt.
void facesHaveChanged();
// After a change of some: the next picture shows it (followChangedFaces).
void facesHaveChanged(const std::vector<ZrDbStub*>& entities);
void followChangedFaces();
bool changedFacesWait();
void showFacesAnew(ShownFaces& faces, ZrViewport& viewport); // they have been filled anew

// HIDE and SHADE: the current viewport is drawn so, until its view changes.
void hideLines();
void shadeFaces(); // as SHADEDGE says
