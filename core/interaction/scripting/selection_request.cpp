/*
 * Turns a program's selection request into a prompt, a pick at a point or a search of the drawing,
 * and stores what is found as a named set and as the previous selection. zredSSGet checks the
 * arguments and reads mode and filter, makeRequest joins options and overrides into flags, and
 * select chooses the route. Callbacks and override bits are kept between requests, so they act on
 * all later ones until they are set again.
 */
#include "scripting/selection_request.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/group_lists.h"
#include "input/CZrGetUserInput.h"
#include "notices/ZrEditorImp.h"
#include "requests/keyword_text.h"
#include "requests/meant_places.h"
#include "requests/prompts.h"
#include "scripting/message_names.h"
#include "scripting/private/entity_names.h"
#include "scripting/private/selection_mode.h"
#include "scripting/seen_changes.h"
#include "scripting/selection_sets.h"
#include "selected/document_selections.h"
#include "selection/selection_filter.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/list_errors.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

namespace
{

int overrides = 0;
SelectionCallback keywordCallback = nullptr, otherCallback = nullptr;

// Bits without a row here have no effect.
constexpr struct {
    int bit;
    int flag;
} overrideRows[] = {{2, SelectionFlag::AllowsDuplicates},
                    {4, SelectionFlag::Nested},
                    {16, SelectionFlag::Single},
                    {128, SelectionFlag::OffersParts},
                    {0x800, SelectionFlag::ThroughViewports}};

// A letter can set flags, reject bits or neither. `$` and `K` have no row because they tell what
// the arguments are, and are asked for directly.
constexpr struct {
    wchar_t option;
    int flags, rejects;
} optionRows[] = {{L'D', SelectionFlag::AllowsDuplicates, 0},
                  {L'N', SelectionFlag::Nested, 0},
                  {L'S', SelectionFlag::Single, 0},
                  {L'E', SelectionFlag::NoWindowByPick, 0},
                  {L'T', SelectionFlag::ThroughViewports, 0},
                  {L'A', SelectionFlag::InSpace, 0},
                  {L'U', SelectionFlag::OffersParts, 0},
                  {L'V', SelectionFlag::TakesParts, 0},
                  {L'L', 0, RejectBit::LockedLayer},
                  {L'C', 0, RejectBit::OtherSpace},
                  {L'P', 0, RejectBit::SheetViewport},
                  {L'R', 0, RejectBit::OutsideWorkSet | RejectBit::OutsideArrayEdit}};

ZrGePoint3d toLocal(const double* point)
{
    ZrGePoint3d local;
    cvutl(point, local.data());
    return local;
}

// In local coordinates. False: one of the items is no point.
bool readOutline(const resbuf* list, std::vector<ZrGePoint3d>& outline)
{
    // A missing list is read as an empty outline; the caller's count of corners then turns it
    // down.
    for (; list; list = list->next) {
        if (list->restype != RTPOINT && list->restype != RT3DPOINT)
            return false;
        const double* const given = list->value.pointValue;
        // A flat point gets its height from ELEVATION, and its third number is not read.
        const double point[3] = {given[0], given[1],
                                 list->restype == RTPOINT ? getSysVarReal(L"ELEVATION") : given[2]};
        outline.push_back(toLocal(point));
    }
    return true;
}

// What the two pointers lead to depends on the mode: points, a list of points, prompt texts or
// keywords. Nothing checks the type, so point() may be used only after the mode has been looked
// at.
struct Request {
    SelectionMode mode;
    const void *first, *second;
    int flags;   // SelectionFlag
    int rejects; // RejectBit

    const double* point(const void* place) const { return static_cast<const double*>(place); }
};

Request makeRequest(const SelectionMode& mode, const void* first, const void* second, bool isFiltered)
{
    Request request{mode, first, second, SelectionFlag::KeepsMenuItem, isFiltered ? RejectBit::Filter : 0};
    for (const auto& row : optionRows)
        if (mode.has(row.option)) {
            request.flags |= row.flags;
            request.rejects |= row.rejects;
        }
    // Overrides only add flags; they can't take away what the mode has asked for.
    for (const auto& row : overrideRows)
        request.flags |= overrides & row.bit ? row.flag : 0;
    return request;
}

// Translates what a program's callback answers into what the prompt does next. Only a list that
// begins with neither a short number nor a text can give objects.
WordAnswer ssgetback(SelectionCallback callback, const ZrString& word, SSet& given)
{
    const ValueList answer(callback(word.c_str()));
    if (!answer)
        return WordAnswer::AsksAgain;
    // Of the numbers only -1 ends the selection; the others ask again.
    if (answer->restype == RTSHORT)
        return answer->value.shortValue == -1 ? WordAnswer::Ends : WordAnswer::AsksAgain;
    if (answer->restype == RTSTR) {
        prompt(ZrString(L"\n") + answer->value.stringValue);
        return WordAnswer::AsksAgain;
    }
    // Reading stops at the first item that names neither an object nor a set, and what was
    // gathered before it stays. A set that isn't found is passed over.
    for (const resbuf* item = answer.get(); item; item = item->next) {
        if (item->restype == RTENAME)
            given.add(drawnEntity(&item->value.nameValue));
        else if (item->restype != RTPICKS)
            break;
        else if (const SSet* const set = findSelectionSet(&item->value.nameValue))
            given.plus(*set);
    }
    // An object may be named by itself and also belong to a set in the same list.
    given.make_unique();
    return WordAnswer::Gives;
}

HearWord hearing(SelectionCallback callback)
{
    // An empty function stands for nobody listening.
    if (!callback)
        return {};
    // The callback is copied, so replacing it during a prompt takes effect only with the next
    // request.
    return [callback](const ZrString& word, SSet& given) { return ssgetback(callback, word, given); };
}

int refuse(unsigned message)
{
    zrdbFail(rcCoreMsg(message).c_str());
    return ListStatus::Error;
}

// At the prompt that commands use.
int ask(const Request& request, SSet& found, ZrSelectionPreview* preview)
{
    ZrEntitySelectorPrompts prompts;
    prompts.modeString = request.mode.waysLeftOut();
    // select comes here with a first argument only if the mode has `$`, so it is an array of two
    // texts. Either may be null and then leaves just the line break.
    if (request.first) {
        const auto* const texts = static_cast<const wchar_t* const*>(request.first);
        prompts.addPrompt = ZrString(L"\n") + (texts[0] ? texts[0] : L"");
        prompts.removePrompt = ZrString(L"\n") + (texts[1] ? texts[1] : L"");
    }
    if (request.second)
        prompts.keywords = static_cast<const wchar_t*>(request.second);
    prompts.onKeyword = hearing(keywordCallback);
    prompts.onText = hearing(otherCallback);
    ZrEntitySelector selector;
    selector.MakeSelectionSet(found, request.flags, request.rejects, prompts, preview);
    // An empty selection still counts as Normal here; zredSSGet makes an error of it.
    switch (selector.promptStatus()) {
    case Zorv::eCancel: return ListStatus::Cancelled;
    case Zorv::eModeless: return ListStatus::Interrupted;
    default: return ListStatus::Normal;
    }
}

int searchOutline(const Request& request, ZrQueryEntity& query)
{
    const ZrString& method = request.mode.methods;
    const bool isFence = method == L"F";
    std::vector<ZrGePoint3d> corners;
    if (!readOutline(static_cast<const resbuf*>(request.first), corners))
        return refuse(Message::NoPointInList);
    // A fence needs two corners to have a length, a polygon three to have an area.
    if (corners.size() < (isFence ? 2U : 3U))
        return ListStatus::Error;
    std::vector<ZrGePoint2d> outline(corners.size());
    // The search works on flat places in the view, so the corners are projected first.
    std::ranges::transform(corners, outline.begin(), inPicture);
    const int flags = QueryFlag::TopLevel | QueryFlag::Exact;
    if (isFence)
        query.DoFence(outline, flags, request.rejects);
    else if (method == L"WP")
        query.DoWPolygon(outline, flags, request.rejects);
    else
        query.DoCPolygon(outline, flags, request.rejects);
    return ListStatus::Normal;
}

int searchBox(const Request& request, ZrQueryEntity& query)
{
    if (!request.first || !request.second)
        return refuse(Message::WrongPlaces);
    using Search = SSet& (ZrQueryEntity::*)(ZrGePoint2d, ZrGePoint2d, int, int);
    const wchar_t method = request.mode.methods[0];
    // select lets only W, C and B through, so what remains is B.
    const Search search = method == L'W'   ? &ZrQueryEntity::DoWindow
                          : method == L'C' ? &ZrQueryEntity::DoCrossing
                                           : &ZrQueryEntity::DoBox;
    const ZrGePoint3d from = toLocal(request.point(request.first)),
                      to = toLocal(request.point(request.second));
    (query.*search)(inPicture(from), inPicture(to), QueryFlag::TopLevel | QueryFlag::Exact, request.rejects);
    return ListStatus::Normal;
}

int searchAll(const Request& request, ZrQueryEntity& query)
{
    // These ways take no places, and giving one is an error rather than being ignored.
    if (request.first || request.second)
        return refuse(Message::WrongPlaces);
    const int flags = QueryFlag::TopLevel;
    switch (request.mode.methods[0]) {
    case L'L': query.DoLast(flags, request.rejects); break;
    case L'P': query.DoPrevious(flags, request.rejects); break;
    case L'I': query.DoImplied(flags, request.rejects); break;
    // A and X differ only in the last argument.
    case L'A': query.DoAll(flags, request.rejects, false); break;
    default: query.DoAll(flags, request.rejects, true); break;
    }
    return ListStatus::Normal;
}

int select(const Request& request, SSet& found, ZrSelectionPreview* preview)
{
    const ZrString& method = request.mode.methods;
    // A first argument means a point to pick at when there is no way or the mode asks the user, as
    // with null or "_:S". With `$` it holds prompts instead, and the user is asked.
    const bool isPick =
        request.first && !request.mode.has(L'$') && (method.empty() || request.mode.asksTheUser());
    if (!isPick && (method.empty() || request.mode.asksTheUser())) {
        // The user must see the current state before choosing; a search by program below needs
        // only the followers settled, not drawn.
        zr::showChanges();
        return ask(request, found, preview);
    }
    zr::settleChanges();
    DocumentSelections& selections = *documentSelections();
    // Counted up for the length of the search and down again on every return.
    const ZrScopeGuard automated([&] { ++selections.madeByPrograms; }, [&] { --selections.madeByPrograms; });
    ZrQueryEntity query;
    int status = ListStatus::Error;
    if (isPick) {
        // Has to live until DoPick is done, hence its place in this block.
        const PlaceOfProgram place;
        // Nested objects need their nesting recorded by the query.
        const int nesting = request.flags & SelectionFlag::Nested ? QueryFlag::RecordsNesting : 0;
        const int through = request.flags & SelectionFlag::ThroughViewports ? QueryFlag::ThroughViewports : 0;
        query.DoPick(LocalPoint::ofNumbers(toLocal(request.point(request.first))),
                     QueryFlag::TopLevel | nesting | through, request.rejects);
        status = ListStatus::Normal;
    } else if (method == L"F" || method == L"WP" || method == L"CP") {
        status = searchOutline(request, query);
    } else if (method == L"W" || method == L"C" || method == L"B") {
        status = searchBox(request, query);
    } else if (method.size() == 1 && ZrString(L"LPIAX").find(method[0]) != ZrString::npos) {
        // The length is tested because only the first character is looked up: "LP" would otherwise
        // pass as "L". Ways that fit no branch leave the status at Error.
        status = searchAll(request, query);
    }
    found = query.GetSelectionSet();
    return status;
}

// While something follows the pointer there is no second prompt, but a program may look what lies at a place.
bool isAllowedInDrag(const wchar_t* mode, const void* first)
{
    // The whole text is compared, without regard to case, so the same options in another order are
    // not allowed.
    return first && mode && ZrString(mode).equalsNoCase(L"_:E:N:T");
}

bool isForbiddenWord(const wchar_t* mode)
{
    // Words without an underscore are refused only while global names are wanted; a null mode
    // passes.
    return mode && *mode != L'_' && wantsGlobalNames();
}

} // namespace

// An unreadable mode and a state in which nothing can be selected are Rejected, while wrong
// arguments and an empty result are errors. `result` gets a name only after something has been
// found.
int zredSSGet(const wchar_t* mode, const void* first, const void* second, const resbuf* filterList,
              zds_name* result, ZrSelectionPreview* preview)
{
    const ZrEditorImp* const editor = ZrEditorImp::zrEditorObj();
    if (!editor || !editor->isEditorReady() || !documentSelections() || !GetCurVP() || !result ||
        (GetDocGlobals()->GetIsDragging() && !isAllowedInDrag(mode, first)))
        return ListStatus::Rejected;
    if (isForbiddenWord(mode)) {
        zrdbFail(ZrString::format(rcCoreMsg(Message::WordNotGlobal), mode).c_str());
        return ListStatus::Error;
    }
    // Null and an empty text are the same mode.
    const std::optional<SelectionMode> read = readSelectionMode(mode ? mode : L"");
    if (!read) {
        failed(ListError::UnknownMode);
        return ListStatus::Rejected;
    }
    // For a mode that asks the user, the second argument can only be keywords, so it needs `K`.
    if (read->asksTheUser() && second && !read->has(L'K'))
        return ListStatus::Error;
    SelectionFilter filter;
    if (const SelectionFilter::Error error = filter.read(filterList); error != SelectionFilter::Error::None) {
        return failed(static_cast<int>(error));
    }

    SSet found;
    int status = ListStatus::Error;
    {
        // The filter is in force only inside this block, and ends before the sets are stored.
        const ActiveSelectionFilter active(filter.isEmpty() ? nullptr : &filter);
        status = select(makeRequest(*read, first, second, !filter.isEmpty()), found, preview);
    }
    const bool isAnswered = status == ListStatus::Normal || status == ListStatus::Interrupted;
    // The selections are asked for again because the drawing may have gone during a prompt. Normal
    // with nothing found becomes Error; Cancelled and Interrupted stay as they are.
    if (!isAnswered || found.is_empty() || !documentSelections())
        return status == ListStatus::Normal ? ListStatus::Error : status;
    // Copied before `found` is moved away below. It is also kept when no new named set can be had.
    documentSelections()->previous = found;
    SSet* const set = newSelectionSet(*result);
    if (set)
        *set = std::move(found);
    return set ? status : ListStatus::Error;
}

int zredSSSetKwordCallbackPtr(SelectionCallback callback)
{
    // Null ends the listening.
    keywordCallback = callback;
    return ListStatus::Normal;
}

int zredSSGetKwordCallbackPtr(SelectionCallback* callback)
{
    *callback = keywordCallback;
    return ListStatus::Normal;
}

int zredSSSetOtherCallbackPtr(SelectionCallback callback)
{
    otherCallback = callback;
    return ListStatus::Normal;
}

int zredSSGetOtherCallbackPtr(SelectionCallback* callback)
{
    *callback = otherCallback;
    return ListStatus::Normal;
}

void zredOverrideSSGetColonOptions(int bits)
{
    // Replaces the earlier bits as a whole: 18 allows duplicates and asks for a single answer, and
    // 0 clears them.
    overrides = bits;
}
