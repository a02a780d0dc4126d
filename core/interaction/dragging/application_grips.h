// Grips that applications add to entities.
#pragma once

#include "dragging/ZrEdAppGripService.h"

class ZrApDocument;

Zorv::ErrorStatus zredRegisterGripService(ZrApDocument* document, ZrEdAppGripService* service);
Zorv::ErrorStatus zredRemoveGripService(ZrApDocument* document, ZrEdAppGripService* service);
// Of which a service moves the grips of a copy; null: of none.
const ZrDbEntity* zredGetOriginalDragEntity();

// The figure of a grip in place of its square, whose corners lie at -1 and 1.
class ZrEdGripGlyph
{
public:
    ZrArray<ZrGePoint2d> outline; // closed by itself
    ZrCmColor color;
    bool isFilled = false;
};
ZrArray<ZrEdGripGlyph>& givenGlyphs(); // by who is asked for grips now

// All services of the current document are asked, then the entity unless one has answered. They may have
// given the first grips figures.
ZrArray<ZrEdGripGlyph> getGripPoints(const ZrDbEntity& entity, ZrArray<ZrGePoint3d>& points);
// Why the entity stays as it is.
Zorv::ErrorStatus moveGripPoints(ZrDbEntity& entity, ZrDbObjectId original, const ZrArray<int>& indices,
                                 const ZrGeVector3d& way);
// Those that services, or the entity, know by data of their own. False: there are none, and numbers count.
bool getGripData(const ZrDbEntity& entity, const GripLook& look, std::vector<ZrDbGripData>& grips);
void moveGripData(ZrDbEntity& entity, ZrDbObjectId original,
                  const std::vector<std::shared_ptr<void>>& appData, const ZrGeVector3d& way);
// A part has the grips of its entity that lie at its ends and in its middle, unless a service gives it
// others.
void getPartGripPoints(const ZrDbEntity& entity, const ZrDbFullSubentPath& part,
                       ZrArray<ZrGePoint3d>& points);
Zorv::ErrorStatus movePartGripPoints(ZrDbEntity& entity, ZrDbObjectId original,
                                     const ZrArray<ZrDbFullSubentPath>& parts, const ZrArray<int>& indices,
                                     const ZrGeVector3d& way);
// The grips were moved, or are gone.
void tellGripStatus(ZrDbObjectId entity, ZrDb::GripStat status);
