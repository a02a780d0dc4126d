// What commands ask of the objects that they take.
#include <array>
#include <bit>
#include <cmath>
#include <cwchar>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbViewport.h"
#include "geometry/plane.h"
#include "runtime/ZrRxClass.h"
#include "selection/message_names.h"
#include "selection/private/reject_reasons.h"
#include "selection/selection_filter.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"

namespace
{

bool passesActiveFilter(const RejInfo& candidate)
{
    // Without an active filter everything passes; with one, a candidate whose entity can't be had
    // fails.
    const SelectionFilter* const filter = ActiveSelectionFilter::current();
    return !filter || (candidate.entity() && filter->accepts(*candidate.entity()));
}

// By name, as some kinds belong to modules that may not be there.
bool isKind(const RejInfo& candidate, const wchar_t* name)
{
    // Climbs from the object's class to its ancestors, so derived kinds match too; a null class
    // matches nothing.
    for (const ZrRxClass* kind = candidate.id.objectClass(); kind; kind = kind->myParent())
        if (!std::wcscmp(kind->name(), name))
            return true;
    return false;
}

template <class Kind> bool isKind(const RejInfo& candidate)
{
    const ZrRxClass* const kind = candidate.id.objectClass();
    return kind && kind->isDerivedFrom(Kind::desc());
}

// Numbers of old lists.
int tcode(const RejInfo& candidate)
{
    // 0 where there is no entity, a number that none of the tests below accepts.
    return candidate.entity() ? candidate.entity()->impEntity()->tcode() : 0;
}
enum : int { Insert = 14, Polyline = 19, Dimension = 23, Other = 26 };

// The outline of one that isn't rectangular stands for it.
ZrDbObjectId viewportOf(const RejInfo& candidate)
{
    if (isKind<ZrDbViewport>(candidate))
        return candidate.id;
    return zrdbLayoutManager()->getNonRectVPIdFromClipId(candidate.id);
}
bool isNoViewport(const RejInfo& candidate)
{
    return viewportOf(candidate).isNull();
}
bool isViewport(const RejInfo& candidate)
{
    return !isNoViewport(candidate);
}
// The user works in its window then.
bool isActiveViewport(const RejInfo& candidate)
{
    // Asking has an effect here: a window that is found is handed to topwind. Objects without a
    // viewport, and viewports without a window, fail.
    const ZrDbObjectPointer<ZrDbViewport> viewport(viewportOf(candidate));
    ZrViewport* const window = viewport ? findvport(viewport->number()) : nullptr;
    if (window)
        topwind(window);
    return window != nullptr;
}
bool isBlockReference(const RejInfo& candidate)
{
    return isKind<ZrDbBlockReference>(candidate);
}
bool isNoArray(const RejInfo& candidate)
{
    return !isKind<ZrDbMInsertBlock>(candidate);
}
bool isNoAttachedDrawing(const RejInfo& candidate)
{
    return !zrdbIsAttachedDrawing(candidate.id);
}
// They are shown only while somebody works with them.
bool isNoDynamicConstraint(const RejInfo& candidate)
{
    const auto* const dimension =
        isKind<ZrDbDimension>(candidate) ? ZrDbDimension::cast(candidate.entity()) : nullptr;
    // Fails only a dimension that is dynamic and also has the dependency body of a constraint;
    // either alone passes.
    return !dimension || !dimension->isDynamicDimension() ||
           ZrDbAssocDimDependencyBodyBase::getFromEntity(dimension).isNull();
}
bool isNoHatch(const RejInfo& candidate)
{
    return !isKind(candidate, L"ZrDbHatch");
}
bool isNoOleFrame(const RejInfo& candidate)
{
    return !isKind(candidate, L"ZrDbOle2Frame");
}

// Vertices, attributes and the like are judged by what they belong to.
bool isPartOfAnother(const RejInfo& candidate)
{
    return std::ranges::any_of(
        std::array{L"ZrDbVertex", L"ZrDbFaceRecord", L"ZrDbAttribute", L"ZrDbSequenceEnd"},
        [&](const wchar_t* name) { return isKind(candidate, name); });
}
template <class Test> bool judgeOwner(const RejInfo& part, Test test)
{
    // The owner gets the part's mask and way of selecting, so a test that looks at selectionType
    // judges it as it was picked. A part whose owner can't be read fails.
    const RejInfo owner(part.entity() ? part.entity()->ownerId() : ZrDbObjectId(), part.mask,
                        part.selectionType);
    return owner.entity() && test(owner);
}
bool hasOwner(const RejInfo& candidate)
{
    // The inner test accepts whatever it is given, so for a part the answer is just whether its
    // owner can be read.
    return !isPartOfAnother(candidate) || judgeOwner(candidate, [](const RejInfo&) { return true; });
}

bool isParallelToUcs(const RejInfo& candidate)
{
    if (isPartOfAnother(candidate))
        return judgeOwner(candidate, isParallelToUcs);
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    // Objects without a definite plane pass, as there is no normal to compare; a missing entity
    // fails.
    if (!candidate.entity() || candidate.entity()->getPlane(plane, planarity) != Zorv::eOk ||
        planarity != ZrDb::kPlanar)
        return candidate.entity() != nullptr;
    // The Z axis of the user's coordinate system, turned into world coordinates before it is
    // compared with the plane's normal.
    ZrGeVector3d normal(0, 0, 1);
    zrdbUcs2Wcs(normal);
    return plane.normal().isParallelTo(normal);
}

bool isNoTurnedDimension(const RejInfo& candidate)
{
    return !isKind(candidate, L"ZrDbDimension") || isParallelToUcs(candidate);
}

// Reads the object where it lies, if at all: for a million objects opening each would be most of the work.
bool isOnLockedLayer(ZrDbStub& stub)
{
    // In a drawing without locked layers the object isn't even touched. An object or a layer that
    // isn't there counts as not locked.
    const auto* const entity =
        stub.database()->hasLockedLayers() ? static_cast<const ZrDbEntity*>(stub.slowObject()) : nullptr;
    const ZrDbStub* const layer = entity ? entity->impEntity()->layer : nullptr;
    return layer && layer->has(ZrDbStubFlag::Locked);
}
bool isOnUnlockedLayer(const RejInfo& candidate)
{
    return !isOnLockedLayer(*static_cast<ZrDbStub*>(candidate.id)) && !zr::isLockedReference(candidate.id);
}

// While a program edits a block in place, nothing else may change.
bool isInWorkSet(const RejInfo& candidate)
{
    const ZrDbObjectId current = GetDocGlobals()->currentLongTransaction();
    if (current.isNull())
        return true;
    const ZrDbObjectPointer<ZrDbLongTransaction> transaction(current);
    // A transaction that can't be opened restricts nothing, just as if there were none.
    return !transaction || transaction->workSetHas(candidate.id);
}

bool isInCurrentSpace(const RejInfo& candidate)
{
    const ZrDbDatabase* const drawing = curDwg;
    if (!drawing)
        return false;
    // Compares the direct owner, so an object within a block definition fails even where that
    // block is inserted in this space.
    const ZrDbStub* const block = static_cast<const ZrDbStub*>(candidate.id)->actual()->owner;
    return block == (workingInPaperSpace() ? drawing->paperSpaceId() : drawing->modelSpaceId());
}

bool isNoSheet(const RejInfo& candidate)
{
    constexpr int sheet = 1;
    const auto* const viewport =
        isKind<ZrDbViewport>(candidate) ? ZrDbViewport::cast(candidate.entity()) : nullptr;
    return !viewport || viewport->number() != sheet;
}

// While EXPLMODE is 0. A block that is mirrored in its plane is still even.
bool isEvenlyScaled(const RejInfo& candidate)
{
    const auto* const block =
        isBlockReference(candidate) ? ZrDbBlockReference::cast(candidate.entity()) : nullptr;
    if (!block || getSysVarInt(L"EXPLMODE"))
        return true;
    const ZrGeScale3d scale = block->blockScale();
    // The tolerance grows with the scale: at 1000 it is 0.001, so a Y scale of 1000.0005 still
    // counts as even and 1000.002 doesn't. An X scale below 1e-6 in size fails whatever the others
    // are.
    const double tolerance = 1e-6 * std::fabs(scale.sx);
    return std::fabs(scale.sx) >= 1e-6 && std::fabs(scale.sx - scale.sy) <= tolerance &&
           std::fabs(scale.sz - std::fabs(scale.sx)) <= tolerance;
}

bool isExplodable(const RejInfo& candidate)
{
    // An object that clips a viewport is refused whatever its kind, while the viewport itself goes
    // on to the test of its number.
    if (!isKind<ZrDbViewport>(candidate) && !isNoViewport(candidate))
        return false;
    const int kind = tcode(candidate);
    return kind == Insert || kind == Dimension || kind == Other || kind == Polyline;
}

bool isEdge(const RejInfo& candidate)
{
    // Goes up until the owner is no part itself, so a vertex is judged by its polyline.
    if (isPartOfAnother(candidate))
        return judgeOwner(candidate, isEdge);
    constexpr int curves[] = {1, 3, 7, 8, 21, 24};
    const int kind = tcode(candidate);
    if (std::ranges::find(curves, kind) != std::end(curves))
        return true;
    if (kind == Insert) // whole ones by a window may hold anything
        return candidate.selectionType == LNSEL_PICK || candidate.selectionType == LNSEL_CROSSING ||
               candidate.selectionType == LNSEL_FENCE;
    // Meshes can share the number of polylines, so only their names tell them apart.
    if (kind == Polyline)
        return !isKind(candidate, L"ZrDbPolygonMesh") && !isKind(candidate, L"ZrDbPolyFaceMesh");
    // Many kinds may share this number, so solids and dimensions are ruled out by name; any other
    // kind that has it counts as an edge.
    return kind == Other && !isKind(candidate, L"ZrDb3dSolid") && !isKind(candidate, L"ZrDbDimension");
}

// The list is expanded in place, each entry through one of the two macros, so the tests that it
// names must be declared above. Silent entries leave their three messages at 0.
constexpr RejectReason reasons[] = {
#define ZR_REASON(bit, name, test)                                                                           \
    {RejectBit::bit, test, Message::Rejected##name, Message::Rejected##name##Many,                           \
     Message::Rejected##name##Each},
#define ZR_SILENT_REASON(bit, test) {RejectBit::bit, test},
#include "selection/reject_reasons.inc"
#undef ZR_REASON
#undef ZR_SILENT_REASON
};

} // namespace

std::span<const RejectReason> rejectReasons()
{
    return reasons;
}

const RejectReason* rejectReason(int index)
{
    // Built at compile time, so that a lookup needs no search. The place is the number of zeros
    // below the bit: 0x8 goes to 3. Bits that no reason has stay null, and of two reasons with the
    // same bit the later would win. A reason whose bit is 0 would get place 32, outside the array,
    // and wouldn't compile.
    static constexpr auto byIndex = [] {
        std::array<const RejectReason*, 32> all{};
        for (const RejectReason& each : reasons)
            all[static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(each.bit)))] = &each;
        return all;
    }();
    // The index must lie from 0 to 31, as nothing checks it here.
    return byIndex[static_cast<std::size_t>(index)];
}
