// What commands make of other objects, and those objects.
#pragma once

#include "application/FailureText.h"
#include "modeler/shape_kernel.h"
#include "modeler/surface.h"
#include "selection/ZrEntitySelector.h"

// What the user selects. Empty: nothing, or cancelled. No question: the usual one.
std::vector<ZrDbObjectId> askObjects(unsigned question, ZrEntitySelectorPrompts prompts = {});

std::unique_ptr<ZrDbShapedEntity> bodyOf(const zr::SharedShape& shape); // a solid or a surface; null: none

// What an answer would make is shown while that goes quickly: typed answers wait behind it.
class QuickPreview
{
public:
    template <class Make> std::unique_ptr<ZrDbShapedEntity> show(const Make& make)
    {
        constexpr double longest = 0.5; // seconds
        const zr::ShapeResult made = m_isSlow ? zr::ShapeResult() : make(longest);
        m_isSlow = m_isSlow || made.status == Zorv::eStopped;
        return bodyOf(made.shape);
    }

private:
    bool m_isSlow = false; // what was begun may still run
};

// On the layer and in the color of what it was converted from, or as new objects are. Null: there is none.
ZrDbObjectId addBody(const zr::SharedShape& shape, const ZrDbEntity* like = nullptr);
// It follows what it is made of, unless SURFACEASSOCIATIVITY is off. Several: with control points each face
// is a surface of its own.
std::vector<ZrDbObjectId> addSurface(const zr::SurfaceRecipe& recipe);
std::vector<ZrDbObjectId> addSurface(const zr::SharedShape& shape, const zr::SurfaceRecipe& recipe);
zr::SurfaceSource sourceOf(ZrDbObjectId id, zr::SurfaceSource::Role role = zr::SurfaceSource::Section);

// Of each: whether it must go to its back so that all that share an edge go to one side, that of the first.
// The user hears of it.
std::vector<bool> turnedToNeighbours(const std::vector<zr::SharedShape>& sheets);
// Why these have no offset and no wall: the reason, unless they run out into points.
void tellWhyNotMoved(const std::vector<zr::SharedShape>& sheets, FailureText reason);

// What one body was made of, or several surfaces with control points.
void deleteSource(ZrDbObjectId source, const std::vector<ZrDbObjectId>& made);
