/*
 * Runs an interactive request for objects: it asks, turns the answer into a search and merges what
 * was found into the caller's set. ZrEntitySelector::MakeSelectionSet() builds a SelectionRun,
 * whose run() repeats ask() inside hear(), the frame that sets up and takes down the state around
 * the questions. ask() hands a keyword to choose() and a point to pickedPoint(); both fill
 * m_query, which is then merged into m_set. The document may close while the user is asked, so
 * m_watcher is looked at after input, before the set is used again. UDStatus numbers travel
 * upwards and become a Zorv::PromptStatus in hear().
 */
#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/ZrDbAppSystemVariables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocManager.h"
#include "hostui/file_requests.h"
#include "input/ZrEdCompletable.h"
#include "regeneration/highlight.h"
#include "requests/DrawingView.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "selected/pointer_highlight.h"
#include "selected/search_context.h"
#include "selection/current_selection.h"
#include "selection/message_names.h"
#include "selection/pick_first.h"
#include "selection/private/outline_input.h"
#include "selection/private/part_hints.h"
#include "selection/private/selection_run.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{

// Settles the search flags once for the whole run. SelectionFlag::Nested with the letter 'g', for
// example, gives at least TopLevel, WithoutGroups and RecordsNesting. queryFlags() later trades
// TopLevel for Parts where parts are wanted.
int queryFlagsFor(int flags, const ZrString& letters)
{
    int query = QueryFlag::TopLevel;
    if (letters.find(L'g') != ZrString::npos)
        query |= QueryFlag::WithoutGroups;
    // An explicit wish for nesting outranks the old selection mode, so LeafOnly is never combined
    // with RecordsNesting here.
    if (flags & SelectionFlag::Nested)
        query |= QueryFlag::RecordsNesting;
    else if (oldSelectionModes().leavesByDefault)
        query |= QueryFlag::LeafOnly;
    if (flags & SelectionFlag::AllowsDuplicates)
        query |= QueryFlag::AllowsDuplicates;
    if (flags & SelectionFlag::ThroughViewports)
        query |= QueryFlag::ThroughViewports;
    // Without a manager only the caller's InSpace flag counts.
    const ZrEdImpInputPointManager* const manager = currentInputPointManager();
    if (flags & SelectionFlag::InSpace || (manager && manager->isSpacePickingEnabled()))
        query |= QueryFlag::InSpace;
    return query;
}

// Whoever asks meanwhile sees that groups aren't selected.
class GroupsApart
{
public:
    // Without a 'g' in the letters m_variables stays null, and neither constructor nor destructor
    // touches PICKSTYLE.
    explicit GroupsApart(const ZrString& letters)
        : m_variables(letters.find(L'g') == ZrString::npos
                          ? nullptr
                          : zrdbHostApplicationServices()->applicationVariables()),
          m_before(m_variables ? m_variables->pickstyle() : std::int16_t(0))
    {
        // Only this bit is cleared: a PICKSTYLE of 3 becomes 2, and 0 stays 0.
        constexpr int wholeGroups = 1;
        if (m_variables)
            m_variables->setPickstyle(static_cast<std::int16_t>(m_before & ~wholeGroups));
    }
    // Puts back the value read at the start, also over a change that was made in the meantime.
    ~GroupsApart()
    {
        if (m_variables)
            m_variables->setPickstyle(m_before);
    }
    GroupsApart(const GroupsApart&) = delete;
    GroupsApart& operator=(const GroupsApart&) = delete;

private:
    // Must stay declared before m_before, whose initializer reads through it.
    ZrDbAppSystemVariables* const m_variables;
    const std::int16_t m_before;
};

// Listeners hear when the first question comes, and what was selected. In between they may ask how far it is.
class SelectionNotices
{
public:
    // Publishes the set as the current one and keeps the one it replaces, so that requests can be
    // nested.
    SelectionNotices(const SSet& set, const ZrString& prompt, const ZrString& keywords) : m_set(set)
    {
        if (ZrEdImpInputPointManager* const manager = currentInputPointManager()) {
            m_outer = manager->currentSelectionSet();
            manager->setCurrentSelectionSet(&set);
        }
        // Sent after the set is published: a listener that asks for the current set while it
        // handles this already gets the new one.
        send(&ZrEdInputContextReactor::beginSSGet, prompt.c_str(), 0, keywords.c_str(), L"",
             ZrArray<ZrGePoint3d>(), nullptr);
    }
    ~SelectionNotices()
    {
        // The manager is fetched again, not kept from the constructor, as there may be none left
        // after the questions. The outer set comes back only if ours is still the current one.
        ZrEdImpInputPointManager* const manager = currentInputPointManager();
        if (manager && manager->currentSelectionSet() == &m_set)
            manager->setCurrentSelectionSet(m_outer);
    }
    SelectionNotices(const SelectionNotices&) = delete;
    SelectionNotices& operator=(const SelectionNotices&) = delete;

    void end(Zorv::PromptStatus status)
    {
        ZrDbObjectIdArray ids;
        // Collecting the ids costs time with a large set, so it is done only when somebody
        // listens.
        if (const auto* manager = currentInputPointManager(); manager && manager->hasContextReactors())
            ids = m_set.ids();
        send(&ZrEdInputContextReactor::endSSGet, status, ids);
    }

private:
    template <class Member, class... Values> static void send(Member member, const Values&... values)
    {
        if (ZrEdImpInputPointManager* manager = currentInputPointManager())
            manager->sendNotification(member, values...);
    }

    // Held by reference and published by address, so the set has to outlive this object.
    const SSet& m_set;
    const SSet* m_outer = nullptr; // that another command asks for
};

} // namespace

// Prepares the packet for asking a point. The control bits are assigned, not added to, so a caller
// must set its own bits after this call, as point() does with CustomError and ArbitraryText.
void preparePick(upacket& packet, unsigned controls, const ZrString& keywords)
{
    constexpr short pickBox = 9, line = 2;
    packet.controlBits = controls | InputControl::AllowNull | InputControl::NoLimitsCheck |
                         InputControl::KeepLastPoint | InputControl::ThreeDimensionalPoint |
                         InputControl::TakeObjects | unsnapped();
    if (!keywords.empty())
        packet.controlBits |= InputControl::MatchKeywords;
    packet.keywordList = keywords;
    // A rubber band asks for the line (2), anything else for the pick box (9).
    packet.dragKind = controls & InputControl::RubberBand ? line : pickBox;
    // Who types one meant another question, and hardly what lies so far from the last point.
    if (!(controls & InputControl::RubberBand))
        ud_xset(&packet, InputExtended::NumberIsAnswer);
}

// ZrEntitySelector

struct ZrEntitySelector::Result {
    Zorv::PromptStatus status = Zorv::eNormal;
    ZrString keyword;
    // False only when the run ended with UDStatus::Null, as by Enter; a cancelled run counts as
    // answered.
    bool hasAnswer = false;
    // Stays false as soon as the set holds anything at the end, whatever was refused on the way.
    bool hasRefused = false;
};

ZrEntitySelector::ZrEntitySelector() : m(std::make_unique<Result>()) {}
// Defined here because unique_ptr needs the complete Result to delete it.
ZrEntitySelector::~ZrEntitySelector() = default;

Zorv::PromptStatus ZrEntitySelector::promptStatus() const
{
    return m->status;
}
const ZrString& ZrEntitySelector::keyword() const
{
    return m->keyword;
}
bool ZrEntitySelector::hasAnswer() const
{
    return m->hasAnswer;
}
bool ZrEntitySelector::hasRefused() const
{
    return m->hasRefused;
}

// Fills the set and returns a count, while the details are kept for promptStatus() and the other
// getters. Without an active throat it returns 0 with eError and leaves the set alone.
int ZrEntitySelector::MakeSelectionSet(SSet& set, int flags, int rejectMask,
                                       const ZrEntitySelectorPrompts& prompts, ZrSelectionPreview* preview)
{
    *m = {};
    m->status = Zorv::eError;
    if (!GetActiveCmdThroat())
        return 0;
    const int before = set.count();
    SelectionRun run(set, flags, rejectMask, prompts, preview);
    m->status = run.run();
    m->keyword = run.keyword();
    m->hasAnswer = run.hasAnswer();
    m->hasRefused = set.is_empty() && run.hasRefused();
    // At most one complaint is made. A refusal was explained when it happened, so it is only
    // noted. Otherwise an empty result is told if a search took place, the caller didn't ask for a
    // single object, and either something was missed or finding nothing isn't allowed.
    if (m->hasRefused)
        noteMistake(); // why is told
    else if (m->status == Zorv::eError && run.hasSearched() && !(flags & SelectionFlag::Single) &&
             (run.hasMissed() || !(flags & SelectionFlag::MayFindNothing)))
        muttering() ? noteMistake() : say(Message::NothingPicked); // else it reads "0 found"
    // Removing from 5 down to 3 returns 2. Adding from 5 up to 8 returns 3, and without either
    // flag that same call returns the full 8.
    if (flags & SelectionFlag::RemovesFromGroups)
        return before - set.count();
    return set.count() - (flags & SelectionFlag::AddsToGroups ? before : 0);
}

// SelectionRun

SelectionRun::SelectionRun(SSet& set, int flags, int rejectMask, const ZrEntitySelectorPrompts& prompts,
                           ZrSelectionPreview* preview)
    : m_set(set), m_flags(flags), m_mask(rejectMask), m_queryFlags(queryFlagsFor(flags, prompts.modeString)),
      m_prompts(prompts), m_preview(preview),
      m_ways(prompts.modeString + (flags & SelectionFlag::Single ? L"s" : L"") +
                 (flags & SelectionFlag::OffersParts ? L"" : L"v"),
             prompts.keywords, prompts.addPrompt),
      m_highlights(gHighlightMode && getSysVarInt(L"HIGHLIGHT")), m_filters(flags),
      m_isSingle(has(SelectionFlag::Single)),
      m_beginsWindows(!has(SelectionFlag::NoWindowByPick) && getSysVarInt(L"PICKAUTO") > 0)
{
    // The document that is current now is the one watched, even if another becomes current during
    // the run.
    m_watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
}

// A single selection is over as soon as the set holds something, whether the caller or the keyword
// made it single.
bool SelectionRun::ends() const
{
    return m_isSingle && !m_set.is_empty();
}

Zorv::PromptStatus SelectionRun::run()
{
    return hear([this] {
        int status = UDStatus::Value;
        // With the status still at Value and a filled set, hear() reports eNormal without a
        // question having been asked.
        if (takePickedFirst())
            return status;
        // Starts from ends(), so a single selection whose set is already filled asks nothing.
        for (bool isDone = ends(); status == UDStatus::Value && !isDone;) {
            // Cleared for each question, or control bits and held keys of the last one would carry
            // over.
            m_input.packet() = {};
            status = ask();
            // The caller's Single flag allows one question, found or not. The Single keyword sets
            // only m_isSingle, so it asks again until the set holds something.
            isDone = ends() || has(SelectionFlag::Single);
        }
        return status;
    });
}

// Carries out one given way without asking which, but with the same notices, highlighting and
// final status as run().
Zorv::PromptStatus SelectionRun::runOnce(SelectionWay way)
{
    return hear([this, way] { return choose(way); });
}

template <class Ask> Zorv::PromptStatus SelectionRun::hear(const Ask& ask)
{
    // Declared before the notices and so destroyed after them: PICKSTYLE is restored once the set
    // is no longer published.
    const GroupsApart groupsApart(m_prompts.modeString);
    SelectionNotices notices(m_set, m_prompts.addPrompt, m_ways.keywords());
    if (m_highlights)
        m_set.draw(true);
    const int status = ask();
    m_hasAnswer = status != UDStatus::Null;
    // Checked before anything else touches the set, filters or highlights. Wiping with false
    // leaves out the redraw.
    if (m_watcher.isDestroyed()) {
        m_set.wipe(false); // its entities are gone
        return Zorv::eCancel;
    }
    if (status == UDStatus::Cancelled)
        m_set.wipe(m_highlights);
    else if (m_highlights && !has(SelectionFlag::KeepsHighlight))
        m_set.draw(false);
    // The order decides: cancelling outranks a device event, that a keyword, and that the state of
    // the set. A keyword typed after three picks therefore yields eKeyword, with the three objects
    // still in the set.
    const Zorv::PromptStatus answer = status == UDStatus::Cancelled     ? Zorv::eCancel
                                      : status == UDStatus::DeviceEvent ? Zorv::eModeless
                                      : !m_keyword.empty()              ? Zorv::eKeyword
                                      : m_set.is_empty()                ? Zorv::eError
                                                                        : Zorv::eNormal;
    // The filters get the set before the listeners do, so endSSGet carries the ids as the filters
    // leave them. The answer is already fixed by then.
    m_filters.atEnd(answer, m_set, describeAnswer(LNSEL_NONE, m_query, {}));
    notices.end(answer);
    if (answer == Zorv::eNormal)
        CanvasActionTelemetryReporter::reportSelectionFinished(m_set.count());
    return answer;
}

// What was picked before the command stands for the whole selection.
bool SelectionRun::takePickedFirst()
{
    if (has(SelectionFlag::IgnoresPickedFirst) || !hasPickedFirst())
        return false;
    m_query.DoImplied(m_queryFlags, m_mask);
    // Has to be read before clear(), which takes the marks away; the merged set is then drawn
    // again below.
    const bool wereShown = pickedFirst().areShown(); // and lose their marks when they are let go
    merge(PickMerge::Add, LNSEL_PICKED_FIRST);
    pickedFirst().clear();
    if (wereShown && m_highlights)
        m_set.draw(true);
    // False if the mask let nothing through, and then run() goes on to ask. The picked objects
    // have been let go either way.
    return !m_set.is_empty();
}

// Asking

namespace
{
// While this lives, parts of an object are lit below the pointer instead of all of it.
class PartsUnderPointer
{
public:
    PartsUnderPointer() { show(true); }
    ~PartsUnderPointer() { show(false); }
    PartsUnderPointer(const PartsUnderPointer&) = delete;
    PartsUnderPointer& operator=(const PartsUnderPointer&) = delete;

private:
    // The highlight is looked up at both ends, since there may be none at either time.
    static void show(bool on)
    {
        if (PointerHighlight* const highlight = pointerHighlight())
            highlight->picksParts = on;
    }
};
} // namespace

// Puts one question and carries out its answer. UDStatus::Value means that run() may ask again;
// any other status ends its loop.
int SelectionRun::ask()
{
    // The first prompt is used only while the set is empty, and removing outranks it. A prompt the
    // caller left empty is replaced by the standard text.
    const bool isFirst = m_set.is_empty() && !m_prompts.firstPrompt.empty();
    const ZrString& own = m_removes ? m_prompts.removePrompt
                          : isFirst ? m_prompts.firstPrompt
                                    : m_prompts.addPrompt;
    const ZrString text =
        !own.empty() ? own : rcCoreMsg(m_removes ? Message::RemoveObjects : Message::SelectObjects);
    // m_points belongs to the answer of this question only.
    m_points.clear();
    if (ZrEdCompletable::CompletableSelectionScope::isCompletableSelectionEnabled())
        ZrEdCompletable::setState(m_set.is_empty() ? ZrEdCompletable::kNone : ZrEdCompletable::kSelection);
    m_query.SetSelected(&m_set, !m_removes);
    // A way that the mode string demands is carried out at once, without asking.
    if (m_ways.demanded())
        return choose(*m_ways.demanded());
    ZrGePoint3d picked;
    int status = UDStatus::Value;
    // Lives until ask() returns, so parts stay lit also during a window or outline that this
    // question leads to.
    std::optional<PartsUnderPointer> parts;
    if (m_takesParts)
        parts.emplace();
    if (m_ways.takePlaces()) {
        // Ends with the pick itself, before the answer is worked on.
        const ZrSelectionPreviewEnabler shows(m_preview, previewMode(LNSEL_PICK, m_removes));
        status = point(picked, text, 0, m_ways.keywords());
    } else {
        preparePick(m_input.packet(), 0, m_ways.keywords());
        prompt(text);
        status = m_input.GetKeyword();
        if (m_watcher.isDestroyed())
            return UDStatus::Cancelled;
    }
    // Keywords come back as positive numbers, which m_ways turns into the way they stand for.
    if (status > 0)
        return choose(m_ways.at(status));
    if (status == UDStatus::Text)
        return tellProgram(m_prompts.onText, tbfr);
    if (status == UDStatus::Entity || status == UDStatus::SelectionSet) {
        m_query.DoSelection(handedOver(), m_queryFlags, m_mask);
        mergeAnswer(status == UDStatus::Entity ? LNSEL_ENTITY : LNSEL_SSET);
        if (has(SelectionFlag::Single) && m_set.is_empty() && !m_hasRefused) { // else Enter tells it
            say(Message::NothingPicked);
            m_hasRefused = true;
        }
        return UDStatus::Value;
    }
    // What is left, such as Null or Cancelled, goes up unchanged and ends the run.
    return status == UDStatus::Value ? pickedPoint(picked) : status;
}

// Lets the calling program deal with a word. AsksAgain leads to the next question, Ends or an
// empty set finishes like Enter, and objects it gives are searched with the same flags and mask as
// a user's pick.
int SelectionRun::tellProgram(const HearWord& hear, const ZrString& word)
{
    SSet given;
    const WordAnswer answer = hear(word, given);
    // The program's own code has just run and may have closed the document, so this comes before
    // the answer is used.
    if (m_watcher.isDestroyed())
        return UDStatus::Cancelled;
    if (answer == WordAnswer::AsksAgain)
        return UDStatus::Value;
    if (answer == WordAnswer::Ends || given.is_empty())
        return UDStatus::Null;
    m_query.DoSelection(given, m_queryFlags, m_mask);
    mergeAnswer(LNSEL_OTHER);
    return UDStatus::Value;
}

int SelectionRun::point(ZrGePoint3d& point, const ZrString& text, unsigned controls, const ZrString& keywords)
{
    upacket& packet = m_input.packet();
    preparePick(packet, controls, keywords);
    // Compared by address, not by text: only the main question passes m_ways' own string.
    // several() passes another one, so it gets neither the special error message nor free text.
    if (&keywords == &m_ways.keywords()) {
        packet.controlBits |= InputControl::CustomError;
        packet.errorMessage = m_ways.expected().c_str();
        if (m_prompts.onText)
            packet.controlBits |= InputControl::ArbitraryText;
    }
    prompt(text);
    const int status = m_input.GetPoint(point.data());
    if (m_watcher.isDestroyed())
        return UDStatus::Cancelled;
    // Only the copy in m_points goes through cvltw(), in place; the caller's point stays as it was
    // entered.
    if (status == UDStatus::Value) {
        m_points.push_back(point);
        cvltw(m_points.back().data(), m_points.back().data());
    }
    return status;
}

// Ways that need more input return from their own functions, and switches such as Add or Parts
// return Value so that the next question obeys them. Last, All and Previous fill m_query and break
// to the common merge below.
int SelectionRun::choose(SelectionWay way)
{
    LNSEL_TYP how = LNSEL_LAST;
    switch (way) {
    case SelectionWay::Window:
    case SelectionWay::Crossing:
    case SelectionWay::QuickFence:
    case SelectionWay::Box: return window(way);
    case SelectionWay::Fence:
    case SelectionWay::WindowPolygon:
    case SelectionWay::CrossingPolygon: return shape(way, nullptr);
    case SelectionWay::Multiple: return several();
    case SelectionWay::Group: return group();
    case SelectionWay::Last:
        m_query.DoLast(m_queryFlags, m_mask);
        tellPassed();
        break;
    case SelectionWay::All:
        m_query.DoAll(m_queryFlags, m_mask, false);
        how = LNSEL_ALL;
        break;
    case SelectionWay::Previous:
        // Empty without refusals means there was nothing to take up again. If objects were
        // refused, the merge below goes ahead instead.
        if (m_query.DoPrevious(m_queryFlags, m_mask).is_empty() &&
            m_query.GetRejectHandler().refusals() == 0) {
            say(Message::NoPreviousSelection);
            m_hasRefused = true;
            return UDStatus::Value;
        }
        how = LNSEL_PREVIOUS;
        break;
    case SelectionWay::Add: m_removes = false; return UDStatus::Value;
    case SelectionWay::Remove: m_removes = true; return UDStatus::Value;
    case SelectionWay::Automatic: m_beginsWindows = true; return UDStatus::Value;
    // With objects already in the set this ends the run at once, because ends() then holds.
    case SelectionWay::Single: m_isSingle = true; return UDStatus::Value;
    case SelectionWay::Parts: m_takesParts = true; return UDStatus::Value;
    case SelectionWay::Whole: m_takesParts = false; return UDStatus::Value;
    case SelectionWay::Undo: takeBack(); return UDStatus::Value;
    case SelectionWay::OfCommand: return commandsKeyword(currentInputPointManager()->keywordBuffer());
    }
    mergeAnswer(how);
    return UDStatus::Value;
}

// The newest objects, which can't be seen here.
void SelectionRun::tellPassed()
{
    if (!m_query.HasPassedNewer() && !m_query.HasPassedHidden())
        return;
    // If newer objects were passed both outside the view and hidden, the message speaks of those
    // outside.
    const bool isNoneInView = m_query.GetSelectionSet().is_empty(), isOutside = m_query.HasPassedNewer();
    const Aloud shortfall;
    m_input.prompt(L"%s%s",
                   rcCoreMsg(isNoneInView ? isOutside ? Message::AllLieOutside : Message::AllAreHidden
                             : isOutside  ? Message::NewestLiesOutside
                                          : Message::NewestIsHidden),
                   m_isSingle ? L"\n" : L""); // "1 found" begins a line of its own
    m_hasRefused |= isNoneInView;
    noteShortfall(); // who runs a script sees no view
}

// Without a handler the word is kept in m_keyword, and CommonKeyword ends the loop so that hear()
// can answer eKeyword. With one, its answer decides whether to go on.
int SelectionRun::commandsKeyword(const ZrString& word)
{
    m_filters.beforeKeyword(word);
    int status = UDStatus::CommonKeyword;
    if (m_prompts.onKeyword)
        status = tellProgram(m_prompts.onKeyword, word);
    else
        m_keyword = word;
    // The closing call is skipped once the document is gone.
    if (!m_watcher.isDestroyed())
        m_filters.afterKeyword(word);
    return status;
}

// Parts are searched if the caller insists on them, or if it offers them and either the keyword or
// the key held at the pick asks for them. TopLevel | InSpace then becomes Parts | InSpace.
int SelectionRun::queryFlags(unsigned resultBits) const
{
    const bool parts = has(SelectionFlag::TakesParts) ||
                       (has(SelectionFlag::OffersParts) && (m_takesParts || resultBits & PickKey::Part));
    return parts ? (m_queryFlags & ~QueryFlag::TopLevel) | QueryFlag::Parts : m_queryFlags;
}

// Carries the same mask and base flags as the search, so that the preview lights what would be
// taken. Keys held at the pick aren't known yet and are left out.
ZrSelectionPreviewMode SelectionRun::previewMode(LNSEL_TYP type, bool removes) const
{
    using Mode = ZrSelectionPreviewMode;
    return {type, &m_set, removes ? Mode::Remove : Mode::Add, queryFlags(), m_mask};
}

void SelectionRun::takeBack()
{
    if (!m_journal.undo(m_set, m_highlights, m_filters))
        m_input.prompt(L"%s", rcCoreMsg(Message::NothingToTakeBack));
    // Undo leads back to adding, even when there was nothing to take back.
    m_removes = false;
}

// Picks are only collected; the search comes with Enter.
int SelectionRun::several()
{
    std::vector<LocalPoint> points;
    ZrGePoint3d picked;
    int status = UDStatus::Value;
    // Enter ends the collecting with Null and starts the search. Any other ending returns before
    // it, and the collected points are dropped.
    while ((status = point(picked, rcCoreMsg(Message::SelectObjects), 0, {})) == UDStatus::Value)
        points.push_back(LocalPoint::ofNumbers(picked));
    if (status != UDStatus::Null)
        return status;
    m_query.DoPicks(points, queryFlags(), m_mask);
    // The number of picks itself serves as the type: three clicks pass 3.
    mergeAnswer(static_cast<LNSEL_TYP>(points.size()));
    return UDStatus::Value;
}

int SelectionRun::group()
{
    ZrString name;
    prompt(rcCoreMsg(Message::AskGroupName));
    m_input.GetSymbolString(name, true);
    if (m_watcher.isDestroyed())
        return UDStatus::Cancelled;
    // Remembered before cancelling returns, so a cancelled question empties the last name.
    documentSelections()->lastGroup = cancel() ? ZrString() : name;
    if (cancel())
        return UDStatus::Cancelled;
    ZrDbObjectId id;
    // If the name isn't found, the id stays null and opening the group fails below, just as for an
    // entry that isn't a group.
    if (const ZrDbObjectPointer<ZrDbDictionary> groups(curDwg->groupDictionaryId()); groups)
        groups->getAt(name, id);
    const ZrDbObjectPointer<ZrDbGroup> group(id);
    if (!group) {
        say(Message::NoSuchGroup);
        // Counts as a search, so that the end of the run can tell that nothing was found.
        m_hasSearched = true;
        return UDStatus::Value;
    }
    ZrDbObjectIdArray ids;
    group->allEntityIds(ids);
    // One record is shared by all members, as they were picked by the same act.
    const auto record = std::make_shared<Selector>(Selector::Group);
    SSet members;
    for (const ZrDbObjectId member : ids)
        members.apnd(member, record, false);
    m_query.DoGroup(members, m_queryFlags, m_mask);
    mergeAnswer(LNSEL_GROUP);
    return UDStatus::Value;
}

int SelectionRun::window(SelectionWay way)
{
    upacket packet;
    packet.controlBits = typedWindow();
    PickedWindow corners;
    const LNSEL_TYP shown = way == SelectionWay::Window       ? LNSEL_WINDOW
                            : way == SelectionWay::Crossing   ? LNSEL_CROSSING
                            : way == SelectionWay::QuickFence ? LNSEL_QUICKFENCE
                                                              : LNSEL_BOX;
    ZrSelectionPreviewEnabler preview(m_preview, previewMode(shown, m_removes));
    corners.whileDrawn = preview.follower();
    if (way == SelectionWay::Window)
        corners.meaning = PickedWindow::Inside;
    else if (way == SelectionWay::Crossing)
        corners.meaning = PickedWindow::Crossing;
    const int status = m_input.GetWindowWithTransparency(&packet, corners);
    if (m_watcher.isDestroyed())
        return UDStatus::Cancelled;
    preview.endPreview(); // or its lights go out on what is selected now
    // Null gives up just this window and leads to the next question, while cancelling ends the
    // run.
    if (status != UDStatus::Value)
        return status == UDStatus::Null ? UDStatus::Value : status; // only the window is given up
    // The key for parts counts if it was held at either corner.
    const int flags = queryFlags(corners.first.resultBits | corners.second.resultBits);
    if (way == SelectionWay::QuickFence)
        searchBorder(corners, flags);
    else
        searchDrawn(m_query, corners, flags, m_mask);
    mergeAnswer(shown);
    return UDStatus::Value;
}

// Who cuts objects at a window means those that cross its border.
void SelectionRun::searchBorder(const PickedWindow& window, int flags)
{
    // A box is given by two corners. A fence is an open line and asks for its hits to be sorted;
    // other shapes are searched along their outline.
    if (window.shape == PickedWindow::Box)
        m_query.DoBorder(window.from, window.to, flags, m_mask);
    else if (window.shape == PickedWindow::Fence)
        m_query.DoFence(window.outline, flags | QueryFlag::SortsFence, m_mask);
    else
        m_query.DoBorder(window.outline, flags, m_mask);
}

// What can't be taken, as a locked photo that is traced, is in nobody's way.
bool SelectionRun::drawsFrom(bool isTaken) const
{
    // An object that was refused never stops a window from beginning here. One that can be taken
    // does, unless PICKAUTO has the bit for objects.
    return m_beginsWindows && m_prompts.emptyClick == EmptyClick::Window && isPressed() &&
           (!isTaken || getSysVarInt(L"PICKAUTO") & PickAuto::AlsoOnObjects);
}

// Begun by a pick that found nothing; or on an object, where the pointer is drawn away with its button down.
// None: that was only a click.
std::optional<int> SelectionRun::impliedWindow(const ZrGePoint3d& from, bool startedOnObject)
{
    // A fence that starts from an empty click ends after its second point, where the keyword's
    // fence goes on.
    constexpr int twoPoints = 2;
    if (m_prompts.emptyClick == EmptyClick::Fence)
        return shape(SelectionWay::Fence, &from, twoPoints);
    // Settled at the first corner, so a key pressed while the window is drawn no longer changes
    // adding into removing.
    const PickMerge how = howToMerge();
    const ZrGePoint3d lastPoint = lastInputPoint();
    // The click becomes the last point, from which the open window starts. It is put back below,
    // before the answer is looked at.
    setLastInputPoint(from);
    upacket packet;
    packet.controlBits = openWindow();
    PickedWindow corners;
    const ZrString text = rcCoreMsg(Message::OtherCornerOrOutline);
    corners.secondPrompt = text.c_str();
    corners.secondKeywords = SelectionWays::outlines().keywords().c_str();
    corners.takesLasso = true;
    corners.takesClick = startedOnObject;
    const LNSEL_TYP shown = m_prompts.emptyClick == EmptyClick::BorderFence ? LNSEL_QUICKFENCE : LNSEL_BOX;
    ZrSelectionPreviewEnabler preview(m_preview, previewMode(shown, how == PickMerge::Remove));
    corners.whileDrawn = preview.follower();
    const int status = m_input.GetWindowWithTransparency(&packet, corners);
    if (m_watcher.isDestroyed())
        return UDStatus::Cancelled;
    preview.endPreview(); // or its lights go out on what is selected now
    setLastInputPoint(lastPoint);
    // m_query still holds what the click found, and pickedPoint() merges that.
    if (startedOnObject && corners.isClick)
        return {};
    m_query.GetRejectHandler().reset(); // of where the window began
    // The user chose an outline instead of the second corner; the click becomes its first point.
    if (status > 0)
        return shape(SelectionWays::outlines().at(status), &from);
    if (status == UDStatus::Value) {
        const int flags = queryFlags(m_input.packet().resultBits | corners.second.resultBits);
        if (m_prompts.emptyClick == EmptyClick::BorderFence)
            searchBorder(corners, flags);
        else
            searchDrawn(m_query, corners, flags, m_mask);
        merge(how, LNSEL_PICK);
    }
    if (status == UDStatus::Null) { // the click had hit nothing
        m_hasRefused = true;
        say(Message::NothingPicked);
    }
    // An abandoned or finished window returns Value, so the next question follows. Only cancelling
    // and device events end the run.
    const bool endsSelection = status == UDStatus::Cancelled || status == UDStatus::DeviceEvent;
    return endsSelection ? status : static_cast<int>(UDStatus::Value);
}

// Searches at the point first, then decides whether the click was meant to begin a window. Only if
// it wasn't is the result of the click merged.
int SelectionRun::pickedPoint(const ZrGePoint3d& picked)
{
    const PickMerge how = howToMerge();
    m_query.SetSelected(&m_set, how != PickMerge::Remove); // Shift may be held only now
    const bool isTouch = m_input.packet().resultBits & InputResult::Touch;
    const int flags = queryFlags(m_input.packet().resultBits);
    if (m_input.packet().resultBits & PickKey::Which) {
        m_query.DoWhichPick(picked, flags, m_mask);
        if (m_watcher.isDestroyed())
            return UDStatus::Cancelled;
        merge(how, LNSEL_PICK_ALL);
        return UDStatus::Value;
    }
    // A refused object counts as being under the pointer, though it leaves the result empty.
    const bool isTaken = !m_query.DoPick(LocalPoint::ofNumbers(picked), flags, m_mask, isTouch).is_empty(),
               isOnObject = isTaken || m_query.GetRejectHandler().refusals() > 0;
    // On empty ground m_beginsWindows is enough; on an object the stricter conditions of
    // drawsFrom() apply.
    if (isOnObject ? drawsFrom(isTaken) : m_beginsWindows)
        if (const std::optional<int> drawn = impliedWindow(picked, isOnObject))
            return *drawn;
    if (m_input.packet().resultBits & PickKey::Part)
        noteCtrlPick(m_query.GetSelectionSet(), m_set);
    merge(how, LNSEL_PICK);
    return UDStatus::Value;
}

// Asks for the corners of a fence or polygon, beginning with first if there is one, and searches
// along them. Here Null is the good end: the outline is finished. Any other status goes straight
// back to the caller.
int SelectionRun::shape(SelectionWay way, const ZrGePoint3d* first, int mostCorners)
{
    std::vector<ZrGePoint3d> corners;
    if (first)
        corners.push_back(*first);
    ZrSelectionPreviewEnabler preview(m_preview, previewMode(LNSEL_FENCE, m_removes));
    if (const int status =
            askOutline(m_input, m_watcher, way, corners, preview.follower(), &way, mostCorners);
        status != UDStatus::Null)
        return status;
    preview.endPreview();
    // The copy goes through cvltw() for the description of the answer, while the search keeps the
    // corners as entered.
    m_points = corners;
    for (ZrGePoint3d& corner : m_points)
        cvltw(corner.data(), corner.data());
    searchOutline(m_query, way, corners, queryFlags(), m_mask);
    mergeAnswer(way == SelectionWay::Fence           ? LNSEL_FENCE
                : way == SelectionWay::WindowPolygon ? LNSEL_WPOLYGON
                                                     : LNSEL_CPOLYGON);
    return UDStatus::Value;
}
