/*
 * Gathers the lines of a viewport as coloured pieces in space, each with the object it belongs to.
 * `LineGathering` poses as the output of a regeneration: objects are drawn into its context, and
 * their lines come back through `line`. `linesOf` does this for the drawing and keeps the result
 * with the viewport, `linesOfCopies` for whatever `draw` draws.
 */
#include "spaceviews/SpaceLines.h"

#include <utility>

#include "drawcontext/viewport_styles.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/classic_transforms.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/layer_colours.h"
#include "regeneration/Output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regenerate.h"
#include "regeneration/segment_output.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/private/gathering.h"
#include "spaceviews/SeenColours.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
class LineGathering : private Output
{
public:
    LineGathering(const ZrViewport& viewport, DrawingMode mode)
        : m_viewport(viewport), m_look(lookOf(viewport)), m_layers(viewport),
          m_context({.mode = mode, .output = this})
    {
    }

    bool takeDrawing() // false: the user interrupts
    {
        return takeDrawnObjects(m_viewport, [this](ZrDbStub* each) {
            // Set before the object is drawn, as `addPiece` marks each line with it. Lines from
            // `takeCopies` have a null object.
            m_object = each->actual();
            return regenEntity(each, m_context);
        });
    }
    void takeCopies(const DrawCopies& draw) { draw(m_context); }

    std::vector<SpaceLine> lines;

private:
    void face(const std::vector<ZrGePoint3d>&) override {}
    void line(const glineseg& base) override
    {
        const ZrRfSubsData& state = m_context.output();
        if (state.isUndashedPath || isOnHiddenLayer(m_context, m_viewport) ||
            (!m_look.showsLinesOnFaces() && m_context.traits().drawFlags() & ZrGiDrawFlag::LineOnFace))
            return;
        addPiece(base);
        if (!m_context.output().isExtruded)
            return;
        // An extruded line becomes up to four: itself, the one above it, and an upright at each
        // end where there is an edge to show.
        const ZrGeVector3d thickness = thicknessInForce();
        const glineseg top{base.from + thickness, base.to + thickness};
        addPiece(top);
        if (hasLine(state.edgeBefore, m_look.showsBends()))
            addPiece({base.from, top.from});
        if (hasLine(state.edgeAfter, m_look.showsBends()))
            addPiece({base.to, top.to});
    }
    void addPiece(const glineseg& line)
    {
        const std::uint32_t colour = m_colours(m_layers.inkOf(m_context).colour);
        // Clip boundaries may cut a line into several pieces or leave nothing of it.
        if (regenBoundaryList().empty())
            lines.push_back({line.from, line.to, colour, m_object});
        else
            for (const glineseg& piece : clippedLine(line))
                lines.push_back({piece.from, piece.to, colour, m_object});
    }

    const ZrViewport& m_viewport;
    const FaceLook m_look;
    const SeenColours m_colours;
    LayersInViewport m_layers;
    ZrGiContextImp m_context;
    const ZrDbStub* m_object = nullptr;
};
} // namespace

std::vector<SpaceLine> linesOfCopies(ZrViewport& viewport, DrawingMode mode, const DrawCopies& draw)
{
    LineGathering gathering(viewport, mode);
    gathering.takeCopies(draw);
    return std::move(gathering.lines);
}

SpaceLines linesOf(ZrViewport& viewport)
{
    constexpr std::size_t mostKept = 500'000; // some 30 megabytes
    constexpr double closest = 0.5;           // then curves need more pieces
    KeptLines& kept = viewport.regenMarks().lines;
    const double pixel = viewport.scale().displayPerPixel;
    // Lines kept at a pixel of 0.02 serve until it has shrunk to 0.01; any coarser view can use
    // them as well.
    if (kept.lines && pixel > kept.pixel * closest)
        return kept.lines;
    // Both have to be in force while objects draw, so that they draw for this viewport and no
    // other.
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    LineGathering gathering(viewport, kMainMode);
    if (!gathering.takeDrawing())
        return nullptr;
    const auto lines = std::make_shared<const std::vector<SpaceLine>>(std::move(gathering.lines));
    // Too many lines are still returned but not kept, and the older ones are let go, too.
    kept = lines->size() < mostKept ? KeptLines{lines, pixel} : KeptLines();
    return lines;
}
