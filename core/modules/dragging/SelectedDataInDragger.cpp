/*
 * Takes one step of a jig's pointer and looks up the object under it, with its outermost reference
 * and its matrix to the world. The jig's status is kept beside the find for the sampler to return.
 * While the pointer rests, the earlier find stays valid.
 */
#include "modules/dragging/SelectedDataInDragger.h"

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/coordinates.h"
#include "scripting/entity_picks.h"

bool SelectedDataInDragger::selectEntity(ZrEdJig& jig)
{
    m_status = jig.acquirePoint(m_point);
    if (m_status != ZrEdJig::Normal)
        return !m_selected.isNull() && m_status == ZrEdJig::Unchanged;
    // Cleared before the search, so that a miss leaves no object from the last place.
    m_selected = m_parent = {};
    m_toWorld = {};
    ZrGePoint3d own;
    // The search takes its point in user coordinates, while the jig gives world ones.
    cvwtu(m_point.data(), own.data());
    zds_name name;
    double matrix[4][4];
    resbuf* containers = nullptr;
    if (zredGetNEntAtPoint(own.data(), &name, matrix, &containers) != ListStatus::Normal)
        return false;
    zrdbGetObjectId(m_selected, name);
    m_parent = m_selected;
    // The list runs outwards and each name replaces the last: for a bolt in a door in a house, the
    // house remains. With no list it is the object itself.
    for (const resbuf* each = containers; each; each = each->next)
        zrdbGetObjectId(m_parent, each->value.nameValue);
    zrutRelRb(containers);
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            m_toWorld(row, column) = matrix[row][column];
    return true;
}
