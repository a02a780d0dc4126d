// What belongs to an object goes with it, also to what a command makes of it.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"

struct Succession;

// Pieces of an object, and what takes its place, get the data that programs keep with it, and come into its
// groups. Where several become one, the data are those of the first, and the groups those that hold them all.
// They may be open or erased by now; the heirs are closed.
//   forGroups: who takes many objects apart calls zrdbJoinGroups with these when all is done
// A viewport whose outline the first of them is takes the first heir as outline, unless that is open.
void zrdbHandBelongingsOver(const ZrDbObjectIdArray& from, const ZrDbObjectIdArray& heirs,
                            std::vector<Succession>* forGroups = nullptr);

// What programs keep in its dictionary. The rest there, such as fields, is the object's alone.
ZrDbObjectIdArray zrdbRecordsOfPrograms(const ZrDbObject& object);

// Surfaces that were made of an object go on with another one.
void zrdbHandSurfacesOver(ZrDbObjectId erased, ZrDbObjectId heir);
// Several curves have become one of them. Surfaces along a path go on along all of it; those beside a part of
// the whole stay there, and say so.
void zrdbJoinSurfaces(const ZrDbObjectIdArray& parts, ZrDbObjectId whole);
// Those that were made of a curve that is in pieces now stay whole, and say so. It is the first piece.
void zrdbKeepSurfacesWhole(ZrDbObjectId curve);

// The viewport that the object is the outline of. Null: none.
ZrDbObjectId zrdbViewportCutBy(ZrDbObjectId outline);
void zrdbHandOutlineOver(ZrDbObjectId from, ZrDbObjectId heir); // `from` stays it if the heir is open
