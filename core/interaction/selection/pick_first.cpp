#include "selection/pick_first.h"

#include <algorithm>

#include "application/ZrDocGlobals.h"
#include "display/display_queue.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "notices/editor_notices.h"
#include "pal/Settings.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "selected/document_selections.h"
#include "selection/private/ZrPickFirstHandler.h"
#include "selection/sub_selection.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "undo/undo_services.h"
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
            pickedFirst().forgetErased();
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

static SelectionAnswer answerOfPicked()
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

// The module that shows properties beside picked objects comes with the first pick of a person.
static void loadQuickProperties()
{
    static bool isDone = false;
    if (isDone || !GetActiveCmdThroat() || activity().scriptAnswers)
        return;
    isDone = true;
    const int mode = getSysVarInt(L"QPMODE");
    if ((mode == 1 || mode == 2) && !zrrxServiceIsRegistered(L"QP"))
        zrrxLoadModule(L"ZrQP.zrx", false, false);
}

// With the picked objects of the current document, without those that somebody has erased meanwhile.
template <class Step> static void withPicked(const Step& step)
{
    DocumentSelections* const selections = documentSelections();
    if (!selections)
        return;
    ZrPickFirstHandler handler(selections->picked);
    if (dropErased(selections->picked))
        handler.changed();
    step(handler);
}

PickedFirst pickedFirst()
{
    return {};
}

SSet PickedFirst::objects() const
{
    SSet copy;
    withPicked([&](const ZrPickFirstHandler& picked) { picked.copyTo(copy); });
    return copy;
}

bool PickedFirst::areShown() const
{
    bool are = false;
    withPicked([&](const ZrPickFirstHandler&) {
        are = pickFirstState()->isShown && !documentSelections()->picked.is_empty();
    });
    return are;
}

void PickedFirst::show()
{
    withPicked([](ZrPickFirstHandler& picked) {
        if (reSubSelect(documentSelections()->picked, pickFirstState()->isShown))
            picked.changed();
        picked.show(true);
    });
}

void PickedFirst::hide()
{
    withPicked([](ZrPickFirstHandler& picked) { picked.show(false); });
}

void PickedFirst::mark()
{
    withPicked([](const ZrPickFirstHandler&) { documentSelections()->picked.draw(true); });
}

bool PickedFirst::pick(const upacket& packet)
{
    bool isUsed = false;
    withPicked([&](ZrPickFirstHandler& picked) { isUsed = picked.pick(ZrPickFirstHandler::Click(packet)); });
    return isUsed;
}

void PickedFirst::replace(const SSet& objects)
{
    withPicked([&](ZrPickFirstHandler& picked) { picked.replace(&objects); });
}

void PickedFirst::replaceAndTell(const SSet& objects)
{
    withPicked([&](ZrPickFirstHandler& picked) {
        picked.replace(&objects);
        picked.changed();
    });
}

void PickedFirst::clear()
{
    withPicked([](ZrPickFirstHandler& picked) { picked.clear(); });
}

[[maybe_unused]] static const bool isClearedByUndo =
    programMovesInHistory.follow([] { pickedFirst().clear(); });

void PickedFirst::cancel()
{
    withPicked([](ZrPickFirstHandler& picked) {
        if (SSet& objects = documentSelections()->picked; !objects.is_empty())
            SelectionFilters(0).atEnd(Zorv::eCancel, objects);
        picked.clear();
    });
}

void PickedFirst::letGo()
{
    withPicked([](ZrPickFirstHandler& picked) { picked.letGo(); });
}

void PickedFirst::forget(ZrDbObjectId object)
{
    withPicked([&](ZrPickFirstHandler& picked) { picked.forget(ent_id(object)); });
}

void PickedFirst::cull(const SSet& gone)
{
    withPicked([&](ZrPickFirstHandler& picked) {
        if (picked.cull(gone))
            picked.changed();
    });
}

void PickedFirst::tellChanged()
{
    withPicked([](ZrPickFirstHandler& picked) { picked.changed(); });
}

void PickedFirst::forgetErased()
{
    withPicked([](const ZrPickFirstHandler&) {});
}

void tellPickedChanged()
{
    loadQuickProperties();
    zredSendPickfirstModified();
}

void ZrPickFirstHandler::changed()
{
    watchErasedPicks();
    pickedLookDifferent.tell();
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
    SSet& previous = documentSelections()->previous;
    previous = std::move(m_picked);
    if (unSubSelectAll())
        reSubSelect(previous, false); // whole again
    changed();
}

void ZrPickFirstHandler::replace(const SSet* set)
{
    SSet given = set ? *set : SSet(); // it may be this one
    if (const SelectionFilters filters(0); filters.areAny() && !given.is_empty())
        filters.beforeAdding(m_picked, given, answerOfPicked());
    const bool wasShown = pickFirstState()->isShown;
    show(false);
    m_picked = std::move(given);
    show(wasShown);
}

// True: something went.
bool ZrPickFirstHandler::cull(SSet gone)
{
    if (const SelectionFilters filters(0); filters.areAny() && !gone.is_empty())
        filters.beforeRemoving(m_picked, gone, answerOfPicked());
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
        filters.beforeAdding(none, target, answerOfPicked());
}

namespace
{
// Words that select, as programs write them.
bool selects(const resbuf& answer)
{
    constexpr const wchar_t* ways[] = {L"ALL", L"L", L"LAST",  L"W", L"WINDOW", L"WP",
                                       L"CP",  L"F", L"FENCE", L"G", L"GROUP"};
    constexpr const wchar_t* alsoOptions[] = {L"P", L"PREVIOUS", L"C",
                                              L"CROSSING"}; // of CHANGE, with a value
    if (answer.restype != RTSTR)
        return false;
    const ZrString word = ZrString(answer.value.stringValue).trimLeft(L"_");
    const auto isIt = [&](const wchar_t* way) { return word.equalsNoCase(way); };
    if (std::ranges::any_of(ways, isIt))
        return true;
    const resbuf* const behind = answer.next;
    const ZrString text = behind && behind->restype == RTSTR ? behind->value.stringValue : L"";
    const bool isPlace = behind && (behind->restype == RTPOINT || behind->restype == RT3DPOINT);
    const bool isSelection =
        isPlace || (behind && behind->restype == RTSTR && text.empty()) || text.find(L',') != ZrString::npos;
    return isSelection && std::ranges::any_of(alsoOptions, isIt);
}

// A program that names the objects for its command doesn't mean those that the user has clicked before.
bool programNamesObjects()
{
    if (GetDocGlobals()->programInput() != ProgramInput::Supplies)
        return false;
    const resbuf* answer = GetCommandStack()->currentZrxCmdListItem();
    if (answer && selects(*answer))
        return true;
    while (answer && answer->restype != RTPICKS && answer->restype != RTENAME &&
           answer->restype != ItemType::Callback)
        answer = answer->next;
    return answer && answer->restype != ItemType::Callback;
}
} // namespace

bool hasPickedFirst()
{
    DocumentSelections* const selections = documentSelections();
    if (!selections || !getSysVarInt(L"PICKFIRST") || programNamesObjects())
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
    SSet copy = pickedFirst().objects();
    filters.atEnd(copy.is_empty() ? Zorv::eNone : Zorv::eNormal, copy, answerOfPicked());
    return copy;
}

[[maybe_unused]] static const bool marksAnew = whenGraphicsAreDrawn([] {
    if (pickedFirst().areShown())
        pickedFirst().mark();
});
