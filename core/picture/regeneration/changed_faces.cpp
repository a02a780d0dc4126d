// Viewports that show faces follow changes of single objects: only what these cover, or have covered, is
// filled and drawn anew, and only when somebody looks.
#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "display/ZrDisplay.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocManager.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/draw_order.h"
#include "regeneration/extents.h"
#include "regeneration/FacesLeftOut.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regenerate.h"
#include "regeneration/regeneration_state.h"
#include "regeneration/unseen_views.h"
#include "regeneration/ZrOcttree.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "spaceviews/SpaceModel.h"
#include "variables/asymb.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Gives up what is known of the faces: a viewport that shows some is marked for a whole refresh,
// and the model and lines of each viewport are dropped. The list of changed objects is left as it
// is; waits() passes the viewport over as long as needsRefresh is set.
void facesHaveChanged()
{
    for (ZrViewport* const each : allViewports()) {
        RegenMarks& marks = each->regenMarks();
        marks.needsRefresh |= marks.faces != nullptr;
        marks.model = nullptr;
        marks.lines = {};
    }
}

// Registered while statics are set up; the value itself isn't read, hence the attribute.
// DepthPicture takes its number of cells per pixel from this variable, so pictures filled before
// no longer match it.
[[maybe_unused]] static const bool followsPrecision =
    whenVariableChanges(L"HIDEPRECISION", [] { inEachDocument([] { facesHaveChanged(); }); });

// For single objects. A viewport with faces just notes them, and followChangedFaces() does the
// work later; the same object may be noted many times. Without faces that list wouldn't be worked
// off and the model would fall behind, so it is dropped.
void facesHaveChanged(const std::vector<ZrDbStub*>& entities)
{
    for (ZrViewport* const each : allViewports()) {
        RegenMarks& marks = each->regenMarks();
        marks.lines = {};
        if (marks.faces)
            marks.changed.insert(marks.changed.end(), entities.begin(), entities.end());
        else
            marks.model = nullptr;
    }
}

namespace
{
// What a viewport has seen of the changed faces, and what it sees now.
class TouchedArea
{
public:
    explicit TouchedArea(const ZrViewport& viewport)
        : m_projection(viewport.projection()), m_window(viewport.scale().window),
          m_margin(2 * viewport.scale().displayPerPixel) // faces hide lines beside them, too
    {
    }
    void add(SpaceModel::Corners face)
    {
        for (const ZrGePoint3d& corner : face) {
            // What lies behind the eye has no place on the screen by which the rectangle could
            // grow. One such corner makes the whole window count, and that stays so for faces
            // added later.
            m_isEverywhere |= m_projection.isBehindEye(corner);
            if (m_isEverywhere)
                return;
            const ZrGePoint3d seen = m_projection.toDisplay(corner);
            m_seen = {std::min(m_seen.xMin, seen.x), std::min(m_seen.yMin, seen.y),
                      std::max(m_seen.xMax, seen.x), std::max(m_seen.yMax, seen.y)};
        }
    }
    void addAll() { m_isEverywhere = true; }
    // The rectangle starts inside out, from HUGE_VAL to -HUGE_VAL, so xMin > xMax holds until a
    // corner is added. A single corner gives xMin == xMax, which isn't empty.
    bool isEmpty() const { return !m_isEverywhere && m_seen.xMin > m_seen.xMax; }
    DisplayRect place() const
    {
        return m_isEverywhere ? m_window
                              : DisplayRect{m_seen.xMin - m_margin, m_seen.yMin - m_margin,
                                            m_seen.xMax + m_margin, m_seen.yMax + m_margin};
    }

private:
    const ViewProjection& m_projection;
    const DisplayRect m_window;
    const double m_margin;
    DisplayRect m_seen{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
    bool m_isEverywhere = false;
};

void addEntitiesIn(const DisplayRect& place, const ZrViewport& viewport, std::vector<ZrDbStub*>& entities)
{
    eregion region;
    indexRegionOf(place.xMin, place.yMin, place.xMax, place.yMax, region);
    octtree()->find(region, viewport.isPaperspace(), entities);
}

void keepOneOfEach(std::vector<ZrDbStub*>& entities)
{
    // unique() drops only equal neighbours, so the pointers are sorted first. The list is then in
    // the order of addresses, not in the order in which the changes came.
    std::ranges::sort(entities);
    entities.erase(std::ranges::unique(entities).begin(), entities.end());
}

// False: all of it has to be drawn anew.
bool follow(ZrViewport& viewport, std::vector<ZrDbStub*> changed)
{
    RegenMarks& marks = viewport.regenMarks();
    ShownFaces& faces = *marks.faces;
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    TouchedArea touched(viewport);
    // The touched area grows from the faces that renew() reports. Without a model, or where it
    // can't be renewed, a new one is tried only while a command is in progress; else the caller
    // regenerates the viewport.
    if (!marks.model ||
        !SpaceModel::renew(viewport, changed, [&](SpaceModel::Corners face) { touched.add(face); })) {
        marks.model = nullptr;
        const ZrDocGlobals* const globals = GetDocGlobals();
        // of() has to leave its model in marks.model: addAll() makes the area count as not empty,
        // so that pointer is dereferenced below.
        if (!globals->commandInProgress() || !SpaceModel::of(viewport))
            return false;
        touched.addAll(); // a command that goes on shows what it has done, before all is regenerated
    }
    if (!faces.isSeenIn(SeenWindow(viewport)))
        return false;
    if ((faces.look.style.shadows || faces.look.style.silhouetteEdges) && !touched.isEmpty())
        touched.addAll(); // they lie beside what has changed
    const AsLinesScope asLines;
    // The picture is filled first, as the hidden lines of what is drawn after it depend on it.
    // Objects nearby join the changed ones because faces may now hide or uncover them, and some
    // are then listed twice. With an empty area just the changed objects are redrawn.
    if (!touched.isEmpty()) {
        fillAnew(faces, touched.place(), *marks.model, viewport);
        showFacesAnew(faces, viewport);
        addEntitiesIn(touched.place(), viewport, changed);
        keepOneOfEach(changed);
    }
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.SaveHighlights();
    const bool isComplete = redrawEntities(changed, {&viewport});
    display.HighlightSavedHighlights();
    return isComplete;
}

bool waits(ZrViewport* viewport)
{
    // A viewport marked for a whole refresh doesn't wait: regenerating it covers its single
    // changes, too.
    const RegenMarks& marks = viewport->regenMarks();
    return marks.faces && !marks.changed.empty() && !marks.needsRefresh;
}
} // namespace

// From the model. What lies there is drawn anew, but for the objects themselves: a drag moves their picture.
void FacesLeftOut::fill(ZrViewport& viewport, const DisplayRect& place, SpaceModel& model) const
{
    constexpr std::size_t most = 5000; // of others: nobody waits for their hidden lines
    // Must not be null: the constructor tests it, and the destructor compares it with the pointer
    // the constructor has stored.
    ShownFaces& faces = *viewport.regenMarks().faces;
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    const AsLinesScope asLines;
    fillAnew(faces, place, model, viewport);
    showFacesAnew(faces, viewport);
    std::vector<ZrDbStub*> there;
    addEntitiesIn(place, viewport, there);
    std::erase_if(there, [this](ZrDbStub* each) { return m_objects.contains(ZrDbObjectId(each)); });
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.SaveHighlights();
    // From 5000 others on none of them is redrawn; the faces are filled and shown all the same.
    if (there.size() < most)
        redrawEntities(there, {&viewport});
    display.HighlightSavedHighlights();
}

FacesLeftOut::FacesLeftOut(const std::vector<ZrDbObjectId>& objects)
    : m_objects(objects.begin(), objects.end())
{
    for (ZrViewport* const each : allViewports()) {
        const RegenMarks& marks = each->regenMarks();
        const std::shared_ptr<SpaceModel> model = marks.model;
        constexpr std::size_t most = 50'000; // in larger drawings the drag would begin late
        // Where changes still wait the model doesn't hold them yet, so such a viewport keeps its
        // faces as they are.
        if (!marks.faces || !model || model->objects().size() > most || !marks.changed.empty() ||
            !marks.faces->isSeenIn(SeenWindow(*each)))
            continue;
        TouchedArea touched(*each);
        for (const SpaceModel::Object& object : model->objects())
            if (m_objects.contains(ZrDbObjectId(object.entity)))
                for (const SpaceModel::Face& face : model->faces(object))
                    touched.add(model->corners(face));
        if (touched.isEmpty())
            continue;
        // The picture gets the model without the objects, while marks.model keeps them: from it
        // the destructor closes the gap.
        fill(*each, touched.place(), *model->without(objects));
        // A number, not a pointer, because the viewport may be gone when this ends. The faces are
        // stored to tell whether it still shows the same ones.
        m_gaps.push_back({each->windowNumber(), marks.faces, touched.place()});
    }
}

// Who has looked elsewhere meanwhile sees all faces again.
FacesLeftOut::~FacesLeftOut()
{
    // Without a current display the loop runs over an empty list. A viewport whose model was
    // dropped meanwhile is passed over.
    for (const Gap& gap : ZrDisplay::curDisplay() ? m_gaps : std::vector<Gap>())
        if (ZrViewport* const viewport = findvport(gap.viewport);
            viewport && viewport->regenMarks().faces == gap.faces && viewport->regenMarks().model)
            fill(*viewport, gap.place, *viewport->regenMarks().model);
}

bool changedFacesWait()
{
    for (ZrViewport* each = windlist; each; each = each->next())
        if (waits(each))
            return true;
    return false;
}

void followChangedFaces()
{
    // Drawing may lead back here; a call within a call returns at once. On these early returns the
    // changes stay in their lists for a later call.
    static bool isRunning = false;
    const ZrDocGlobals* const globals = GetDocGlobals();
    if (isRunning || !globals || drawsForPlotter || dragging || regenerationState().isRunning ||
        isDrawingLoose())
        return;
    drawUnseenViews();
    if (!changedFacesWait())
        return;
    const ZrScopeGuard end([] { isRunning = true; }, [] { isRunning = false; });
    const DisableDocumentActivation inFront;
    bool isWhole = true;
    for (ZrViewport* const each : allViewports()) {
        if (!waits(each))
            continue;
        // Emptied before the work begins, so that changes reported while follow() runs gather in a
        // fresh list for the next time.
        std::vector<ZrDbStub*> changed = std::exchange(each->regenMarks().changed, {});
        keepOneOfEach(changed);
        // Sets both: needsRefresh becomes true, and isWhole false.
        if (!follow(*each, std::move(changed)))
            isWhole = !(each->regenMarks().needsRefresh = true);
    }
    // While a command is in progress the mark just stays set, and waits() leaves the viewport out
    // from then on.
    if (!isWhole && !globals->commandInProgress())
        doDelayedRegens();
}
