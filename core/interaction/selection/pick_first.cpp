#include "selection/pick_first.h"

#include "application/ZrDocGlobals.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/command_state.h"
#include "database/coordinates.h"
#include "display/display_queue.h"
#include "documents/ZrApDocManager.h"
#include "grips/grips.h"
#include "notices/editor_notices.h"
#include "pal/Settings.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "selection/document_selections.h"
#include "selection/private/ZrPickFirstHandler.h"
#include "selection/sub_selection.h"
#include "variables/system_variables.h"

PickFirstState* pickFirstState()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<PickFirstState>() : nullptr;
}

namespace
{

// Objects that somebody erases leave the picked ones as soon as the drawing is released.
class ErasedPicks : public ZrApDocManagerReactor
{
public:
    void documentLockModeChanged(ZrApDocument* document, ZrAp::DocLockMode before, ZrAp::DocLockMode now,
                                 ZrAp::DocLockMode, const wchar_t*) override
    {
        if (before & ZrAp::kAnyWrite && !(now & ZrAp::kAnyWrite) && zrDocManagerPtr() &&
            document == zrDocManagerPtr()->curDocument())
            pickfirst(PickFirst::Ask, nullptr, nullptr);
    }
};

void watchErasedPicks()
{
    constexpr unsigned isNotSet = 0xFFFFFFFF;
    static const bool isWanted = Quenlark::Zorvexa::PAL::Settings::getProductSettingsUInt32(
                                     L"", L"PickfirstEraseWatcher", isNotSet) == isNotSet;
    if (!isWanted)
        return;
    static ErasedPicks watcher;
    static ZrApDocManager* watched = nullptr;
    if (std::exchange(watched, zrDocManagerPtr()) != watched)
        watched->addReactor(&watcher);
}

} // namespace

static SelectionAnswer pickedFirst()
{
    SelectionAnswer answer;
    answer.flags = SelectionFilterFlag::PickedFirst;
    return answer;
}

static bool dropErased(SSet& set)
{
    const int before = set.node_count();
    for (int place = before - 1; place >= 0; --place)
        if (!set.at(place).entity.isNull() && set.at(place).entity.isErased())
            set.del_ind(place, false);
    return set.node_count() < before;
}

bool ZrPickFirstHandler::run(wchar_t key, void* argument)
{
    switch (key) {
    case PickFirst::Pick: return pick(Click(*static_cast<const upacket*>(argument)));
    case PickFirst::AreShown: return pickFirstState()->isShown && !m_picked.is_empty();
    case PickFirst::Hide: show(false); break;
    case PickFirst::Show:
        if (reSubSelect(m_picked, pickFirstState()->isShown))
            changed();
        show(true);
        break;
    case PickFirst::Mark: m_picked.draw(true); break;
    case PickFirst::Cancel:
        if (!m_picked.is_empty())
            SelectionFilters(0).atEnd(Zorv::eCancel, m_picked);
        clear();
        break;
    case PickFirst::Clear: clear(); break;
    case PickFirst::LetGo: letGo(); break;
    case PickFirst::CopyTo: copyTo(*static_cast<SSet*>(argument)); break;
    case PickFirst::Forget: forget(ent_id(*static_cast<const ZrDbObjectId*>(argument))); break;
    case PickFirst::ForgetEntry: forget(*static_cast<const ent_id*>(argument)); break;
    case PickFirst::Refresh: refresh(*static_cast<const ZrDbObjectId*>(argument)); break;
    case PickFirst::Cull:
        if (!argument || cull(*static_cast<const SSet*>(argument)))
            changed();
        break;
    case PickFirst::Changed: changed(); break;
    case PickFirst::Replace: replace(static_cast<const SSet*>(argument)); break;
    case PickFirst::Drop:
        replace(static_cast<const SSet*>(argument));
        changed();
        break;
    default: break; // a question
    }
    return hasPickedFirst();
}

// The module that shows properties beside picked objects comes with the first pick of a person.
static void loadQuickProperties()
{
    static bool isDone = false;
    if (isDone || !GetActiveCmdThroat() || zredIsScriptActive())
        return;
    isDone = true;
    const int mode = getSysVarInt(L"QPMODE");
    if ((mode == 1 || mode == 2) && !zrrxServiceIsRegistered(L"QP"))
        zrrxLoadModule(L"ZrQP.zrx", false, false);
}

void tellPickedChanged()
{
    loadQuickProperties();
    zredSendPickfirstModified();
}

void ZrPickFirstHandler::changed()
{
    watchErasedPicks();
    renewGrips();
    tellPickedChanged();
}

void ZrPickFirstHandler::show(bool shown)
{
    bool& isShown = pickFirstState()->isShown;
    if (isShown == shown || (shown && m_picked.is_empty()))
        return;
    isShown = shown;
    m_picked.draw(shown);
}

void ZrPickFirstHandler::clear()
{
    if (m_picked.is_empty())
        return;
    show(false);
    m_picked.wipe(false);
    unSubSelectAll();
    changed();
}

void ZrPickFirstHandler::letGo()
{
    if (m_picked.is_empty())
        return;
    show(false);
    documentSelections()->previous = std::move(m_picked);
    changed();
}

void ZrPickFirstHandler::replace(const SSet* set)
{
    SSet given = set ? *set : SSet(); // it may be this one
    if (const SelectionFilters filters(0); filters.areAny() && !given.is_empty())
        filters.beforeAdding(m_picked, given, pickedFirst());
    const bool wasShown = pickFirstState()->isShown;
    show(false);
    m_picked = std::move(given);
    show(wasShown);
}

// True: something went.
bool ZrPickFirstHandler::cull(SSet gone)
{
    if (const SelectionFilters filters(0); filters.areAny() && !gone.is_empty())
        filters.beforeRemoving(m_picked, gone, pickedFirst());
    for (const ent_id& entry : gone)
        unSubSelect(entry.entity);
    const MergeOptions options{pickFirstState()->isShown, false, nullptr,
                               SelectionFilterFlag::PickedFirst | SelectionFilterFlag::Parts};
    return kOpRemoveSelection(gone, m_picked, options) > 0;
}

bool ZrPickFirstHandler::forget(const ent_id& entry)
{
    const bool wasThere = m_picked.del(entry, pickFirstState()->isShown) >= 0;
    if (wasThere)
        changed();
    return wasThere;
}

void ZrPickFirstHandler::copyTo(SSet& target) const
{
    target = m_picked;
    SSet none;
    if (const SelectionFilters filters(0); filters.areAny())
        filters.beforeAdding(none, target, pickedFirst());
}

// It was drawn anew, and looks as if nobody had picked it.
void ZrPickFirstHandler::refresh(ZrDbObjectId entity)
{
    if (const int place = m_picked.find(entity); pickFirstState()->isShown && place >= 0)
        m_picked.highlight(place, true);
}

bool pickfirst(wchar_t key, void* argument, void*)
{
    DocumentSelections* const selections = documentSelections();
    if (!selections)
        return false;
    ZrPickFirstHandler handler(selections->picked);
    if (dropErased(selections->picked))
        handler.run(PickFirst::Changed, nullptr);
    return handler.run(key, argument);
}

bool hasPickedFirst()
{
    DocumentSelections* const selections = documentSelections();
    if (!selections || !getSysVarInt(L"PICKFIRST"))
        return false;
    for (const ent_id& entry : selections->picked)
        if (!entry.entity.isErased())
            return true;
    return false;
}

SSet pickedForPrograms()
{
    const SelectionFilters filters(0);
    filters.atBegin();
    SSet copy;
    pickfirst(PickFirst::CopyTo, &copy, nullptr);
    filters.atEnd(copy.is_empty() ? Zorv::eNone : Zorv::eNormal, copy, pickedFirst());
    return copy;
}

bool isPickFirstSelecting()
{
    return pickFirstState() && pickFirstState()->isSelecting;
}

void zredSetPickFirstHandlerFilter(const ZrString& className)
{
    if (PickFirstState* const state = pickFirstState())
        state->filter = className;
}

bool zredSubSelect(const ZrDbObjectId& entity, const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    DocumentSelections* const selections = documentSelections();
    SSet one;
    if (!selections || zredGetCommandNestedDepth() >= 2 || one.add(entity) < 0)
        return false;
    pickfirst(PickFirst::Drop, &one, nullptr);
    if (selections->picked.count() != 1) { // a filter has changed it
        pickfirst(PickFirst::Clear, nullptr, nullptr);
        return false;
    }
    ZrGePoint3d first, second;
    cvutw(from.data(), first.data());
    cvutw(to.data(), second.data());
    const SubSelectHit hit = hitTest(first, selections->picked, SelectionFilterFlag::PickedFirst);
    return hit &&
           ZrPickFirstHandler(selections->picked).subSelect(hit, first, second, false, selections->picked) !=
               ZrPickFirstHandler::PartPick::Nothing;
}

[[maybe_unused]] static const bool marksAnew = whenGraphicsAreDrawn([] {
    if (pickfirst(PickFirst::AreShown, nullptr, nullptr))
        pickfirst(PickFirst::Mark, nullptr, nullptr);
});
