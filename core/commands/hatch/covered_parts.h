// What references and blocks show on the ground of a hatch that isn't left out there: the user has wanted it
// so, or it was drawn across.
#pragma once

#include "hatch/compared_areas.h"
#include "hatch/shown_parts.h"

class ZrDbEntity;
class ZrDbHatch;

class HatchedGround
{
public:
    explicit HatchedGround(const ZrDbHatch& hatch);

    enum Place { Beside, Across, UpToEdge, Within };
    Place placeOf(const ZrDbEntity& entity) const; // of a curve, region, solid or text

private:
    bool rises(const ZrDbEntity& body) const;

    const ZrGeMatrix3d m_toPlane;
    const double m_elevation, m_width;
    const FilledPlaces m_filled;
};

bool cutsHole(const ZrDbEntity& entity); // by itself, as closed curves, solids and texts do

void rememberCoveredParts(ZrDbObjectId hatch, ShownParts& shown); // once its edges are known
