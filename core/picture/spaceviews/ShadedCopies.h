// What is dragged over viewports that fill faces: it has faces there, too.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "graphics/words.h"
#include "runtime/ZrDbObjectId.h"
#include "spaceviews/SpaceLines.h"
#include "viewports/ViewProjection.h"

class SpaceModel;
class ZrDbEntity;
class ZrDbExtents;
class ZrGeMatrix3d;
class ZrViewport;
struct ShownFaces;

bool fillsFaces(const ZrViewport& viewport);
bool hidesLines(const ZrViewport& viewport); // behind faces, filled or not

// Objects that a viewport shows by their faces and lines wherever they go. `draw` draws them once, where they
// are.
class MovedCopies
{
public:
    MovedCopies(ZrViewport& viewport, DrawingMode mode, const DrawCopies& draw);

    void show(const ZrGeMatrix3d& place) const; // to the segment that is open

private:
    ZrViewport* m_viewport;
    DrawingMode m_mode;
    std::shared_ptr<SpaceModel> m_model; // null: the viewport shows lines alone
    std::vector<SpaceLine> m_lines;
};

// `draw` draws within that box (world). Its faces are filled as the viewport does it, and its lines lie
// before them. False: it has no faces there, and nothing was drawn.
bool drawShaded(ZrViewport& viewport, DrawingMode mode, const ZrDbExtents& box, const DrawCopies& draw);
// The same for a single object: left are the viewports where it has no faces, and was not drawn.
void drawShaded(std::vector<ZrViewport*>& viewports, DrawingMode mode, const ZrDbEntity& object,
                const DrawCopies& draw);
void drawFaces(ZrViewport& viewport, DrawingMode mode, const ZrDbExtents& box,
               const DrawCopies& draw); // or outlines of round ones; without the lines

// What `drawShaded` draws meanwhile shows how these objects will be: all others hide it where they stand
// before it. Without this it lies above everything.
class ShownInPlaceOf
{
public:
    explicit ShownInPlaceOf(std::vector<ZrDbObjectId> objects);
    ~ShownInPlaceOf();
    ShownInPlaceOf(const ShownInPlaceOf&) = delete;
    ShownInPlaceOf& operator=(const ShownInPlaceOf&) = delete;

    // Null: none is in force, or the viewport shows no other faces.
    static const ShownFaces* othersIn(const ZrViewport& viewport);

private:
    struct Others {
        std::shared_ptr<SpaceModel> model;
        ViewProjection view;
        std::shared_ptr<ShownFaces> faces;
    };

    const std::vector<ZrDbObjectId> m_objects;
    std::map<int, Others> m_others; // as viewports see them now, by their numbers
    ShownInPlaceOf*& m_inForce;     // in the document
    ShownInPlaceOf* const m_before;
};
