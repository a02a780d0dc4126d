/*
 * Decides which objects a selection may hold. A check goes through the built-in reasons whose bits
 * are in the mask, then through the functions that applications have added to the document, and
 * the first refusal ends it. Refusals are reported at once or counted by index, and a whole set is
 * checked with one handler that prints the sums at the end. The candidate opens its object only
 * when a test asks for it, so tests that can answer from the class or the stub do so first.
 */
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbViewport.h"
#include "documents/ZrApDocImpDocument.h"
#include "geometry/plane.h"
#include "runtime/ZrRxClass.h"
#include "selection/message_names.h"
#include "selection/SSet.h"
#include "selection/ZrRejEntHandler.h"
#include "variables/system_variables.h"

#include <bit>
#include <cmath>
#include <cwchar>

// RejInfo

RejInfo::~RejInfo()
{
    // Null when no test needed the object; otherwise this is the close that belongs to the open in
    // entity().
    if (m_entity)
        m_entity->close();
}

const ZrDbEntity* RejInfo::entity() const
{
    // Opened by the first test that asks and kept for the following ones. Callers have to expect
    // null when opening fails.
    if (!m_entity)
        zrdbOpenObject(m_entity, id);
    return m_entity;
}

namespace
{

// By name, as some kinds belong to modules that may not be there.
bool isKind(const RejInfo& candidate, const wchar_t* name)
{
    // Goes up through the parents, so derived classes match too. A name whose module isn't loaded
    // simply matches nothing.
    for (const ZrRxClass* kind = candidate.id.objectClass(); kind; kind = kind->myParent())
        if (!std::wcscmp(kind->name(), name))
            return true;
    return false;
}

// Numbers of old lists.
int tcode(const RejInfo& candidate)
{
    // An object that can't be opened gives 0, which none of the lists below contain, so
    // isExplodable() and isEdge() refuse it.
    return candidate.entity() ? candidate.entity()->impEntity()->tcode() : 0;
}
enum : int { Insert = 14, Polyline = 19, Dimension = 23, Other = 26 };

bool isNoViewport(const RejInfo& candidate)
{
    return !isKind(candidate, L"ZrDbViewport");
}
bool isViewport(const RejInfo& candidate)
{
    return !isNoViewport(candidate);
}
bool isBlockReference(const RejInfo& candidate)
{
    return isKind(candidate, L"ZrDbBlockReference");
}
bool isNoArray(const RejInfo& candidate)
{
    return !isKind(candidate, L"ZrDbMInsertBlock");
}
bool isNoHatch(const RejInfo& candidate)
{
    return !isKind(candidate, L"ZrDbHatch");
}
bool isNoOleFrame(const RejInfo& candidate)
{
    return !isKind(candidate, L"ZrDbOle2Frame");
}

bool isParallelToUcs(const RejInfo& candidate)
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    // An object without one definite plane can't be askew and is accepted; one that can't be
    // opened is refused.
    if (!candidate.entity() || candidate.entity()->getPlane(plane, planarity) != Zorv::eOk ||
        planarity != ZrDb::kPlanar)
        return candidate.entity() != nullptr;
    // The plane is compared in world coordinates, so the Z axis of the UCS is converted first.
    ZrGeVector3d normal(0, 0, 1);
    zrdbUcs2Wcs(normal);
    return plane.normal().isParallelTo(normal);
}

bool isNoTurnedDimension(const RejInfo& candidate)
{
    // The class is asked first, so that objects other than dimensions pass without being opened.
    return !isKind(candidate, L"ZrDbDimension") || isParallelToUcs(candidate);
}

// Reads the object where it lies: for a million objects opening each would be most of the work.
bool isOnUnlockedLayer(const RejInfo& candidate)
{
    const auto* const entity =
        static_cast<const ZrDbEntity*>(static_cast<ZrDbStub*>(candidate.id)->slowObject());
    // Where there is no object in memory or no layer, nothing shows a lock and the candidate
    // passes.
    const ZrDbStub* const layer = entity ? entity->impEntity()->layer : nullptr;
    return !layer || !layer->has(ZrDbStubFlag::Locked);
}

bool isInCurrentSpace(const RejInfo& candidate)
{
    const ZrDbDatabase* const drawing = curDwg;
    if (!drawing)
        return false;
    // The owner is compared with the block of the current space itself, so objects inside other
    // block definitions are refused.
    const ZrDbStub* const block = static_cast<const ZrDbStub*>(candidate.id)->actual()->owner;
    return block == (workingInPaperSpace() ? drawing->paperSpaceId() : drawing->modelSpaceId());
}

bool isNoSheet(const RejInfo& candidate)
{
    constexpr int sheet = 1;
    // Only viewports are opened here; everything else passes by its class.
    const auto* const viewport = isNoViewport(candidate) ? nullptr : ZrDbViewport::cast(candidate.entity());
    return !viewport || viewport->number() != sheet;
}

// While EXPLMODE is 0. A block that is mirrored in its plane is still even.
bool isEvenlyScaled(const RejInfo& candidate)
{
    const auto* const block =
        isBlockReference(candidate) ? ZrDbBlockReference::cast(candidate.entity()) : nullptr;
    // Any value of EXPLMODE but 0 lets all blocks pass, whatever their scale.
    if (!block || getSysVarInt(L"EXPLMODE", 1))
        return true;
    const ZrGeScale3d scale = block->blockScale();
    const double tolerance = 1e-6 * std::fabs(scale.sx);
    return std::fabs(scale.sx) >= 1e-6 && std::fabs(scale.sx - scale.sy) <= tolerance &&
           std::fabs(scale.sz - std::fabs(scale.sx)) <= tolerance;
}

bool isExplodable(const RejInfo& candidate)
{
    const int kind = tcode(candidate);
    return kind == Insert || kind == Dimension || kind == Other || kind == Polyline;
}

bool isEdge(const RejInfo& candidate)
{
    constexpr int curves[] = {1, 3, 7, 8, 21, 24};
    const int kind = tcode(candidate);
    if (std::ranges::find(curves, kind) != std::end(curves))
        return true;
    // The way of selecting matters only for inserts: the same block passes when picked, crossed or
    // met by a fence, and is refused otherwise.
    if (kind == Insert) // whole ones by a window may hold anything
        return candidate.selectionType == LNSEL_PICK || candidate.selectionType == LNSEL_CROSSING ||
               candidate.selectionType == LNSEL_FENCE;
    // Meshes share this number with polylines, so only the class tells them apart.
    if (kind == Polyline)
        return !isKind(candidate, L"ZrDbPolygonMesh") && !isKind(candidate, L"ZrDbPolyFaceMesh");
    return kind == Other && !isKind(candidate, L"ZrDb3dSolid") && !isKind(candidate, L"ZrDbDimension");
}

struct Reason {
    int bit;
    unsigned message; // 0: silent
    bool (*accepts)(const RejInfo& candidate);
};

// The order of the rows matters: an object with several faults is counted and reported under the
// first one only.
constexpr Reason reasons[] = {
#define ZR_REASON(bit, message, test) {RejectBit::bit, message, test},
#include "selection/reject_reasons.inc"
#undef ZR_REASON
};

struct ApplicationReasons {
    std::vector<const ZrRejectFunction*> functions;
};

// Counts are kept by index: a built-in reason uses the position of its bit, and the application
// function at place i uses 21 + i.
constexpr int firstOfApplications = 21; // below: bits of the mask

const std::vector<const ZrRejectFunction*>& applicationReasons()
{
    // Lets the function return a reference even when there is no document.
    static const std::vector<const ZrRejectFunction*> none;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<ApplicationReasons>().functions : none;
}

} // namespace

// ZrRejEntHandler

bool ZrRejEntHandler::chkreject(int mask, ZrDbObjectId entity, int selectionType)
{
    // A null id is refused without a count or a message.
    if (entity.isNull())
        return false;
    const RejInfo candidate(entity, mask, selectionType);
    // Every refusal passes through here. Count and Report are independent bits of the mask, so a
    // caller may want either, both or neither.
    const auto refuse = [&](int index, const ZrString& text) {
        if (mask & RejectBit::Count)
            ++m_counts[static_cast<std::size_t>(index)];
        if (mask & RejectBit::Report)
            aprintf(L"%s", text);
        return false;
    };
    // A bit of 0x8 gives index 3. A reason's messages lie in a row: one object in a sum, several
    // objects, and at + 2 the text for a single check.
    for (const Reason& reason : reasons)
        if (mask & reason.bit && !reason.accepts(candidate))
            return refuse(std::countr_zero(static_cast<unsigned>(reason.bit)),
                          reason.message ? rcCoreMsg(reason.message + 2) : ZrString());
    const auto functions = applicationReasons(); // asking may change the list
    // These are asked whatever the mask says, but only about objects that the built-in reasons
    // accept.
    for (std::size_t i = 0; i < functions.size(); ++i)
        if (!functions[i]->DoReject(candidate))
            return refuse(firstOfApplications + static_cast<int>(i), functions[i]->getOneObjectString());
    return true;
}

void ZrRejEntHandler::reset()
{
    m_counts = {};
}

void ZrRejEntHandler::print() const
{
    const auto say = [](int count, const ZrString& one, const ZrString& many) {
        if (count == 1)
            aprintf(L"%s", one);
        else if (count > 1)
            aprintf(L"%s", ZrString::format(many, count));
    };
    // Silent reasons are counted as well but have no text, so they are left out.
    for (const Reason& reason : reasons)
        if (reason.message)
            say(m_counts[static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(reason.bit)))],
                rcCoreMsg(reason.message), rcCoreMsg(reason.message + 1));
    const auto functions = applicationReasons();
    for (std::size_t i = 0; i < functions.size(); ++i)
        say(m_counts[firstOfApplications + i], functions[i]->getOneEntityString(),
            functions[i]->getMultipleEntitiesString());
}

bool SSet::chkreject(int mask, bool unhighlight)
{
    ZrRejEntHandler rejects;
    // Report is taken out and Count put in for each object, so the user reads one sum for each
    // reason instead of a line for each object.
    for (Walk entry = begin(); entry != end(); ++entry)
        if (!rejects.chkreject((mask & ~RejectBit::Report) | RejectBit::Count, entry->entity))
            del_ind(entry.place(), unhighlight);
    if (mask & RejectBit::Report)
        rejects.print();
    return !is_empty();
}

// Reasons of applications

static std::vector<const ZrRejectFunction*>* reasonsOf(ZrApDocument* document)
{
    // The cast gives null for a null document and for one of another class; both callers then
    // return false.
    auto* const own = dynamic_cast<ZrApDocImpDocument*>(document);
    return own ? &own->globals()->part<ApplicationReasons>().functions : nullptr;
}

bool zredAddSelectionEntityRejector(ZrApDocument* document, const ZrCustomRejectFunction& function)
{
    // With 21 as the first index, eleven functions fill the indexes 21 to 31.
    constexpr std::size_t most = 11;
    auto* const functions = reasonsOf(document);
    if (!functions)
        return false;
    // Adding a function twice succeeds without a second entry, even when the list is full.
    if (std::ranges::find(*functions, &function) != functions->end())
        return true;
    if (functions->size() == most)
        return false;
    // Only the address is kept, so the function object has to live until it is removed.
    functions->push_back(&function);
    return true;
}

bool zredRemoveSelectionEntityRejector(ZrApDocument* document, const ZrCustomRejectFunction& function)
{
    auto* const functions = reasonsOf(document);
    return functions && std::erase(*functions, &function) > 0;
}
