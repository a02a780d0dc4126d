/*
 * Decides which views of the model needn't be drawn yet, because a script or program is at work or
 * nobody is looking. putOffUnseen first asks mayAnyWait about the drawing as a whole, then canWait
 * about each viewport; those that wait are marked in their RegenMarks and taken off the caller's
 * list. The inputs are a count of living NobodyLooks objects, typed input, and whether a script or
 * program supplies the commands.
 */
#include "regeneration/unseen_views.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbHeader.h"
#include "display/ZrDisplay.h"
#include "display/ZrRgDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "regeneration/drawn_with.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regeneration_state.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/SpaceBackground.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/kept_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

// A count and not a flag, so that NobodyLooks objects may be nested: somebody looks again only
// when the last of them is gone.
static int goingThrough = 0;

NobodyLooks::NobodyLooks()
{
    ++goingThrough;
}

NobodyLooks::~NobodyLooks()
{
    --goingThrough;
}

bool doesAnybodyLook()
{
    return goingThrough == 0 && !ZrApAppImp::theApp()->hasTypedAhead();
}

bool runsByItself()
{
    // Display, document and globals may each be missing, and then count as no script and no
    // program.
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    const ZrRgDoc* const document = display ? display->regenDocument() : nullptr;
    const ZrDocGlobals* const globals = GetDocGlobals();
    return (document && document->zorvDocument() && document->zorvDocument()->isScriptActive()) ||
           (globals && globals->programInput() == ProgramInput::Supplies);
}

namespace
{
// Whether a new view needs new faces or a new background is known once they are there.
bool canWait(ZrViewport* viewport)
{
    return !viewport->isPaperspace() && !lookOf(*viewport).hidesLines && !SpaceBackground(*viewport).isOwn();
}

// A sheet is small, and tells how large it is. Whatever of the model is drawn with it is drawn as a whole.
bool mayAnyWait(const std::vector<ZrViewport*>& viewports)
{
    // Any one of these has everything drawn at once. The last holds when somebody looks and no
    // script or program runs.
    const ZrDbHeader* const header = activeHeader();
    if (!header || header->tilemode() || drawsForPlotter || !regenerationState().isModelMeasured ||
        LookForOnce::isInForce() || (doesAnybodyLook() && !runsByItself()))
        return false;
    // Without a sheet in the list each viewport is judged for itself later. With one, all others
    // must be able to wait, and only while the space changes: a sheet with one viewport that hides
    // lines has them all drawn.
    return std::ranges::none_of(viewports, &ZrViewport::isPaperspace) ||
           (spaceIsChanging() && std::ranges::all_of(viewports, [](ZrViewport* each) {
                return each->isPaperspace() || canWait(each);
            }));
}

// Exists only for its initialiser, which registers the callback at program start. A forgotten
// drawing must be measured anew before its views may wait again.
[[maybe_unused]] const bool forgets = onForgetDrawing(
    [](ZrApDocImpDocument* document) { document->globals()->part<DrsubsState>().isModelMeasured = false; });
} // namespace

bool putOffUnseen(std::vector<ZrViewport*>& viewports)
{
    if (!mayAnyWait(viewports))
        return false;
    // Moves those that must be drawn to the front, in their old order, and yields the rest. Of
    // {sheet, A, B}, where A and B can wait, the sheet stays in the list.
    const auto waiting =
        std::ranges::stable_partition(viewports, [](ZrViewport* each) { return !canWait(each); });
    for (ZrViewport* const each : waiting) {
        RegenMarks& marks = each->regenMarks();
        marks.isUnseen = true;
        marks.isIncomplete = false;
        marks.drawnWith = drawnWithNow(*each);
        // Faces and background belong to the old view. The lines are kept if only the view
        // changes.
        marks.faces = nullptr;
        marks.background = 0;
        if (!OnlyViewChanges::isInForce())
            marks.lines = {};
    }
    // Asked before erasing, which makes the iterators in waiting invalid.
    const bool doesAnyWait = !waiting.empty();
    viewports.erase(waiting.begin(), waiting.end());
    return doesAnyWait;
}
