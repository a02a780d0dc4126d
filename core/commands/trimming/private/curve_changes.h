// What TRIM and EXTEND make of one object. Working it out changes nothing, so previews can show it.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "application/FailureText.h"
#include "database/ZrDbObject.h"

class TrimEdges;
class ZrDbCurve;
class ZrDbDimension;
class ZrDbEntity;
class ZrDbHatch;
class ZrDbMline;
struct ZrGePoint3d;

struct ObjectChange {
    FailureText refusal;                             // says why nothing happens
    std::vector<std::unique_ptr<ZrDbEntity>> pieces; // in its place; none: it is erased

    static ObjectChange refused(FailureText why) { return {why, {}}; }
    ObjectChange unlessImpossible(FailureText why) &&; // some curves have no parts, such as leaders
};

// Without the part round the place, which ends where edges cross the curve. With `takesWhole` a curve that
// nothing cuts goes as a whole.
ObjectChange trimmed(const ZrDbCurve& curve, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole);
// The same at many places, each after the other: a part whose neighbours have gone is cut no more. None: the
// curve crosses itself, so each cut can take others with it.
std::optional<ObjectChange> trimmedAtOnce(const ZrDbCurve& curve, ZrDbObjectId id,
                                          const std::vector<ZrGePoint3d>& places, const TrimEdges& edges,
                                          bool takesWhole);
// Of multilines each line ends at the edge.
ObjectChange trimmed(const ZrDbMline& lines, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole);
ObjectChange extended(const ZrDbMline& lines, ZrDbObjectId id, const ZrGePoint3d& place,
                      const TrimEdges& edges);
// Those of lengths, by the line between the points that they measure.
ObjectChange trimmed(const ZrDbDimension& dimension, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole);
ObjectChange extended(const ZrDbDimension& dimension, ZrDbObjectId id, const ZrGePoint3d& place,
                      const TrimEdges& edges);
// Without what edges enclose round the place, or just inside of the hatch, if it was met at its edge.
ObjectChange trimmed(const ZrDbHatch& hatch, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole);
bool fills(const ZrDbHatch& hatch, const ZrGePoint3d& place);
ZrGePoint3d justInside(const ZrDbHatch& hatch, const ZrGePoint3d& place, double reach);
// The end nearer to the place goes on to what it meets first.
ObjectChange extended(const ZrDbCurve& curve, ZrDbObjectId id, const ZrGePoint3d& place,
                      const TrimEdges& edges);

// Polylines of other programs may have their last corner twice, which shows no way on. None: this one hasn't.
std::unique_ptr<ZrDbCurve> withoutRepeatedEnds(const ZrDbCurve& curve);

// Where EXTEND would make it longer.
bool isNearerToStart(const ZrDbCurve& curve, const ZrGePoint3d& place);

// The first piece stays who the object was; the others are new and lie just above it. False: nothing changed.
bool carryOut(ZrDbObjectId id, ObjectChange change, ZrDbObjectIdArray* made = nullptr);
