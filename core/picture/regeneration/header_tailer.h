// The frame of each object on the display list: begun by a header, ended by a tailer.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "base/forward.h"
#include "geometry/edge_records.h"
#include "regeneration/header_codes.h"

struct xtstruc;
struct ZrGeVector3d;

// Of what the context draws that is in use.
void vheader(VHEADTAIL_VALUES kind, int layer, int colour, long long id);
int vtailer(VHEADTAIL_VALUES kind);

// What an object covers that was drawn last. Nothing: it has no end, or wasn't drawn.
std::optional<xtstruc> extentsOfDrawn(const ZrDbStub* entity);
// Shows an object as a copy of another one, which covers these extents, at some distance. False: it would be
// cut differently, and has to be drawn.
bool copyDrawn(ZrDbStub* entity, const ZrDbStub* like, const xtstruc& extents, const ZrGeVector3d& way);
// The same for a line that looks like another one, which lies in a single viewport.
struct LineCopy {
    ZrDbStub* entity = nullptr;
    glineseg world;
    int ends[4]; // x1 y1 x2 y2, in logical coordinates of the viewport
};
bool copyDrawn(const LineCopy& line, const ZrDbStub* like);
// Of those that are drawn, how many look like that, and have gone to their new ends: from the first one on.
std::size_t redrawAs(std::span<const LineCopy> lines, const ZrDbStub* like);
// For many that nothing is drawn of yet, and that come over all that is there. Workers do it.
bool copyDrawn(std::span<const LineCopy> lines, const ZrDbStub* like);
bool comesOverAll(const ZrDbStub& entity);
bool isDrawnFromBeginning(); // each object does so, and none has graphics
bool isDrawnAmongOthers();   // into the window, where the rest stays as it is
// The same inside the object that is being drawn. The path leads to the other one: keys, the outermost first.
bool copyPart(ZrDbStub* entity, const std::vector<std::int64_t>& path, const xtstruc& extents,
              const ZrGeVector3d& way);

// A part of the object that is being drawn is left out, because this layer is frozen.
void noteLayerOfPart(int layer);

// Measures what is drawn of such a part while this lives.
class PartExtents
{
public:
    PartExtents();
    ~PartExtents();
    PartExtents(const PartExtents&) = delete;
    PartExtents& operator=(const PartExtents&) = delete;

    std::optional<xtstruc> soFar() const; // nothing: it has no end, or shows nothing

private:
    std::unique_ptr<xtstruc> m_around;
    bool m_isEndlessAround;
};
