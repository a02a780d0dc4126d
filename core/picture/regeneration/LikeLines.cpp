/*
 * Spares plain lines the full way of drawing by copying the output of one that looks the same.
 * After a line is drawn, noteDrawn keeps it with its look in a small ring, provided that line and
 * view are simple enough. For a later line, draw seeks an equal look there, works out the new ends
 * with copyOf and passes both to copyDrawn. If any step fails it answers false and nothing has
 * been copied.
 */
#include "regeneration/LikeLines.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/entity_overrules.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLine.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpManager.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/classic_transforms.h"
#include "gi/ZrGiDrawableOverrule.h"
#include "graphics/iterator.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/private/output_state.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// Lines are drawn from above into one picture of the model, and nothing changes them on their way.
bool isPlainView()
{
    // Exactly one viewport, for a copy holds the ends in one picture only. The front of the list
    // can be taken after this test.
    if (generationList().size() != 1 || !activeHeader() || !activeHeader()->tilemode())
        return false;
    ZrViewport& viewport = *generationList().front();
    if (drawsForPlotter && !ZrApDocImpManager::zrDocMgrObj()->plotReactors().empty())
        return false; // they hear of each object
    const RegenMarks& marks = viewport.regenMarks();
    const ZrDocGlobals* const globals = GetDocGlobals();
    // Whatever could treat two lines of the same look differently, such as clipping by depth or
    // boundary, or styles, rules copying out.
    return !marks.faces && marks.type <= RegenMarks::Vectors && !viewport.projection().clipsDepth() &&
           globals && globals->currentLongTransaction().isNull() && !regenContext().useStyles() &&
           !outputState().isLoose && isTakenWhole() && regenBoundaryList().empty();
}
// In the viewport that is drawn: what goes onto a page may stand in the window alone.
bool isSeen(const ZrDbLine& line)
{
    const auto segment = segmentOf(line.objectId());
    // On the screen a segment is enough. For the plotter the iterator must also find something of
    // it in the front viewport.
    return segment && (!drawsForPlotter || ZorvVectorIterator().start(*ZrDisplay::curDisplay(), segment,
                                                                      generationList().front()->index()));
}
} // namespace

static bool isPlain(const ZrDbLine& line, const ZrDbStub* id)
{
    const ZrDbImpEntity& entity = *line.impEntity();
    // The class has to match exactly, as derived ones may draw themselves otherwise. Overrules are
    // excluded for the same reason: they can change or hide a single line.
    return line.isA() == ZrDbLine::desc() && line.thickness() == 0 && !entity.invisible && !entity.notShown &&
           !entity.hasRare() && !id->has(ZrDbStubFlag::HasScales) &&
           !ZrRxOverrule::hasOverrule(&line, ZrGiDrawableOverrule::desc()) &&
           !ZrRxOverrule::hasOverrule(&line, ZrDbVisibilityOverrule::desc());
}

LineLook lookOf(const ZrDbLine& line, const ZrDbStub* id)
{
    const ZrDbImpEntity& entity = *line.impEntity();
    // Properties as the entity stores them. Layer and owner belong to the look because values
    // taken from them depend on it: two lines coloured by layer are alike only on the same layer.
    return {entity.color, id->owner, entity.layer, entity.linetype, entity.transparency, entity.lineWeight};
}

std::optional<LineCopy> copyOf(const ZrDbLine& line, ZrDbStub* id, const ZrViewport& viewport)
{
    if (!isPlain(line, id))
        return {};
    const glineseg world{line.startPoint(), line.endPoint()};
    const ZrGePoint3d from = viewport.projection().toDisplay(world.from, false);
    const ZrGePoint3d to = viewport.projection().toDisplay(world.to, false);
    const ViewScale& scale = viewport.scale();
    // Each end is tested as a rectangle without size. If both lie inside, so does all between
    // them, and nothing needs clipping. With a margin from 0 to 1000, a line from 900 to 1100 is
    // refused.
    if (!scale.margin.contains({from.x, from.y, from.x, from.y}) ||
        !scale.margin.contains({to.x, to.y, to.x, to.y}))
        return {};
    const ZrPoint<int> a = scale.logical(from.x, from.y), b = scale.logical(to.x, to.y);
    return LineCopy{id, world, {a.x, a.y, b.x, b.y}};
}

void LikeLines::noteDrawn(const ZrDbLine& line)
{
    ZrDbStub* const id = line.objectId();
    // The traits must still be those of this line, for the linetype in force is asked there: a
    // pattern can't be had by moving two ends. The ring overwrites its oldest entry: with 8 slots
    // and m_next at 9, slot 1 is next.
    if (isSeen(line) && isPlain(line, id) && isPlainView() && !regenContext().traits().look().linetype)
        m_drawn[m_next++ % m_drawn.size()] = {id, lookOf(line, id)};
}

const ZrDbStub* LikeLines::find(const LineLook& look) const
{
    // Slots not yet filled have no line and must not match by their empty look.
    const auto like =
        std::ranges::find_if(m_drawn, [&](const Drawn& each) { return each.line && each.look == look; });
    return like == m_drawn.end() ? nullptr : like->line;
}

bool LikeLines::draw(const ZrDbLine& line)
{
    ZrDbStub* const id = line.objectId();
    const ZrDbStub* const like = find(lookOf(line, id));
    // The ends are worked out only when there is something to copy from. The generation list must
    // then have a viewport.
    const auto copy = like ? copyOf(line, id, *generationList().front()) : std::nullopt;
    return copy && copyDrawn(*copy, like);
}
