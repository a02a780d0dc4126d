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
#include "geometry/edge_records.h"
#include "gi/ZrGiDrawableOverrule.h"
#include "graphics/iterator.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/header_tailer.h"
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
    if (generationList().size() != 1 || !activeHeader() || !activeHeader()->tilemode())
        return false;
    ZrViewport& viewport = *generationList().front();
    if (drawsForPlotter && !ZrApDocImpManager::zrDocMgrObj()->plotReactors().empty())
        return false; // they hear of each object
    const RegenMarks& marks = viewport.regenMarks();
    const ZrDocGlobals* const globals = GetDocGlobals();
    return !marks.faces && marks.type <= RegenMarks::Vectors && !viewport.projection().clipsDepth() &&
           globals && globals->currentLongTransaction().isNull() && !regenContext().useStyles() &&
           !outputState().isLoose && isTakenWhole() && regenBoundaryList().empty();
}
// In the viewport that is drawn: what goes onto a page may stand in the window alone.
bool isSeen(const ZrDbLine& line)
{
    const auto segment = segmentOf(line.objectId());
    return segment && (!drawsForPlotter || ZorvVectorIterator().start(*ZrDisplay::curDisplay(), segment,
                                                                      generationList().front()->index()));
}
} // namespace

bool LikeLines::isPlain(const ZrDbLine& line)
{
    const ZrDbImpEntity& entity = *line.impEntity();
    return line.isA() == ZrDbLine::desc() && line.thickness() == 0 && !entity.invisible && !entity.notShown &&
           !entity.hasRare() && !static_cast<ZrDbStub*>(line.objectId())->has(ZrDbStubFlag::HasScales) &&
           !ZrRxOverrule::hasOverrule(&line, ZrGiDrawableOverrule::desc()) &&
           !ZrRxOverrule::hasOverrule(&line, ZrDbVisibilityOverrule::desc());
}

LikeLines::Look LikeLines::lookOf(const ZrDbLine& line)
{
    const ZrDbImpEntity& entity = *line.impEntity();
    return {entity.color,        static_cast<ZrDbStub*>(line.objectId())->owner,
            entity.layer,        entity.linetype,
            entity.transparency, entity.lineWeight};
}

void LikeLines::noteDrawn(const ZrDbLine& line)
{
    if (isSeen(line) && isPlain(line) && isPlainView() && !regenContext().traits().look().linetype)
        m_drawn[m_next++ % m_drawn.size()] = {line.objectId(), lookOf(line)};
}

bool LikeLines::draw(const ZrDbLine& line)
{
    const auto like = std::ranges::find_if(
        m_drawn, [look = lookOf(line)](const Drawn& each) { return each.line && each.look == look; });
    if (like == m_drawn.end() || !isPlain(line))
        return false;
    const ZrViewport& viewport = *generationList().front();
    const ZrGePoint3d from = viewport.projection().toDisplay(line.startPoint(), false);
    const ZrGePoint3d to = viewport.projection().toDisplay(line.endPoint(), false);
    const ViewScale& scale = viewport.scale();
    if (!scale.margin.contains({from.x, from.y, from.x, from.y}) ||
        !scale.margin.contains({to.x, to.y, to.x, to.y}))
        return false;
    const ZrPoint<int> a = scale.logical(from.x, from.y), b = scale.logical(to.x, to.y);
    return copyDrawn(line.objectId(), like->line, {line.startPoint(), line.endPoint()}, {a.x, a.y, b.x, b.y});
}
