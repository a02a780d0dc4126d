// Where a viewport hides things behind faces, windows take objects as they are, not what is left of them:
// users draw a window round things. CULLINGOBJSELECTION 1 leaves alone what is hidden.
#pragma once

#include <unordered_map>
#include <vector>

#include "selection/private/selection_view.h"
#include "selection/private/shapes.h"
#include "spaceviews/SpaceModel.h"

class BehindFaces
{
public:
    explicit BehindFaces(const SelectionView& view);

    bool areAny() const { return m_model != nullptr; }
    // Objects in the box whose lines are all hidden.
    void addMissing(std::vector<ZrDbStub*>& entities, const apbox& box) const;
    // Something of the object is crossed, or all of it lies inside.
    bool take(ZrDbStub* entity, Shape& shape, bool crosses) const;

private:
    bool takeFaces(const SpaceModel::Object& object, Shape& shape, bool crosses) const;
    bool takes(const std::vector<ZrGePoint3d>& seen, Shape& shape) const; // the outline of a face
    bool holdsBoxOf(ZrDbStub* entity, const Shape& shape) const;
    bool takeLines(ZrDbStub* entity, Shape& shape) const;

    const SelectionView& m_view;
    const SpaceModel* m_model = nullptr; // null: nothing is hidden
    std::unordered_map<const ZrDbStub*, const SpaceModel::Object*> m_objects;
};
