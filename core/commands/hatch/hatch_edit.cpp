// HATCHEDIT: the user picks hatches and then one thing that changes on all of them.
#include <algorithm>
#include <functional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_command.h"
#include "hatch/hatch_maker.h"
#include "hatch/hatch_options.h"
#include "hatch/HatchRun.h"
#include "hatch/message_names.h"
#include "hatch/old_hatches.h"
#include "hatch/united_islands.h"
#include "hatch/whole_outlines.h"
#include "hatch/ZrBHatchManager.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "input/points_show_things.h"
#include "notices/succession.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrQueryEntity.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"
#include "viewports/OtherUcs.h"

namespace
{

using Questions = ZrHatchPatternAcquisition;

// Empty if the id can't be opened as a hatch, and also if the hatch is not associative, so callers
// need not tell these cases apart.
ZrDbObjectIdArray boundaryOf(ZrDbObjectId id)
{
    ZrDbObjectIdArray boundary;
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch && hatch->associative())
        hatch->getAssocObjIds(boundary);
    return boundary;
}

// A pattern that would be too dense becomes coarser.
Zorv::ErrorStatus evaluate(ZrDbHatch& hatch)
{
    // Each try makes the scale ten times as large: from 1 it goes to 10, then 100, and at most to
    // 1 followed by ten zeros. If that is still too dense, the caller gets eHatchTooDense. Any
    // other failure ends the loop at once, as a coarser scale is no answer to it.
    constexpr int mostTries = 10;
    Zorv::ErrorStatus status = hatch.evaluateHatch();
    for (int i = 0; i < mostTries && status == Zorv::eHatchTooDense; ++i) {
        // The place has to be read before the scale changes, since movePattern needs the former
        // one to start from.
        const zr::PatternPlace before = zr::placeOf(hatch);
        hatch.setPatternScale(before.scale * 10);
        zr::movePattern(hatch, before);
        status = hatch.evaluateHatch();
    }
    return status;
}

// What can't be done leaves the hatch as it was.
bool change(ZrDbObjectId id, const std::function<void(ZrDbHatch&)>& edit)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch) {
        say(Message::HatchIsLocked);
        return false;
    }
    const std::unique_ptr<ZrDbHatch> changed(static_cast<ZrDbHatch*>(hatch->clone()));
    edit(*changed);
    const Zorv::ErrorStatus status = evaluate(*changed);
    if (status == Zorv::eOk)
        hatch->copyFrom(changed.get());
    else
        say(status == Zorv::eHatchTooDense ? Message::HatchTooDense
            : isFilled(*changed)           ? Message::CannotFill
                                           : Message::CannotHatch);
    return status == Zorv::eOk;
}

// The bits in given say which values the user answered. A hatch that was no gradient before takes
// over all of them, as it has none of its own to keep.
void applyGradient(ZrDbHatch& hatch, const fbgpdata& gradient, int given)
{
    // Read before the next line, which makes every hatch a gradient.
    const bool isNew = !hatch.isGradient();
    hatch.setHatchObjectType(ZrDbHatch::kGradientObject);
    if (isNew || given & Questions::GradientShape) {
        hatch.setGradient(0, gradient.name);
        hatch.setGradientAngle(angleInPlane(gradient.angle));
        // The shift is the opposite of being centered: 0 for a centered gradient, 1 for one that
        // is not.
        hatch.setGradientShift(gradient.isCentered ? 0 : 1);
    }
    if (isNew || given & Questions::GradientColors) {
        const ZrCmColor colors[] = {gradient.color1, gradient.color2};
        constexpr float places[] = {0, 1};
        const auto luminance = static_cast<float>(gradient.luminance);
        hatch.setGradientOneColorMode(gradient.hasOneColor);
        hatch.setGradientColors(2, colors, places);
        gradient.hasOneColor ? hatch.setShadeTintValueAndColor2(luminance)
                             : hatch.setShadeTintValue(luminance);
    }
}

// Only values that were answered are changed, so several hatches can get a new angle, say, and
// each keeps its own scale. A new name, or a gradient that turns into a pattern, also needs the
// pattern itself to be set.
void applyPattern(ZrDbHatch& hatch, const fbhpdata& pattern, int given)
{
    // Both this and the place are read before the type is set, because afterwards the hatch no
    // longer tells that it was a gradient.
    const bool isNew = hatch.isGradient() || given & Questions::Name;
    const zr::PatternPlace before = zr::placeOf(hatch);
    hatch.setHatchObjectType(ZrDbHatch::kHatchObject);
    // A user defined pattern has a spacing in place of a scale. With a spacing of 2 and an
    // annotation factor of 50, the hatch gets 100.
    if (given & Questions::Scale) // as it is on the sheet, if it is annotative: so it was offered
        hatch.setPatternScale((pattern.kind == PatternKind::UserDefined ? pattern.spacing : pattern.scale) *
                              hatch.imp()->annotationFactor());
    if (given & Questions::Angle)
        hatch.setPatternAngle(angleInPlane(pattern.angle));
    if (given & Questions::Double)
        hatch.setPatternDouble(pattern.isDouble);
    // The island style comes along only with a name that has a comma in it. Otherwise the hatch
    // keeps the style it has.
    if (isNew && pattern.name.find(L',') != ZrString::npos)
        hatch.setHatchStyle(static_cast<ZrDbHatch::HatchStyle>(pattern.islandStyle));
    // The same pattern is only moved to fit its new scale and angle. A new one is set last, when
    // scale, angle and doubling are already in the hatch, and if it can't be set by its name, the
    // lines come from the settings.
    if (!isNew)
        zr::movePattern(hatch, before);
    else if (hatch.setPattern(PatternKind::typeOf(pattern.kind), pattern.name) != Zorv::eOk)
        takeOwnLines(hatch, pattern);
}

// What is picked meanwhile lies in the hatch's plane.
void usePlaneOf(ZrDbObjectId id, OtherUcs& ucs)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch || hatch->normal().isEqualTo(planeNormal()))
        return;
    const ZrGeMatrix3d toWorld = hatch->impHatch()->toWorld();
    // The elevation is measured along the hatch's own normal, so the point (0, 0, elevation) is
    // put together in its coordinates first and then turned into world coordinates.
    const ZrGePoint3d origin = toWorld * ZrGePoint3d(0, 0, hatch->elevation());
    ZrDbUcsPlane plane;
    plane.setUcs(origin, toWorld * ZrGeVector3d(1, 0, 0), toWorld * ZrGeVector3d(0, 1, 0));
    ucs.use(plane);
}

} // namespace

bool recreateBoundary(ZrDbObjectId hatch)
{
    const Answer type = askWord(Message::AskBoundaryType, {.byDefault = L"Polyline"});
    if (type.isCancelled())
        return false;
    // Yes is offered if the hatch follows nothing so far, and No if it already has a boundary,
    // which a Yes would replace.
    const Answer follows = askYesNo(Message::AskFollowNew, boundaryOf(hatch).isEmpty());
    if (follows.isCancelled())
        return false;
    const std::vector<ZrDbObjectIdArray> outlines =
        type.is(L"Region") ? addRegionOf(hatch) : addOutlinesOf(hatch);
    if (outlines.empty())
        say(Message::NoBoundaryMade);
    if (follows.is(L"Yes") && !outlines.empty()) {
        // The former objects are read from the hatch, so this has to come before followOutlines
        // gives it new ones. They may lie on locked layers, hence the forced opening; one that
        // can't be opened is passed over.
        for (const ZrDbObjectId former : boundaryOf(hatch)) // else it would go on ending at them
            if (ZrDbObject* edge = nullptr; zrdbForceOpenObjectOnLockedLayer(edge, former) == Zorv::eOk) {
                edge->removePersistentReactor(hatch);
                edge->close();
            }
        followOutlines(hatch, outlines);
        zrdbWatchBoundary(hatch);
    }
    return true;
}

namespace
{
class HatchEdit
{
public:
    // Needs at least one hatch, since the first one provides the values that are offered.
    // selectHatches and the check in cchHATCHEDIT see to that.
    explicit HatchEdit(ZrDbObjectIdArray hatches)
        : m_hatches(std::move(hatches)),
          m_settings(settingsOf(m_hatches[0])) // offered, so that Enter keeps them
    {
    }

    void run()
    {
        // A new option needs a row here and its word in the prompts. The methods for ADd, Remove,
        // Boundary, ASsociate and SElect work on the first hatch only and don't check whether
        // there are more. An answer without a row changes nothing.
        constexpr std::pair<const wchar_t*, void (HatchEdit::*)()> changes[] = {
            {L"DIsassociate", &HatchEdit::disassociate},
            {L"Style", &HatchEdit::changeStyle},
            {L"Properties", &HatchEdit::changeProperties},
            {L"DRaw", &HatchEdit::changeOrder},
            {L"ADd", &HatchEdit::addBoundaries},
            {L"Remove", &HatchEdit::removeBoundaries},
            {L"Boundary", &HatchEdit::recreate},
            {L"ASsociate", &HatchEdit::associate},
            {L"Hatches", &HatchEdit::separateAll},
            {L"Origin", &HatchEdit::changeOrigin},
            {L"ANnotative", &HatchEdit::changeAnnotative},
            {L"COlor", &HatchEdit::changeColors},
            {L"LAyer", &HatchEdit::changeLayer},
            {L"Transparency", &HatchEdit::changeTransparency},
            {L"SElect", &HatchEdit::selectBoundary},
            {L"PAper", &HatchEdit::scaleToPaper},
            {L"Match", &HatchEdit::match}};
        const Answer answer =
            askWord(isOne() ? Message::AskEditOne : Message::AskEditSeveral, {.byDefault = L"Properties"});
        if (const auto* const change = answer.rowIn(changes))
            (this->*change->second)();
    }

private:
    bool isOne() const { return m_hatches.length() == 1; }

    // Each hatch is changed for itself: one that is locked or can't be evaluated is reported and
    // stays as it was, and the others still change.
    void forEach(const std::function<void(ZrDbHatch&)>& edit)
    {
        for (const ZrDbObjectId id : m_hatches)
            change(id, edit);
    }

    // What all of them have. Else a word for that, which no answer can be.
    ZrString commonText(const std::function<ZrString(const ZrDbHatch&)>& textOf) const
    {
        ZrString common;
        for (const ZrDbObjectId id : m_hatches)
            if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch) {
                const ZrString own = textOf(*hatch);
                if (!common.empty() && own != common)
                    return rcCoreMsg(Message::OwnOfEach);
                common = own;
            }
        return common;
    }

    void disassociate()
    {
        forEach([](ZrDbHatch& hatch) {
            hatch.setAssociative(false);
            hatch.removeAssocObjIds();
        });
    }

    void changeStyle()
    {
        // A copy, so that the answer reaches the hatches through the lambda and m_settings stays
        // as it was.
        int style = m_settings.pattern.islandStyle;
        if (askIslandStyle(style))
            forEach(
                [=](ZrDbHatch& hatch) { hatch.setHatchStyle(static_cast<ZrDbHatch::HatchStyle>(style)); });
    }

    void separateAll()
    {
        for (const ZrDbObjectId id : m_hatches)
            separate(id);
    }

    void changeLayer()
    {
        const auto layerOf = [](const ZrDbHatch& hatch) {
            return ZrDbSymbolUtilities::getSymbolName(hatch.layerId());
        };
        // The layer that all hatches share is offered, while the answer arrives in m_settings.
        // Anything but Given leaves every hatch on its layer.
        if (askLayer(m_settings, commonText(layerOf)) == Asked::Given)
            forEach([&](ZrDbHatch& hatch) { hatch.setLayer(m_settings.getLayerId()); });
    }

    void changeTransparency()
    {
        const auto textOf = [](const ZrDbHatch& hatch) {
            return transparencyText(trans_to_int(hatch.transparency()));
        };
        if (askTransparency(m_settings, commonText(textOf)) == Asked::Given)
            forEach([&](ZrDbHatch& hatch) { hatch.setTransparency(int_to_trans(m_settings.transparency)); });
    }

    void scaleToPaper()
    {
        // The present scale is multiplied, not replaced, so hatches of different density keep
        // their proportion. With 48 model units to one on paper, scales of 1 and 2 become 48 and
        // 96.
        forEach([](ZrDbHatch& hatch) {
            const zr::PatternPlace before = zr::placeOf(hatch);
            hatch.setPatternScale(before.scale * modelUnitsOnPaper());
            zr::movePattern(hatch, before);
        });
    }

    void changeProperties()
    {
        Questions questions;
        Questions::Answer answer;
        // After a list of patterns the question comes again. The same Questions object is used
        // throughout, because given() is asked of it afterwards.
        do
            answer = questions.hatch1(m_settings);
        while (answer == Questions::Answer::Listed);
        if (answer == Questions::Answer::None)
            return;
        for (const ZrDbObjectId id : m_hatches) {
            const bool isChanged = change(id, [&](ZrDbHatch& hatch) {
                m_settings.isGradient ? applyGradient(hatch, m_settings.gradient, questions.given())
                                      : applyPattern(hatch, m_settings.pattern, questions.given());
            });
            // Exploding waits until change has returned and closed the hatch. A hatch that could
            // not take the pattern is not exploded, as it still has its former one.
            if (isChanged && !m_settings.isGradient && !questions.keepsHatch(m_settings.pattern.name))
                explodeHatch(id);
        }
    }

    static void separate(ZrDbObjectId id)
    {
        // The hatch itself keeps its id and is taken out of the list, so that only the new ones
        // are watched and placed. If none is left, there was nothing to separate.
        const ZrDbObjectIdArray all = separateHatch(id);
        ZrDbObjectIdArray others = all;
        others.removeFirst(id);
        if (others.isEmpty())
            return;
        succeed(id, all);
        for (const ZrDbObjectId each : others)
            zrdbWatchBoundary(each);
        // The new hatches are placed relative to the one they come from, so they don't end up
        // elsewhere in the draw order.
        placeInOrder(others, {id}, static_cast<int>(DrawOrderPlace::Above));
    }

    // Each comes nearest to its new place, so they go in the order that leaves them as they lie.
    void changeOrder()
    {
        if (!askDrawOrder(m_settings))
            return;
        ZrDbObjectIdArray hatches = m_hatches;
        ZrDrawOrderSortIdArray(hatches, false);
        const auto place = static_cast<DrawOrderPlace>(m_settings.drawOrder);
        // Say A lies below B. To go above their boundary, B is placed first and A then slips in
        // between, directly above the boundary, so A is still below B. For the top it is the other
        // way round: A goes first and B lands over it.
        if (place == DrawOrderPlace::Bottom || place == DrawOrderPlace::Above)
            std::ranges::reverse(hatches);
        for (const ZrDbObjectId id : hatches)
            placeInOrder({id}, boundaryOf(id), m_settings.drawOrder);
    }

    void changeOrigin()
    {
        if (askOrigin(m_settings))
            forEach([&](ZrDbHatch& hatch) {
                const zr::PatternPlace before = zr::placeOf(hatch);
                ZrBoundaryHatchCmd::setHatchOriginPoint(hatch, m_settings);
                zr::movePattern(hatch, before);
            });
    }

    void changeAnnotative()
    {
        // Asked once for all hatches, with the state of the first as the default. This goes to the
        // objects directly and not through change, so nothing is evaluated here.
        const Answer answer = askYesNo(Message::AskAnnotative, m_settings.isAnnotative);
        for (const ZrDbObjectId id : m_hatches)
            if (const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite); hatch && !answer.isCancelled())
                ZrDbAnnotativeObjectPE::of(hatch)->setAnnotative(hatch, answer.is(L"Yes"));
    }

    // Points inside of further areas, and objects round them.
    void addBoundaries()
    {
        const ZrDbObjectId id = m_hatches[0];
        OtherUcs ucs;
        usePlaneOf(id, ucs);
        const PointsShowThings clicksStayWhereTheyAre;
        std::vector<std::unique_ptr<ZrDbHatch>> before;
        for (;;) {
            LocalPoint point;
            const Answer answer = askPoint(Message::AskFurtherArea, point);
            if (answer.is(L"Undo")) {
                takeBack(id, before);
                continue;
            }
            const bool selects = answer.is(L"Select");
            if (!answer.isGiven() && !selects)
                break;
            // The copy is taken before the pick takes effect, as it serves both for Undo and for
            // comparing the new area with what was there. If the pick adds nothing it is dropped
            // again, so Undo never steps back over a pick without effect.
            before.emplace_back(static_cast<ZrDbHatch*>(ZrDbObjectPointer<ZrDbHatch>(id)->clone()));
            if (!(selects ? addSelected(id, *before.back())
                          : addAreaRound(id, *before.back(), point.numbers())))
                before.pop_back();
        }
        // With no pick left, the null id keeps the hatch from being opened, and its boundary is
        // not worked out anew.
        if (const ZrDbObjectPointer<ZrDbHatch> hatch(before.empty() ? ZrDbObjectId() : id, ZrDb::kForWrite);
            hatch)
            followWholeOutlines(*hatch);
        zrdbWatchBoundary(id);
    }

    // Goes back by one pick. The copy holds the whole hatch, so its loops and seed points return
    // together.
    static void takeBack(ZrDbObjectId id, std::vector<std::unique_ptr<ZrDbHatch>>& before)
    {
        if (before.empty()) {
            say(Message::NoPickToUndo);
            return;
        }
        if (const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite); hatch)
            hatch->copyFrom(before.back().get());
        before.pop_back();
    }

    static bool addAreaRound(ZrDbObjectId id, const ZrDbHatch& before, const ZrGePoint3d& point)
    {
        const std::vector<ZrDbHatchLoop> area = loopsAround(point);
        if (area.empty())
            return false;
        if (isHatched(area, before)) {
            say(Message::PickedTwice);
            return false;
        }
        // Set within the edit, because change also returns true if the edit added nothing and the
        // unchanged loops could be evaluated.
        bool isAdded = false;
        const bool isChanged = change(id, [&](ZrDbHatch& hatch) {
            isAdded = addArea(area, hatch);
            // The seed point is stored only along with its area, so that the hatch has no points
            // for areas that it doesn't cover.
            if (isAdded)
                hatch.impHatch()->seedPoints.emplace_back(point.x, point.y);
        });
        if (!isAdded)
            say(Message::CannotHatch);
        return isChanged && isAdded;
    }

    // Those within the hatch cut holes.
    static bool addSelected(ZrDbObjectId id, const ZrDbHatch& before)
    {
        if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading) <= 0)
            return false;
        const ZrDbObjectIdArray objects = documentSelections()->previous.ids();
        bool isAdded = false;
        const bool isChanged = change(id, [&](ZrDbHatch& hatch) {
            std::vector<ZrDbHatchLoop>& loops = hatch.impHatch()->loops;
            // The new loops are appended, then moved to a hatch of their own and cut off again.
            // With 3 loops before and 5 after, the last 2 go into added and the hatch is back at
            // 3. Only then can they be sorted into parts and each part be treated as an area or as
            // a hole.
            const auto known = std::ssize(loops);
            addLoopsOf(objects, hatch);
            tellOfThoseLeftOut(objects, hatch);
            ZrDbHatch added;
            added.impHatch()->loops.assign(loops.begin() + known, loops.end());
            loops.resize(static_cast<std::size_t>(known));
            std::vector<ZrDbImpHatch::Part> parts = added.impHatch()->parts();
            // Parts that the hatch leaves out already would change nothing. If all of them are
            // such, nothing is added and the user is told.
            std::erase_if(
                parts, [&](const ZrDbImpHatch::Part& part) { return isLeftOut(part.loops.front(), before); });
            isAdded = !parts.empty();
            // Inside or outside is judged by the hatch as it was before the selection, so the
            // order of the parts doesn't affect it.
            const HatchByPlace places(before);
            for (ZrDbImpHatch::Part& part : parts)
                if (isIsland(part.loops, *places.around(part.loops)))
                    leaveOut(std::move(part.loops), hatch);
                else
                    isAdded = addArea(part.loops, hatch) && isAdded;
            // All or nothing: the parts that did fit are taken out again too.
            if (!isAdded)
                loops = before.impHatch()->loops;
        });
        if (!isAdded)
            say(Message::CannotHatch);
        return isChanged && isAdded;
    }

    // Every loop becomes an object for the time being, so that the user can click on it.
    void removeBoundaries()
    {
        // One entry for each loop, in the order of the loops. isRemoved uses the same index, and
        // removeLoops relies on it in the end.
        const std::vector<ZrDbObjectIdArray> outlines = addOutlinesOf(m_hatches[0]);
        std::vector<bool> isRemoved(outlines.size());
        std::vector<std::vector<std::size_t>> order; // in which they were removed
        const auto erase = [&](const std::vector<std::size_t>& loops, bool erasing) {
            for (const std::size_t loop : loops) {
                isRemoved[loop] = erasing;
                // The last argument also opens erased objects; without it, Undo could not bring an
                // outline back.
                for (const ZrDbObjectId each : outlines[loop])
                    if (const ZrDbObjectPointer<ZrDbEntity> object(each, ZrDb::kForWrite, true); object)
                        object->erase(erasing);
            }
        };
        bool isCancelled = false;
        for (;;) {
            EntityPick pick;
            const Answer answer = askObject(Message::AskLoopToRemove, pick);
            isCancelled = answer.isCancelled();
            // Enter ends the picking and applies it, while cancel ends it and leaves the hatch
            // alone. The temporary objects go in both cases.
            if (answer.isNothing() || isCancelled)
                break;
            if (answer.isOption() && order.empty()) {
                say(Message::NoPickToUndo);
            } else if (answer.isOption()) {
                erase(order.back(), false);
                order.pop_back();
            } else if (answer.isGiven()) {
                std::vector<std::size_t> loops = pickedLoops(outlines, pick);
                // A pick can stand for several loops, some of them removed earlier. Only the rest
                // go into order, so that Undo brings back just what this pick took away.
                std::erase_if(loops, [&](std::size_t loop) { return isRemoved[loop]; });
                if (loops.empty()) {
                    say(Message::BoundsNothing);
                    continue;
                }
                erase(loops, true);
                order.push_back(std::move(loops));
            }
        }
        for (const ZrDbObjectIdArray& outline : outlines)
            for (const ZrDbObjectId each : outline)
                if (!each.isErased())
                    delent(each);
        if (!isCancelled)
            removeLoops(isRemoved);
    }

    std::vector<std::size_t> pickedLoops(const std::vector<ZrDbObjectIdArray>& outlines,
                                         const EntityPick& pick) const
    {
        // With a place, the outlines drawn for the time being are searched there. Without one, the
        // object itself is looked up among the sources of the loops. An index behind the end means
        // that nothing was found.
        const std::size_t loop = pick.place ? loopAt(outlines, pick.place->numbers())
                                            : loopBoundBy(m_hatches[0], pick.entry.entity);
        if (loop < outlines.size())
            return {loop};
        const ZrDbObjectPointer<ZrDbHatch> hatch(m_hatches[0]);
        // The place may still lie in an area that the hatch has lost, which is looked up in the
        // coordinates of the hatch's plane. An empty result makes the caller say that the object
        // bounds nothing.
        const ZrDbImpHatch& data = *hatch->impHatch();
        return pick.place ? lostAreaAt(data.loops, data.planePoint(inWorld(*pick.place)))
                          : std::vector<std::size_t>();
    }

    // Or behind the last one.
    static std::size_t loopBoundBy(ZrDbObjectId id, ZrDbObjectId object)
    {
        const ZrDbObjectPointer<ZrDbHatch> hatch(id);
        const std::vector<ZrDbHatchLoop>& loops = hatch->impHatch()->loops;
        const auto isBound = [&](const ZrDbHatchLoop& loop) { return loop.sources.contains(object); };
        return static_cast<std::size_t>(std::ranges::find_if(loops, isBound) - loops.begin());
    }

    static std::size_t loopAt(const std::vector<ZrDbObjectIdArray>& outlines, const ZrGePoint3d& point)
    {
        ZrQueryEntity query;
        // Everything under the box is looked at, since the hatch or other objects may lie over the
        // outline. The first object that belongs to an outline decides.
        for (const ent_id& each :
             query.DoPick(LocalPoint::ofNumbers(point), QueryFlag::AllUnderTheBox | QueryFlag::WithoutGroups,
                          RejectBit::ForEditing))
            for (std::size_t i = 0; i < outlines.size(); ++i)
                if (outlines[i].contains(each.entity))
                    return i;
        return outlines.size();
    }

    void removeLoops(const std::vector<bool>& isRemoved)
    {
        // Without this, the next test would hold for an empty list as well and delete the hatch.
        if (isRemoved.empty())
            return;
        if (std::ranges::all_of(isRemoved, std::identity())) {
            delent(m_hatches[0]);
            return;
        }
        change(m_hatches[0], [&](ZrDbHatch& hatch) {
            // From the last to the first, because each removal shifts the loops behind it. To
            // remove 0 and 2, loop 2 goes first; if 0 went first, the former loop 2 would be at 1.
            for (std::size_t i = isRemoved.size(); i-- > 0;)
                if (isRemoved[i])
                    hatch.removeLoopAt(static_cast<int>(i));
        });
    }

    void recreate() { recreateBoundary(m_hatches[0]); }

    void associate()
    {
        // Only a hatch that follows nothing can be bound to objects here. An empty selection ends
        // it without a message.
        if (!boundaryOf(m_hatches[0]).isEmpty()) {
            say(Message::FollowsAlready);
            return;
        }
        if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading) > 0 &&
            !boundBy(m_hatches[0], documentSelections()->previous.ids(), true))
            say(Message::CannotHatch);
    }

    void changeColors()
    {
        const auto count = [&](auto&& is) {
            return std::ranges::count_if(m_hatches, [&](ZrDbObjectId id) {
                const ZrDbObjectPointer<ZrDbHatch> hatch(id);
                return hatch && is(*hatch);
            });
        };
        const auto gradients = count([](const ZrDbHatch&hatch) { return hatch.isGradient(); }),
                   solids = count(
                       [](const ZrDbHatch&hatch) { return !hatch.isGradient() && hatch.isSolidFill(); });
        if (gradients > 0)
            say(Message::GradientHasColors);
        // If all are gradients, there is nothing left to ask. In a mixed selection the gradients
        // are skipped further down and the others still get their colors.
        if (gradients == m_hatches.length())
            return;
        const Asked color = askHatchColor(
            commonText([](const ZrDbHatch& hatch) { return BagVars::printColor(hatch.color()); }));
        // The background is asked for only if at least one hatch can show it. With one gradient
        // and three solid fills among four hatches, the question is left out.
        const Asked background = color == Asked::Cancelled || gradients + solids == m_hatches.length()
                                     ? Asked::Kept
                                     : askBackground(commonText([](const ZrDbHatch& hatch) {
                                           const ZrCmColor own = hatch.backgroundColor();
                                           // A missing background has a text of its own, because
                                           // commonText would take an empty one for nothing found
                                           // yet.
                                           return own.isNone() ? ZrString(L".") : BagVars::printColor(own);
                                       }));
        // A cancel at the second question also drops the first answer, since no hatch has been
        // changed up to here.
        if (color == Asked::Cancelled || background == Asked::Cancelled)
            return;
        fbhpdata wanted;
        // The answers are read back from the system variables, so this must come after both
        // questions. cchHATCHEDIT restores the variables at the end.
        ZrBoundaryHatchCmd::getColorsFromSysvar(wanted);
        forEach([&](ZrDbHatch& hatch) {
            if (hatch.isGradient())
                return;
            if (color == Asked::Given)
                hatch.setColor(wanted.color.isNone() ? curDwg->cecolor() : wanted.color);
            if (background == Asked::Given && !hatch.isSolidFill())
                hatch.setBackgroundColor(wanted.background);
        });
    }

    void selectBoundary()
    {
        // The hatch and the objects it follows become the selection for the next command and
        // replace what was selected before. If it follows nothing, it is selected alone.
        SSet picked;
        picked.apnd(m_hatches[0], nullptr, false);
        for (const ZrDbObjectId each : boundaryOf(m_hatches[0]))
            picked.apnd(each, nullptr, false);
        pickedFirst().replace(picked);
    }

    // All but the area and the origin is that of another hatch.
    void match()
    {
        for (;;) {
            EntityPick pick;
            // Asks again if the object is no hatch; Enter or cancel leaves without a change.
            if (!askObject(Message::AskHatchToMatch, pick, {.isChanged = false}).isGiven())
                return;
            const ZrDbObjectPointer<ZrDbHatch> source(pick.entry.entity);
            if (!source) {
                say(Message::NoHatch);
                continue;
            }
            const std::unique_ptr<ZrDbHatch> wanted(static_cast<ZrDbHatch*>(source->clone()));
            forEach([&](ZrDbHatch& hatch) { take(hatch, *wanted); });
            return;
        }
    }

    static void take(ZrDbHatch& hatch, const ZrDbHatch& source)
    {
        // copyFrom overwrites everything, so the hatch's own plane, loops and seed points are
        // saved first and put back afterwards. area refers into this clone, which therefore has to
        // last until the end.
        const std::unique_ptr<ZrDbHatch> own(static_cast<ZrDbHatch*>(hatch.clone()));
        const ZrDbImpHatch& area = *own->impHatch();
        hatch.copyFrom(&source);
        hatch.setNormal(own->normal());
        hatch.setElevation(own->elevation());
        ZrDbImpHatch& data = *hatch.impHatch();
        data.loops = area.loops;
        data.seedPoints = area.seedPoints;
        data.isAssociative = area.isAssociative;
        // With HPINHERIT at 0 the hatch keeps its own origin; otherwise that of the source stays,
        // as copyFrom brought it.
        if (!getSysVarInt(L"HPINHERIT"))
            hatch.setOriginPoint(area.origin.x, area.origin.y);
        // Comes last, when the plane and the origin are final. change then evaluates the pattern
        // for the area that was put back.
        zr::movePattern(hatch, zr::placeOf(source));
    }

    // Has to stand before m_settings, which the constructor fills from the first of these hatches.
    const ZrDbObjectIdArray m_hatches;
    fb0data m_settings;
};

} // namespace

// Asked until there is one among them.
ZrDbObjectIdArray selectHatches()
{
    for (;;) {
        ZrEntitySelectorPrompts prompts;
        prompts.firstPrompt = prompts.addPrompt = rcCoreMsg(Message::AskHatchesToEdit);
        if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) <=
            0)
            return {};
        const ZrDbObjectIdArray picked = documentSelections()->previous.ids();
        ZrDbObjectIdArray hatches;
        // Old hatches are converted in a pass of their own, so that the next loop can open them as
        // hatches under the same ids.
        for (const ZrDbObjectId id : picked)
            if (isOldHatch(id))
                convertOldHatch(id);
        for (const ZrDbObjectId id : picked)
            if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch)
                hatches.append(id);
        // Of 5 picked objects with 3 hatches among them, 2 are reported. If there is no hatch at
        // all, the question comes again; only an empty or cancelled selection returns an empty
        // list.
        if (const int others = picked.length() - hatches.length(); others > 0)
            sayOfRest(!hatches.isEmpty(), Message::OthersAreNoHatches, others);
        if (!hatches.isEmpty())
            return hatches;
    }
}

// What is answered holds for these hatches, not for later ones.
void cchHATCHEDIT()
{
    const ZrDbObjectIdArray hatches = selectHatches();
    if (hatches.isEmpty())
        return;
    // The questions store their answers in the system variables, so these are saved before and
    // written back as the last step.
    fb0data before;
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(before);
    // The dialog takes one hatch only. Several hatches, or a program without a host for the
    // dialog, go through the questions on the command line.
    if (IZrApHostHatch* const host = ZrApHostHatch::host(); host && hatches.length() == 1) {
        HatchRun run(hatches[0]);
        host->showHatchDialog(run);
    } else {
        HatchEdit(hatches).run();
    }
    ZrBoundaryHatchCmd::setHatchInfoToSysvar(before, false);
}
void ccHATCHEDIT()
{
    cchHATCHEDIT();
}
