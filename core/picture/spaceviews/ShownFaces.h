// The faces of a viewport as it sees them, and what lines have to know about them.
#pragma once

#include <memory>

#include "gi/colour.h"
#include "regeneration/depth_picture.h"
#include "regeneration/face_crossings.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/OutlineLook.h"
#include "viewports/view_scale.h"

class SpaceModel;
class ZrGeMatrix3d;

struct ShownFaces : DepthPicture {
    ShownFaces(const SeenWindow& seen, const FaceLook& shownAs);

    const FaceLook look;
    const double pixel; // of widths, dashes and gaps that the look asks for; display units
    struct Outline {
        glineseg line;
        ZrGeVector3d aside; // where its own faces don't hide it
        OutlineLook look;
        bool isHidden; // whatever the depths say: it runs within a solid
    };
    // Of round objects, where they turn away from the eye.
    struct OutlinesOfObject {
        ZrDbStub* entity;
        DisplayRect seen; // where the object is
        std::vector<Outline> outlines;
    };
    std::vector<OutlinesOfObject> outlines;
    std::vector<FaceOfObject> faces;            // only where their crossings are wanted
    std::shared_ptr<const ShownFaces> pictures; // where nothing else is filled; null: there are none
};

// `place`: where the model lies now, if it has been moved.
std::shared_ptr<ShownFaces> facesOf(SpaceModel& model, const SeenWindow& seen, const FaceLook& look,
                                    const ZrGeMatrix3d* place = nullptr);
void addFaces(ShownFaces& faces, SpaceModel& model, const SeenWindow& seen); // of another one
// Where the model has changed; the viewport's view hasn't.
void fillAnew(ShownFaces& faces, const DisplayRect& part, SpaceModel& model, const ZrViewport& viewport);
// To the segment that is open.
void addPixels(const FacePixels& pixels, const DisplayRect& place, const ZrViewport& viewport,
               DrawingMode mode);
