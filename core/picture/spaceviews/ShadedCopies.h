// What is dragged over viewports that fill faces: it has faces there, too.
#pragma once

#include <memory>
#include <vector>

#include "graphics/words.h"
#include "spaceviews/SpaceLines.h"

class SpaceModel;
class ZrDbEntity;
class ZrDbExtents;
class ZrGeMatrix3d;
class ZrViewport;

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
