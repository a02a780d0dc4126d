// The picture of the drawing under the short names that older modules know. What each does stands where it is
// now.
#pragma once

#include "regeneration/extents.h"
#include "regeneration/plot_queries.h"
#include "regeneration/redraw.h"
#include "regeneration/regenerate.h"
#include "regeneration/segment_output.h"

void rejbox(double xMin, double yMin, double xMax, double yMax, eregion& region);
bool calcwnd(s_wnd& window, double aspectRatio, const ZrViewport& viewport, bool withoutViewports = false);

extern short& plotgen;

void zredBLC(); // reads the layers again: drawn objects follow

void redrawq();
bool redrawx(const std::vector<ZrViewport*>& regenerated, const std::vector<ZrViewport*>& redrawn);
void redrawvq();

bool qrgpend();
void clrrgpend();
void setrgpend();
void mundrawx(ZrDbStub* entity);

bool zclipseg(glineseg& segment, const ViewProjection& projection);
bool clipvec(glineseg& segment, const ZrViewport& viewport);
void mseg(const ZrGePoint3d& from, const ZrGePoint3d& to);
void wseg(const glineseg& segment);
void updextents(const ZrGePoint3d& a, const ZrGePoint3d& b);
void fnewvec(const glineseg& segment, ZrViewport& viewport);
