// Where a viewport fills faces, windows take objects by these: also those that others hide, as users expect
// who draw a window round things. CULLINGOBJSELECTION 1 leaves them alone.
#pragma once

#include <unordered_map>
#include <vector>

#include "selection/private/selection_view.h"
#include "selection/private/shapes.h"
#include "spaceviews/SpaceModel.h"

class FilledFaces
{
public:
    explicit FilledFaces(const SelectionView& view);

    bool isEmpty() const { return m_objects.empty(); }
    // Objects in the box whose lines are all hidden.
    void addMissing(std::vector<ZrDbStub*>& entities, const apbox& box) const;
    bool has(const ZrDbStub* entity) const { return m_objects.contains(entity); }
    // A face is crossed, or all of them lie inside.
    bool take(const ZrDbStub* entity, Shape& shape, bool crosses) const;

private:
    bool takes(SpaceModel::Corners face, Shape& shape) const;

    const SelectionView& m_view;
    const SpaceModel* m_model = nullptr; // null: no faces are filled
    std::unordered_map<const ZrDbStub*, const SpaceModel::Object*> m_objects;
};
