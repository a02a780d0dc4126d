// Straight pieces on their way into all viewports that are being drawn.
#pragma once

#include <vector>

#include "base/old_globals.h"
#include "geometry/edge_records.h"

class ViewProjection;
struct DisplayRect;
struct spoint;

// World coordinates; thickness is added.
void drawEdgeInWorld(const glineseg& segment);
ZrGeVector3d thicknessInForce();                         // of the object being drawn, in the world
std::vector<ZrGePoint3d> wallOver(const glineseg& base); // what grows out of a line by it
// Then an object shows its outline alone: that at the nearer end. In the picture.
bool isSeenEndOn(const ZrGeVector3d& thickness);

// The same through the model transform in force.
void drawEdge(const ZrGePoint3d& from, const ZrGePoint3d& to);

// The same for a run of pieces. Where nothing cuts it, a viewport keeps it as one, in less than half the
// room.
void drawEdgesOf(unsigned count, const ZrGePoint3d* points, bool closed);

// Cuts a piece in display coordinates to what the viewport keeps. False: nothing of it is left.
bool clipToSheet(glineseg& segment, const ZrViewport& viewport);

// The same for what lies too near to the eye or too far away; display coordinates without perspective.
bool clipInDepth(glineseg& segment, const ViewProjection& projection);
void zoutseg(glineseg segment, ZrViewport& viewport); // and on, as the viewport sees it

// Which part of a piece lies in the rectangle: shares of its way, which narrow what they come with.
bool findPartIn(const DisplayRect& sheet, const glineseg& seen, double& from, double& to);

// Into the viewport, from its display coordinates.
void putSegment(const glineseg& segment, ZrViewport& viewport);

void growObjectExtents(const ZrGePoint3d& a, const ZrGePoint3d& b); // what the object being drawn covers
void noteEndless();                                                 // it has no end: every search finds it
