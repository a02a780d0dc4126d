#pragma once

#include <map>
#include <optional>

#include "drawcontext/private/draw_objects.h"
#include "drawcontext/private/fill_definition.h"
#include "drawcontext/private/SharedBlocks.h"
#include "drawcontext/private/ZrGiStateTransitionEngine.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiStylizer.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/private/output_state.h"
#include "regeneration/seen_texts.h"

class ZrLineTypeEngine;

// Of polylines in the coordinates of the model transform.
void measure(ZrLineTypeEngine& line, unsigned count, const ZrGePoint3d* points, bool closed);

struct ZrGiContextImp::State {
    explicit State(ZrGiContextImp& context)
        : worldDraw(context), viewportDraw(context),
          engine(std::make_unique<ZrGiStateTransitionEngine>(context))
    {
    }

    ZrRfSubsData output;
    bool followsAround = true; // draws into the viewports of the context that was in use before
    std::vector<ClipBoundary> boundaries;
    ZrGiSubEntityTraitsImp traits;
    ZrGiWorldDrawImp worldDraw;
    ZrGiViewportDrawImp viewportDraw;
    std::unique_ptr<ZrGiStateTransitionEngine> engine, savedEngine;
    std::vector<ZrGiDrawable*> drawables;
    std::unique_ptr<FillDefinition> pendingFill;
    std::unique_ptr<SharedBlocks> sharedBlocks; // null: nothing is copied
    ZrGiStylizer* stylizer = nullptr;
    ZrApPlotReactorInfoImp* plotInfo = nullptr;
    std::map<int, OutputLook> styledLooks; // of the object being drawn, by window number
    unsigned styledRevision = 0;
    std::optional<SeenTexts> texts; // around which the hatch that is being drawn leaves room
    int purge = 0;                  // 1: drawing is to stop, 2: without leaving the block
    bool userMayStop = false;
    std::size_t drawnInside = 0;     // of what the drawing's objects consist of, since the start
    std::vector<ZrGePoint3d> points; // room for curves
    // Already measured, for all polylines that follow; null: each has its own.
    ZrLineTypeEngine* pattern = nullptr;
};
