// Faces and edges of one solid, for modules that ask the user for them or look for them by themselves.
//
//     ZrSolidSubentitySelector selector;
//     ZrSubentitySelectionSet faces;
//     if (selector.selectFaceSet(faces))
//         paint(selector.solid(), faces);
#pragma once

#include "database/ZrDbUcsPlane.h"
#include "modules/selection/ZrSubentitySelectionSet.h"
#include "runtime/resbuf.h"
#include "runtime/ZrArray.h"

class ZrSolidSubentitySelector
{
public:
    explicit ZrSolidSubentitySelector(ZrDbObjectId solid = {}) : m_solid(solid) {} // null: what is clicked

    ZrDbObjectId solid() const { return m_solid; }
    bool selectSingleSolid(); // false: cancelled. Asks only where there is none yet

    // Click after click until Enter, with words to take steps back, to let parts go and to take all. False:
    // cancelled, or nothing was chosen.
    bool selectFaceSet(ZrSubentitySelectionSet& faces);
    bool selectEdgeSet(ZrSubentitySelectionSet& edges);

    // Without asking: what the user sees at a place in the world, or also all that lies behind it. False:
    // there is nothing.
    enum class Hits { First, All };
    bool selectFaceWithViewpointToPickPointRay(const ZrGePoint3d& place, ZrSubentitySelectionSet& faces,
                                               Hits hits = Hits::First,
                                               ZrArray<ZrGePoint3d>* points = nullptr);

private:
    ZrDbObjectId m_solid;
};

// Of faces that were chosen at these places, the next flat one behind `index`, all round, and the coordinate
// system that UCS would lay on it. False: none is flat, and nothing has changed. Modules tell the faces of
// their own objects by ZrDbDynamicUCSPE.
bool getNextFace(const ZrDbEntity* entity, const ZrSubentitySelectionSet& faces,
                 const ZrArray<ZrGePoint3d>& points, int& index, ZrDbSubentId& face, ZrDbUcsPlane& plane);

// Where the line of sight through a place in the world first meets one of these solids and surfaces, and
// which face that is. eNotThatClass: one of them has no faces; eNotApplicable: it meets none.
Zorv::ErrorStatus zrGetHitPointOnEntities(const std::vector<ZrDbObjectId>& objects, const ZrGePoint3d& place,
                                          ZrGePoint3d& hit, ZrDbFullSubentPath& path);
// Of the objects in a selection set of programs. False: none of them has a face there.
bool zredGetTopmostFaceInSelectionSet(const zds_name& set, const ZrGePoint3d& place, ZrDbObjectId& solid,
                                      ZrDbSubentId& face);
