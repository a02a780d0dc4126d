// For samplers of jigs that want an object under the pointer in place of a point: it may lie in block
// references.
//
//     DragStatus sampler() override
//     {
//         m_object.selectEntity(*this);
//         return m_object.drag_stat();
//     }
#pragma once

#include "geometry/matrices.h"
#include "requests/ZrEdJig.h"
#include "runtime/ZrDbObjectId.h"

class SelectedDataInDragger
{
public:
    // Waits for the pointer's next place, a click or an option. False: nothing lies there, or the user wants
    // something else.
    bool selectEntity(ZrEdJig& jig);
    ZrEdJig::DragStatus drag_stat() const { return m_status; } // of that

    ZrDbObjectId getSelectedId() const { return m_selected; } // the innermost object; null: none
    // The outermost reference, or the object itself.
    ZrDbObjectId getSelectedParentId() const { return m_parent; }
    const ZrGePoint3d& getSelectionPoint() const { return m_point; }    // world
    const ZrGeMatrix3d& getBlockTransform() const { return m_toWorld; } // from the coordinates of the object

private:
    ZrEdJig::DragStatus m_status = ZrEdJig::Normal;
    ZrDbObjectId m_selected, m_parent;
    ZrGePoint3d m_point;
    ZrGeMatrix3d m_toWorld;
};
