// REGION: closed curves become areas.
#include <algorithm>
#include <numeric>

#include "application/alerts.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/boundary_command.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "geometry/rounding.h"
#include "modeler/region.h"
#include "modeler/shape_kernel.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/solid_commands.h"
#include "solids/creation_geometry.h"
#include "throat/LongChange.h"
#include "variables/system_variables.h"

namespace
{

using Regions = std::vector<std::unique_ptr<ZrDbRegion>>;

// Two that cover the same area, drawn one over the other.
bool areEqual(const ZrDbRegion& a, const ZrDbRegion& b)
{
    // Relative: an area of 200 may differ by 2e-7.
    constexpr double close = 1e-9;
    const ZrDbExtents &one = a.shape()->box(), &other = b.shape()->box();
    zr::AreaProperties first, second;
    // The cheap tests come first: boxes, then planes, then the properties that need the whole
    // outline.
    if (!zr::isSamePlace(one.minPoint(), other.minPoint()) ||
        !zr::isSamePlace(one.maxPoint(), other.maxPoint()) || !a.isCoplanarWith(&b) ||
        a.getAreaProp(first) != Zorv::eOk || b.getAreaProp(second) != Zorv::eOk)
        return false;
    if (std::abs(first.area - second.area) > close * first.area ||
        std::abs(first.perimeter - second.perimeter) > close * first.perimeter ||
        first.centroid.distanceTo(second.centroid) > zr::roundingAt(first.centroid) + close * first.perimeter)
        return false;
    // So far mirror images about their middle look the same, too.
    const zr::ShapeResult common =
        zr::shapeKernel()->combined(zr::Combination::Intersect, a.shape(), b.shape());
    // Both areas are known to be equal by now, so a common part as large as the first means the
    // same region. When the intersection fails they count as different and both stay.
    zr::AreaProperties shared;
    return common.status == Zorv::eOk &&
           zr::shapeKernel()->areaProperties(common.shape, shared) == Zorv::eOk &&
           std::abs(first.area - shared.area) <= 1e-6 * first.area;
}

// The first of each stays.
void removeDuplicates(Regions& regions)
{
    const auto left = [&](std::size_t i) { return regions[i]->shape()->box().minPoint().x; };
    // Indices are sorted, not the regions, so those keep the order in which they were made.
    std::vector<std::size_t> fromLeft(regions.size());
    std::iota(fromLeft.begin(), fromLeft.end(), std::size_t{0});
    std::ranges::stable_sort(fromLeft, {}, left);
    std::vector<bool> isDouble(regions.size());
    // When the user stops, the doubles marked up to then still go.
    for (std::size_t i = 0; i < fromLeft.size() && !zr::isStopped(); ++i) {
        // Equal regions have their lower corners at the same place up to rounding, so their left
        // sides can't be further apart than this.
        const double near = 2 * zr::roundingAt(regions[fromLeft[i]]->shape()->box().minPoint());
        // Sorted by the left side, everything behind the first that is too far is too far as well.
        // With left sides at 0, 5, 5 and 9, just the two at 5 are compared.
        for (std::size_t j = i + 1; j < fromLeft.size() && left(fromLeft[j]) - left(fromLeft[i]) <= near;
             ++j) {
            // Rounding may sort the later region before the earlier one. Taking the smaller index
            // as the first keeps the one made first: of indices 4 and 1, it is 4 that goes.
            const auto [first, later] = std::minmax(fromLeft[i], fromLeft[j]);
            isDouble[later] = isDouble[later] || areEqual(*regions[first], *regions[later]);
        }
    }
    std::erase_if(regions, [&, i = std::size_t{0}](const auto&) mutable { return isDouble[i++]; });
}

} // namespace

void regionCommand()
{
    // A cancelled selection ends without a word; an empty one is explained.
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing) < 1) {
        if (!cancel())
            sayShortfall(Message::NothingForRegions);
        return;
    }
    const LongChange all;
    Regions regions;
    ZrDbObjectIdArray sources;
    std::map<ZrDbObjectId, const ZrDbRegion*> heirs; // of curves that bound nothing else
    int leftOut = 0, others = 0;                     // curves, and what has no outline to take
    {
        // Holds the curves open until the end of the block, since `curves` and the keys of `used`
        // are bare pointers to them.
        std::vector<ZrDbObjectPointer<ZrDbCurve>> open;
        std::vector<const ZrDbEntity*> curves;
        for (const ent_id& each : documentSelections()->previous)
            if (ZrDbObjectPointer<ZrDbCurve> curve(each.entity); curve) {
                // The pointer is taken before the holder is moved, which leaves `curve` empty.
                curves.push_back(curve.object());
                open.push_back(std::move(curve));
            } else {
                ++others;
            }
        ZrDbRegion::BoundedBy used;
        ZrDbRegion::createFromCurves(curves, regions, &used);
        removeDuplicates(regions);
        // Nothing is in the drawing yet, so the regions simply vanish with their owners.
        if (zr::isStopped())
            return;
        for (const ZrDbEntity* const curve : curves)
            if (const auto bounded = used.find(curve); bounded != used.end()) {
                sources.append(curve->objectId());
                // A curve shared by two regions has no single heir and gets no entry.
                if (bounded->second.size() == 1)
                    heirs.emplace(curve->objectId(), bounded->second.front());
            } else {
                ++leftOut;
            }
    }
    if (!regions.empty())
        tellIfWide(sources);
    // Asked while the curves are still there: they may be deleted further down, and the regions
    // are to lie above the topmost of them.
    const ZrDbObjectId topmost = ZrDrawOrderSortIdArray(sources, true);
    const bool takesPlaceOfCurves = getSysVarInt(L"DELOBJ") != 0;
    ZrDbObjectIdArray made;
    std::map<const ZrDbRegion*, ZrDbObjectId> ids;
    for (auto& region : regions) {
        // Leaving here skips the deletion below, so the curves stay.
        if (zr::isStopped())
            return;
        // When the curves stay, the regions are new objects with the current properties; otherwise
        // they keep those they were created with.
        if (!takesPlaceOfCurves)
            setEntityDefaultProps(region.get());
        // From here on the database holds the region; the bare pointer remains as the key that
        // ties it to its curves.
        ZrDbRegion* const borrowed = region.release();
        if (apndrZrDbEntity(borrowed) == Zorv::eOk)
            made.append(ids[borrowed] = borrowed->objectId());
    }
    zredDrawOrderInherit(topmost, made, DrawOrderPlace::Above);
    CreationGeometry used;
    // No region made means no sources listed, so no curve is given up for nothing. For a curve
    // without an entry in `heirs` the lookup yields null, and with that an empty id.
    for (const ZrDbObjectId id : made.isEmpty() ? ZrDbObjectIdArray() : sources)
        used.profiles.push_back({id, ids[heirs[id]]});
    for (const ZrDbObjectId id : made)
        used.profiles.push_back({{}, id});
    deleteCreationGeometry(std::move(used));
    // This message is for selections without a single curve; curves that enclose nothing lead to
    // the next one.
    if (made.isEmpty() && sources.isEmpty() && leftOut == 0)
        return say(Message::NoCurvesForRegions, others);
    if (made.isEmpty())
        say(Message::NoRegions);
    else if (muttering())
        sayDone(Message::RegionsMade, made.length());
    // Told just beside a success, as the message above already covers the case that nothing was
    // made.
    if (!made.isEmpty() && leftOut > 0)
        sayLoss(Message::CurvesShutInNothing, leftOut);
    if (!made.isEmpty() && others > 0)
        sayLoss(Message::ObjectsLeftOut, others);
}
