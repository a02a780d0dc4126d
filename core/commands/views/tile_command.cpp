// VPORTS on the command line: the tiles of model space.
#include "application/current_drawing.h"
#include "application/say.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewportTableRecord.h"
#include "input/symbol_request.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "questions/typed_names.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "variables/system_variables.h"
#include "viewports/message_names.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "views/kept_tiles.h"
#include "views/sheet_command.h"

using mviews::Refusal;

// The table is indexed by the numeric value of the refusal, so its rows must keep the order of the
// enumeration, with an empty text for None at the front. The index isn't checked: a new kind of
// refusal needs its row here at the same place.
FailureText messageOf(Refusal refusal)
{
    constexpr FailureText messages[] = {
        {}, Message::TooManyTiles, Message::TilesTooSmall, Message::TilesDontFit, Message::NoSuchTiles};
    return messages[static_cast<int>(refusal)];
}

namespace
{

template <class Text> void sayBelow(Text text)
{
    aprint(L"\n");
    say(text);
}

// None passes silently, so callers can hand over any result without testing it first.
void report(Refusal refusal)
{
    if (refusal != Refusal::None)
        sayBelow(messageOf(refusal));
}

void split(std::wstring_view arrangement, bool wholeWindow)
{
    // An empty arrangement is how askStack and askArrangement tell that the user chose nothing;
    // the tiles then stay as they are and nothing is reported.
    if (!arrangement.empty())
        report(mviews::split(arrangement, wholeWindow));
}

std::wstring_view askStack()
{
    const Answer side = askWord(Message::AskStackSide, {.byDefault = L"Left"});
    // Only an option yields an arrangement. Right is tested by name and every other option counts
    // as left.
    return !side.isOption()    ? std::wstring_view()
           : side.is(L"Right") ? mviews::stackOnRight
                               : mviews::stackOnLeft;
}

// A click into a tile makes it the current one; Enter takes that. Null: nothing was chosen.
ZrViewport* askTile(unsigned question)
{
    const ViewportQuestion clicksAnswer;
    while (GetCurVP()) {
        ZrString typed;
        const auto read = [](Reading& input) {
            LocalPoint point;
            input.point(point);
        };
        const Answer answer = askByReading(question, read,
                                           {.control = InputControl::NoLimitsCheck,
                                            .extended = InputExtended::NumberIsAnswer,
                                            .text = &typed});
        // The point that was read is dropped. A click and Enter both give windlist, the tile at
        // the head of the list that list() walks.
        if (answer.isGiven() || answer.isNothing())
            return windlist;
        if (!answer.isText())
            return nullptr;
        // Text without leading digits reads as 0 and "3x" reads as 3. A number that findvport
        // doesn't know brings the question back instead of ending the command.
        if (ZrViewport* const tile = findvport(static_cast<int>(std::wcstol(typed, nullptr, 10))))
            return tile;
        sayBelow(Message::NoSuchTile);
    }
    return nullptr;
}

void join()
{
    if (zredNumberOfViewports() < 2)
        return sayBelow(Message::OnlyOneTile);
    // TooMany is only a value to enter the loop with; it is replaced before anything is reported.
    // After a refusal both tiles are asked for again, since either may have been the wrong one.
    for (Refusal refusal = Refusal::TooMany; refusal != Refusal::None;) {
        ZrViewport* const kept = askTile(Message::AskKeptTile);
        // The second question comes only after an answer to the first, so one null test covers
        // giving up at either.
        ZrViewport* const other = kept ? askTile(Message::AskOtherTile) : nullptr;
        if (!other)
            return;
        refusal = mviews::join(*kept, *other);
        report(refusal);
    }
}

void printArea(const ZrGePoint2d& lowerLeft, const ZrGePoint2d& upperRight)
{
    zrutPrintf(L"\n    %.4f,%.4f  %.4f,%.4f", lowerLeft.x, lowerLeft.y, upperRight.x, upperRight.y);
}

// Prints the tiles on the screen with their numbers first, then the kept sets whose names match
// the pattern. The pattern doesn't touch the first part.
void list(const wchar_t* pattern)
{
    sayBelow(Message::TilesInUse);
    for (const ZrViewport* each = windlist; each; each = each->next()) {
        zrutPrintf(L"\n%d", each->windowNumber());
        printArea(each->settings().lowerLeft, each->settings().upperRight);
    }
    // A set is kept as several records of the same name, one for each tile. The name is printed
    // only where it differs from the record before: A, A, B gives A with two areas, then B with
    // one. This counts on records of a set lying next to each other in the table.
    ZrString last;
    const ZrDbObjectPointer<ZrDbViewportTable> table(curDwg->tableId(SymbolKind::Viewport));
    for (int i = 0; table && i < table->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbViewportTableRecord> record(table->idAt(i));
        // The records named activeTiles are left out whatever the pattern says; the tiles in use
        // were listed above from windlist.
        if (!record || record->getName().equalsNoCase(activeTiles) ||
            !wcmatch(record->getName(), pattern, true))
            continue;
        if (record->getName() != last)
            zrutPrintf(L"\n%s", record->getName());
        last = record->getName();
        printArea(record->lowerLeftCorner(), record->upperRightCorner());
    }
    zrutPrintf(L"\n");
}

void listAll()
{
    list(L"*");
}

void listSome()
{
    ZrString pattern;
    if (askText(Message::AskTileSetsToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        list(pattern);
}

// "?" lists what there is.
bool askName(unsigned question, ZrString& name, const ZrString& usual = {})
{
    // An empty usual name means that there is no default, and it has to become nullopt, as an
    // empty text would be offered as a default.
    return askText(question, name,
                   {.byDefault = usual.empty() ? std::nullopt : std::optional(usual),
                    .kind = TextKind::Name,
                    .list = listAll})
        .isGiven();
}
} // namespace

// Comes back with true only for a name that has records, so callers can restore or insert it
// without looking again. A name that isn't found is refused, cleared and asked for anew until the
// user gives up.
bool askKeptTiles(unsigned question, ZrString& name, const ZrString& usual)
{
    while (askName(question, name, usual)) {
        if (!getVpRecsByName(name).empty())
            return true;
        refuseAnswer(Message::NoSuchTiles);
        name.clear();
    }
    return false;
}

namespace
{
void save()
{
    // From this value of EXPERT on, an existing set is replaced without a question.
    constexpr int asksNoLonger = 4;
    ZrString name;
    while (askName(Message::AskTileSetName, name)) {
        if (!mayBeNewName(name)) {
            sayBelow(Message::TileSetNameIsInvalid);
            continue;
        }
        // The tests run from left to right: a free name needs neither EXPERT nor a question. Any
        // answer but Yes leads back to the name, so a set is never overwritten by a mere Enter or
        // cancel here.
        if (getVpRecsByName(name).empty() || getSysVarInt(L"EXPERT") >= asksNoLonger ||
            askYesNo(Message::ReplaceTileSet, false).is(L"Yes")) {
            saveWindsToVpTab(name);
            return;
        }
    }
}

void restore()
{
    ZrString name;
    if (askKeptTiles(Message::AskTileSetName, name, {}))
        report(mviews::restore(name));
}

void erase()
{
    ZrString pattern;
    if (!askName(Message::AskTileSetsToDelete, pattern))
        return;
    // The answer goes on as a pattern and isn't looked up first, so that one answer can delete
    // several sets. A count of zero is told as a shortfall.
    const int count = mviews::deleteSets(pattern);
    count > 0 ? say(Message::TileSetsAreDeleted, count)
              : sayShortfall(FailureText{Message::TileSetsAreDeleted}, count);
}
} // namespace

// Four pieces have a single arrangement and need no question; any number but 2 and 4 is treated as
// three. The result is empty when the answer is in no row, which split() takes as nothing to do.
std::wstring_view mviews::askArrangement(int pieces)
{
    static constexpr std::pair<const wchar_t*, std::wstring_view> two[] = {{L"Horizontal", stacked},
                                                                           {L"Vertical", sideBySide}};
    static constexpr std::pair<const wchar_t*, std::wstring_view> three[] = {
        {L"Horizontal", inRows}, {L"Vertical", inColumns}, {L"Above", largeAbove},
        {L"Below", largeBelow},  {L"Left", largeLeft},     {L"Right", largeRight}};
    if (pieces == 4)
        return quarters;
    const Answer answer = pieces == 2 ? askWord(Message::AskHalves, {.byDefault = L"Vertical"})
                                      : askWord(Message::AskThirds, {.byDefault = L"Right"});
    // The rows must be those of the question that was asked, because Horizontal and Vertical are
    // in both tables with different arrangements: Horizontal is stacked for two and inRows for
    // three.
    const auto* const chosen = pieces == 2 ? answer.rowIn(two) : answer.rowIn(three);
    return chosen ? chosen->second : std::wstring_view();
}

void tilesCmd()
{
    constexpr std::pair<const wchar_t*, void (*)()> options[] = {{L"Save", save},
                                                                 {L"Restore", restore},
                                                                 {L"Delete", erase},
                                                                 {L"Join", join},
                                                                 {L"SIngle", [] { mviews::single(); }},
                                                                 {L"?", listSome},
                                                                 {L"Toggle", [] { mviews::toggle(); }}};
    constexpr std::pair<const wchar_t*, int> pieces[] = {{L"2", 2}, {L"3", 3}, {L"4", 4}};
    // wholeWindow outlives a round of the loop: MOde sets it and the main question comes again,
    // while the other choices end the command. MOde, Display, 3, Right thus ends in
    // split(largeRight, true). Without MOde it is false.
    for (bool wholeWindow = false;;) {
        const Answer answer = askWord(Message::AskTiles, {.byDefault = L"3"});
        if (const auto* const option = answer.rowIn(options))
            return option->second();
        if (const auto* const count = answer.rowIn(pieces))
            return split(mviews::askArrangement(count->second), wholeWindow);
        if (answer.is(L"STack"))
            return split(askStack(), wholeWindow);
        const Answer what =
            answer.is(L"MOde") ? askWord(Message::AskWhatIsSplit, {.byDefault = L"Display"}) : answer;
        // Whatever isn't an option, here or at the question of MOde, ends the command without a
        // split.
        if (!what.isOption())
            return;
        wholeWindow = what.is(L"Display");
    }
}
