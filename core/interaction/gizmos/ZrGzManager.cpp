/*
 * Keeps a table of gizmo factories by name, and shows at most one gizmo at a time in each
 * document. getGizmo makes a kind once and reuses it; show puts it on screen and sends input
 * points through it, and hide undoes both. doPickFirst and showDefault choose the kind and the
 * place for what is picked. They share m_objects, the set that the gizmo works on, and m_kept, a
 * place that the user gave it for one such set; a command that isn't transparent drops the latter.
 */
#include "gizmos/ZrGzManager.h"

#include <algorithm>
#include <array>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "coordinates/status_line.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "gizmos/gizmo_queries.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "registry/command_flags.h"
#include "requests/DocumentInput.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewaids/ucs_icon.h"
#include "viewports/viewport_settings.h"
#include "viewports/ZrViewport.h"

// The kinds

namespace
{
// A local static, so that the table exists at the first call, even from an initialiser that runs
// before this file's.
std::map<ZrString, const ZrGzClassFactory*>& factories()
{
    static std::map<ZrString, const ZrGzClassFactory*> all;
    return all;
}

template <class Gizmo> class Factory : public ZrGzClassFactory
{
public:
    static void enrol()
    {
        // The table stores only the address, so the factory has to last as long as the program. A
        // second enrol gets eKeyExists and changes nothing.
        static const Factory factory;
        ZrGzService::registerGizmo(Gizmo::GizmoName(), &factory);
    }
    ZrGzGizmo* create() const override { return new Gizmo; }
};

// One flag for all documents: while it is set, hide() reports eOk but leaves the gizmo up.
bool isKeptVisible = false;

// In the order of DEFAULTGIZMO, which has a value more for none.
const std::array usualKinds{ZrGzMove::GizmoName(), ZrGzRotate::GizmoName(), ZrGzScale::GizmoName()};

bool isSame(const SSet& a, const SSet& b)
{
    return a.isContainedIn(b) && b.isContainedIn(a);
}

// Zooming and the like leave the objects alone; after others a gizmo stands where it would stand at first.
class CommandWatcher : public ZrEditorReactor
{
    void commandWillStart(const wchar_t*) override
    {
        ZrGzManager* const gizmos = currentGizmos();
        if (gizmos && !(zredGetActiveCommandFlags(-1) & CommandFlag::Transparent))
            gizmos->forgetPlace();
    }
};

// Some kinds come with modules.
bool isText(const ZrDbEntity& entity)
{
    return std::ranges::any_of(std::array{L"ZrDbText", L"ZrDbMText", L"ZrDbMLeader"},
                               [&](const wchar_t* name) {
                                   const ZrRxClass* const kind = zrrxFindZrRxClass(name);
                                   return kind && entity.isKindOf(kind);
                               });
}

bool canBeStretched(ZrDbObjectId id)
{
    // Three different factors, so that no two axes are stretched alike: with 2, 2, 3 a circle in
    // the XY plane would stay a circle and pass.
    static const ZrGeMatrix3d uneven = ZrGeMatrix3d::scaling(ZrGeScale3d(1, 2, 3));
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbEntity* copy = nullptr;
    const bool isPossible =
        entity && !isText(*entity) && entity->getTransformedCopy(uneven, copy) == Zorv::eOk;
    delete copy;
    return isPossible;
}
} // namespace

void InitStockGizmos()
{
    Factory<ZrGzMove>::enrol();
    Factory<ZrGzRotate>::enrol();
    Factory<ZrGzScale>::enrol();
    // Static, as it has to outlive this function while the editor calls it.
    static CommandWatcher watcher;
    ZrEditorImp::zrEditorObj()->addReactor(&watcher);
}

Zorv::ErrorStatus ZrGzService::registerGizmo(const wchar_t* name, const ZrGzClassFactory* factory)
{
    if (!name || !factory)
        return Zorv::eBadArgument;
    return factories().emplace(name, factory).second ? Zorv::eOk : Zorv::eKeyExists;
}

Zorv::ErrorStatus ZrGzService::unregisterGizmo(const wchar_t* name)
{
    if (!name)
        return Zorv::eBadArgument;
    // Gizmos already made stay with their managers, and getGizmo still hands them out.
    return factories().erase(name) ? Zorv::eOk : Zorv::eKeyNotFound;
}

Zorv::ErrorStatus ZrGzService::createGizmo(const wchar_t* name, ZrGzGizmo*& gizmo)
{
    if (!name)
        return Zorv::eBadArgument;
    const auto found = factories().find(name);
    if (found == factories().end())
        return Zorv::eKeyNotFound;
    gizmo = found->second->create();
    return Zorv::eOk;
}

// Finding them

ZrGzManager* zrgzManager(ZrApDocument* document, bool)
{
    // The manager is a part of the document's globals; the second argument plays no role.
    ZrDocGlobals* const globals = document ? static_cast<ZrApDocImpDocument*>(document)->globals() : nullptr;
    return globals ? &globals->part<ZrGzManager>() : nullptr;
}

ZrGzManager* currentGizmos()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? zrgzManager(globals->document(), true) : nullptr;
}

ZrGzTransform* getActiveGizmo()
{
    const ZrGzManager* const gizmos = currentGizmos();
    return gizmos ? ZrGzTransform::cast(gizmos->current()) : nullptr;
}

void zredKeepGizmoVisible(bool keep)
{
    isKeptVisible = keep;
}

// The manager

class ZrGzManager::PointFilter : public ZrEdInputPointFilter
{
public:
    explicit PointFilter(const ZrGzManager& gizmos) : m_gizmos(gizmos) {}
    Zorv::ErrorStatus processInputPoint(const ZrEdInputPoint& input,
                                        ZrEdInputPointFilterResult& output) override
    {
        if (ZrGzGizmo* const gizmo = m_gizmos.current())
            gizmo->inputPointFilter(input, output);
        return Zorv::eOk;
    }

private:
    const ZrGzManager& m_gizmos;
};

ZrGzManager::ZrGzManager() : m_filter(std::make_unique<PointFilter>(*this))
{
    m_shown.setPlace(kTransientTopmost, TransientOrder::Usual);
    m_alignment.read();
}

ZrGzManager::~ZrGzManager() = default;

Zorv::ErrorStatus ZrGzManager::getGizmo(const wchar_t* name, ZrGzGizmo*& gizmo)
{
    if (!name)
        return Zorv::eBadArgument;
    // The index puts in an empty entry for a new name, which is erased if nothing can be made. A
    // made gizmo stays as long as the manager, so pointers to it last and it comes back with the
    // state it had.
    std::unique_ptr<ZrGzGizmo>& kept = m_gizmos[name];
    if (!kept) {
        ZrGzGizmo* made = nullptr;
        if (const Zorv::ErrorStatus status = ZrGzService::createGizmo(name, made); status != Zorv::eOk) {
            m_gizmos.erase(name);
            return status;
        }
        kept.reset(made);
    }
    gizmo = kept.get();
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrGzManager::show(ZrGzGizmo* gizmo)
{
    constexpr int sheet = 1;
    // With a gizmo up, the argument isn't even looked at, so eOk doesn't prove that this one is
    // shown. To change it, call hide() first.
    if (m_current)
        return Zorv::eOk;
    if (!gizmo)
        return Zorv::eBadArgument;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || viewport->windowNumber() == sheet)
        return Zorv::eNotApplicable;
    // Reactors hear of it while current() is still null.
    m_reactors.notify([=](ZrGzManagerReactor* reactor) { reactor->gizmoToBeDisplayed(gizmo); });
    ZrEdInputPointManager* const points = currentInputPointManager();
    // A filter that was there is set aside, and hide() registers it again.
    m_filterBefore = points->currentPointFilter();
    if (m_filterBefore)
        points->revokePointFilter();
    points->registerPointFilter(m_filter.get());
    m_current = gizmo;
    m_shown.updateEmployee(gizmo);
    coverIcon();
    gizmo->onDisplay();
    return Zorv::eOk;
}

void ZrGzManager::coverIcon() const
{
    GetDocGlobals()->part<UcsIconState>().covered =
        m_current ? std::optional(m_current->position()) : std::nullopt;
}

Zorv::ErrorStatus ZrGzManager::hide()
{
    if (!m_current)
        return Zorv::eBadArgument;
    if (isKeptVisible)
        return Zorv::eOk;
    ZrGzGizmo* const gizmo = m_current;
    // The kept frame is brought up to date first: a gizmo that went 10 along with its objects
    // comes back there, not at the old place.
    if (m_kept && isSame(m_kept->objects, m_objects)) // it may have gone with them
        m_kept->frame = gizmo->frame();
    m_reactors.notify([=](ZrGzManagerReactor* reactor) { reactor->gizmoToBeHidden(gizmo); });
    ZrEdInputPointManager* const points = currentInputPointManager();
    // Another filter may have been registered meanwhile; that one isn't ours to revoke.
    if (points->currentPointFilter() == m_filter.get())
        points->revokePointFilter();
    if (ZrEdInputPointFilter* const before = std::exchange(m_filterBefore, nullptr))
        points->registerPointFilter(before);
    // Cleared before coverIcon, which reads it, and before onHide, where the gizmo no longer
    // counts as shown.
    m_current = nullptr;
    coverIcon();
    m_shown.reset();
    gizmo->onHide();
    return Zorv::eOk;
}

void ZrGzManager::setObjects(const SSet& objects)
{
    m_objects = objects;
    m_canScaleNonUniform.reset();
}

bool ZrGzManager::canScaleNonUniform()
{
    if (!m_canScaleNonUniform) {
        // Holds for an empty set. Otherwise the first object that fails settles it: with a circle
        // second of three, the third is not tried.
        m_canScaleNonUniform = true;
        for (const ent_id& each : m_objects)
            if (!(*m_canScaleNonUniform = canBeStretched(each.entity)))
                break;
    }
    return *m_canScaleNonUniform;
}

void ZrGzManager::place(ZrGzGizmo& gizmo) const
{
    turn(gizmo);
    const std::optional<ZrDbUcsPlane> part = planeOfSelectedPart(m_objects);
    gizmo.setPosition(part ? part->origin() : middleOf(m_objects));
}

void ZrGzManager::turn(ZrGzGizmo& gizmo) const
{
    // With GTLOCATION off the chosen alignment is ignored and the gizmo follows csps. Face without
    // a selected part falls back on the same.
    const GizmoAlignment::Kind kind = prefs().GTLOCATION ? m_alignment.kind() : GizmoAlignment::Ucs;
    ZrDbUcsPlane axes;
    if (kind == GizmoAlignment::Face)
        axes = planeOfSelectedPart(m_objects).value_or(*csps);
    else if (kind == GizmoAlignment::Ucs)
        axes = *csps;
    gizmo.setOrientation(axes.toWorld());
}

void ZrGzManager::keepPlace()
{
    if (m_current)
        m_kept = {m_objects, m_current->frame()};
}

void ZrGzManager::makeUsual(const ZrGzGizmo& gizmo)
{
    const auto kind =
        std::ranges::find_if(usualKinds, [&](const wchar_t* each) { return ZrString(each) == gizmo.name(); });
    // The index is the value: ZrGzScale gives 2. Kinds that aren't in the list leave the variable
    // alone.
    if (kind != usualKinds.end())
        setSysVarInt(L"DEFAULTGIZMO", static_cast<int>(kind - usualKinds.begin()));
}

// At what is picked

namespace
{
const wchar_t* usualGizmo() // null: the user wants none
{
    // A negative number becomes a huge one in the cast, so one comparison covers both ends: 1
    // names ZrGzRotate, 3 and -1 give null.
    const auto number = static_cast<std::size_t>(getSysVarInt(L"DEFAULTGIZMO"));
    return number < usualKinds.size() ? usualKinds[number] : nullptr;
}
} // namespace

void ZrGzManager::doPickFirst(const SSet* picked)
{
    const bool wasUnused = !m_current && !m_kept && m_objects.is_empty();
    if (wasUnused && (!picked || picked->is_empty()))
        return;
    const ZrGzTransform* const shown = ZrGzTransform::cast(m_current);
    if (shown && shown->isHot())
        return; // the command that begins is its own
    // Has to come before setObjects: hide() checks m_kept against the objects that the gizmo
    // served until now.
    hide();
    setObjects(picked ? *picked : SSet());
    // Null leaves the kept place, so that the same objects picked again find it; another selection
    // drops it.
    if (picked && m_kept && !isSame(m_kept->objects, *picked))
        m_kept.reset();
    if (m_objects.is_empty())
        return;
    const wchar_t* const name = usualGizmo();
    ZrGzGizmo* gizmo = nullptr;
    if (!name || !prefs().GTAUTO || !VsUtil::showsBodies(GetCurVP()) || getGizmo(name, gizmo) != Zorv::eOk ||
        show(gizmo) != Zorv::eOk)
        return;
    // The gizmo still has the frame of its last use, so it is moved once it is shown.
    if (m_kept)
        gizmo->setFrame(m_kept->frame);
    else
        place(*gizmo);
}

// Another kind takes the place of the one that is shown.
void ZrGzManager::showDefault()
{
    ZrGzGizmo* const before = m_current;
    if (!before) {
        // A copy, since doPickFirst assigns to m_objects while it reads through the pointer.
        const SSet picked = m_objects;
        return doPickFirst(&picked);
    }
    const wchar_t* const name = usualGizmo();
    ZrGzGizmo* gizmo = nullptr;
    // Without a name it goes on: gizmo stays null, and the shown one is hidden below without a
    // successor.
    if (name && (getGizmo(name, gizmo) != Zorv::eOk || gizmo == before))
        return;
    hide();
    if (!gizmo)
        return;
    // Before show, so that the icon is covered at the right place and onDisplay finds the frame
    // set.
    gizmo->setFrame(before->frame());
    show(gizmo);
}

void doPickFirstGizmo(const SSet* picked)
{
    if (ZrGzManager* const gizmos = currentGizmos())
        gizmos->doPickFirst(picked);
}

// While objects follow along Z, the coordinates are how far they have gone.
static void showWayAlongGizmo(ZrString& coordinates)
{
    const ZrGzTransform* const gizmo = getActiveGizmo();
    const bool isAlongZ = gizmo && gizmo->isHot() && gizmo->constraint() == ZrGzTransform::kZ &&
                          !gizmo->isKindOf(ZrGzRotate::desc());
    if (isAlongZ) // which is Y of the working plane
        coordinates = ZrString::format(L"%.12q0, %.12q0, %.12q0", 0., 0., documentInput()->drawingPoint.y);
}
// Only the initialiser matters: it hooks the function in when the program loads.
[[maybe_unused]] static const bool knowsWay = coordinatesAreShown.follow(showWayAlongGizmo);

void showDefaultGizmo()
{
    if (ZrGzManager* const gizmos = currentGizmos())
        gizmos->showDefault();
}

[[maybe_unused]] static const bool followsChoice = whenVariableChanges(L"DEFAULTGIZMO", showDefaultGizmo);

bool willShowGizmos()
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    const auto isSame = [&](const ZrGeVector3d& seen, const ZrGeVector3d& users) {
        return viewport->cvdtwv(seen).isEqualTo(users);
    };
    // In a parallel view one shared axis is enough for false: a plan view shares all three and a
    // front view shares X, while an isometric one shares none and gives true.
    return viewport->settings().view.mode & ViewMode::Perspective ||
           !(isSame(ZrGeVector3d::kXAxis, csps->xAxis()) || isSame(ZrGeVector3d::kYAxis, csps->yAxis()) ||
             isSame(ZrGeVector3d::kZAxis, csps->zAxis()));
}
