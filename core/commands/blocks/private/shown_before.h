// Where the contents of a block lay before a file replaced them. A newer file may have another base point,
// and then all that stands here moves.
#pragma once

#include "database/ZrDbExtents.h"
#include "database/ZrDbObject.h"
#include "geometry/matrices.h"

class ShownBefore
{
public:
    explicit ShownBefore(ZrDbObjectId block); // null: there was none
    void tellIfMoved() const;

private:
    ZrDbObjectIdArray m_references;
    ZrGeMatrix3d m_place; // of the first one
    ZrGePoint3d m_base;
    ZrDbExtents m_box; // where that shows them
};
