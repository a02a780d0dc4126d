// VIEW: views that the drawing keeps by name, and the usual directions to look from.
#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/meant_names.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbUcsPlane.h"
#include "database/ZrDbViewportTableRecord.h"
#include "draftingaids/named_ucs.h"
#include "geometry/classic_vectors.h"
#include "hostui/file_requests.h"
#include "input/message_names.h"
#include "input/symbol_request.h"
#include "layouts/kept_pictures.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "regeneration/hidden_lines.h"
#include "requests/prompts.h"
#include "variables/system_variables.h"
#include "viewports/current_ucs.h"
#include "viewports/perspective.h"
#include "viewports/view_history.h"
#include "viewports/view_setup.h"
#include "viewports/view_state.h"
#include "viewports/viewport_list.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrApViewStateImp.h"
#include "viewports/ZrViewport.h"
#include "views/background_questions.h"
#include "views/message_names.h"
#include "views/style_questions.h"
#include "views/view_directions.h"
#include "views/view_manager.h"
#include "views/zoom.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/view_change.h"
#include "window/view_extents.h"
#include "window/viewport_services.h"

namespace
{
using Record = ZrDbViewTableRecord;

// Each record is open for reading, and only while visit runs, so a visitor mustn't keep the
// reference. One that wants to change or erase records gathers their ids and opens them
// afterwards, as erase() does. Without a table nothing is visited.
template <class Visit> void forEachView(const ZrString& pattern, const Visit& visit)
{
    const ZrDbObjectPointer<ZrDbViewTable> table(curDwg->tableId(SymbolKind::View));
    const ZrString meant = meantNames(pattern, namedIn(curDwg->tableId(SymbolKind::View)));
    for (int i = 0; table && i < table->recordCount(); ++i)
        if (const ZrDbObjectPointer<Record> record(table->idAt(i));
            record && wcmatch(record->getName(), meant, true))
            visit(*record);
}

ZrDbObjectId viewNamed(const ZrString& name)
{
    // The name is compared as a whole, without regard to case, and not used as a pattern;
    // otherwise a wildcard character in it could find another view. Null means that there is none.
    ZrDbObjectId id;
    forEachView(L"*", [&](const Record& each) {
        if (each.getName().equalsNoCase(name))
            id = each.objectId();
    });
    return id;
}

// Null: the drawing can't be changed now.
ZrDbObjectId recordNamed(const ZrString& name)
{
    // An existing record is given back as it is, so saving under its name changes that object and
    // keeps its id.
    ZrDbObjectId id = viewNamed(name);
    if (!id.isNull())
        return id;
    const ZrDbObjectPointer<ZrDbViewTable> table(curDwg->tableId(SymbolKind::View), ZrDb::kForWrite);
    auto* const record = new Record;
    record->setName(name);
    // Until the table has taken the record, it belongs to this function and must be deleted on
    // failure. Afterwards it belongs to the database and is only closed, which it has to be before
    // saveView can open it for writing.
    if (!table || table->add(id, record) != Zorv::eOk) {
        delete record;
        return {};
    }
    record->close();
    return id;
}

// True for a name that is free or may be overwritten. A view of the other space, sheet or model,
// is refused before EXPERT is looked at, so no setting lets a sheet view replace a model view.
bool mayReplace(const ZrString& name)
{
    constexpr int asksNoLonger = 4;
    const ZrDbObjectPointer<Record> there(viewNamed(name));
    if (there && there->isPaperspaceView() != workingInPaperSpace()) {
        sayLine(Message::ViewOfOtherSpace, there->getName());
        return false;
    }
    return !there || getSysVarInt(L"EXPERT") >= asksNoLonger ||
           askYesNo(Message::AskReplaceView, false).is(L"Yes");
}

bool askNewName(ZrString& name)
{
    // An invalid name and a refused replacement both lead to another question. The name may hold a
    // rejected text when this returns false, so callers go by the result and not by the name.
    while (askForName(Message::AskViewName, name).isGiven()) {
        if (!mayBeNewName(name))
            sayLine(Message::ViewNameIsInvalid);
        else if (mayReplace(name))
            return true;
        else if (cancel())
            return false;
    }
    return false;
}

// Fills the record from the view on the screen; a window then replaces only height, width and
// centre, so that direction and the rest still come from the screen. Null keeps the whole view.
void saveView(const ZrString& name, const DisplayRect* window)
{
    const ZrDbObjectPointer<Record> record(recordNamed(name), ZrDb::kForWrite);
    if (!record || zredGetCurrentView(*record) != Zorv::eOk)
        return;
    // UCSVIEW, which askUcs sets, decides here whether the coordinate system is kept with the
    // view.
    record->setUcsAssociatedToView(getSysVarInt(L"UCSVIEW"));
    // The record may be an old one that is being replaced. Its category and layer state belong to
    // the earlier view and would otherwise stay with the new one.
    record->setCategory({});
    ZrViewMgrDlg::dropViewLayerState(*record);
    if (!window)
        return;
    record->setHeight(window->height());
    record->setWidth(window->width());
    record->setCenterPoint(window->centre());
}

// saveView is a function of its own so that the record is closed again on its return, before the
// picture is taken of the view by name.
void save(const ZrString& name, const DisplayRect* window)
{
    saveView(name, window);
    zredCaptureThumbnailForOneView(curDwg, name, true);
}

void saveWindow()
{
    ZrString name;
    // Both questions come before the table is touched: giving up at the name or at the area leaves
    // an existing view of that name as it was.
    if (!askNewName(name))
        return;
    std::optional<DisplayRect> window;
    do
        if (window = askSeenArea(); !window)
            return;
    while ((window->width() == 0 || window->height() == 0) &&
           refuseAndAskAgain(Message::GiveOppositeCorners));
    save(name, &*window);
}

void erase()
{
    ZrString pattern;
    if (!askForName(Message::AskViewsToDelete, pattern).isGiven())
        return;
    // The ids are gathered first because forEachView holds each record open for reading, while
    // erasing needs it open for writing.
    std::vector<ZrDbObjectId> found;
    forEachView(pattern, [&](const Record& each) { found.push_back(each.objectId()); });
    for (const ZrDbObjectId id : found)
        if (const ZrDbObjectPointer<Record> record(id, ZrDb::kForWrite); record) {
            // The layer state is found through the record, so it goes first.
            ZrViewMgrDlg::dropViewLayerState(*record);
            record->erase();
        }
    if (found.empty())
        sayLineOfShortfall(Message::NoSuchView);
}

bool askViewsToList(ZrString& pattern)
{
    return askText(Message::AskViewsToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven();
}

void list()
{
    ZrString pattern;
    if (!askViewsToList(pattern))
        return;
    bool isFirst = true;
    forEachView(pattern, [&](const Record& each) {
        // The heading waits for the first match. If isFirst is still true after the walk, nothing
        // matched, and that is said instead of an empty list.
        if (std::exchange(isFirst, false))
            sayLine(Message::ListOfViews);
        const ZrString space =
            rcCoreMsg(each.isPaperspaceView() ? Message::SheetViewSpace : Message::ModelViewSpace);
        zrutPrintf(L"%-31ls %-8ls %ls\n", each.getName().c_str(), space.c_str(), each.category().c_str());
    });
    if (isFirst)
        sayLineOfShortfall(Message::NoSuchView);
}

// Null: the user gave up, or has typed * where the view that is shown may be meant.
ZrDbObjectId askView(ZrString& name, unsigned question = Message::AskViewName)
{
    // The star has a meaning only for questions other than AskViewName. There it ends the loop
    // with a null id and leaves "*" in name, by which changeBackground tells the shown view from a
    // user who gave up. With AskViewName it is looked up like any other name.
    while (askText(question, name, {.kind = TextKind::Name, .list = list}).isGiven() &&
           (name != L"*" || question == Message::AskViewName)) {
        if (const ZrDbObjectId found = viewNamed(name); !found.isNull())
            return found;
        if (!refuseAndAskAgain(Message::NoSuchView))
            break;
    }
    return {};
}

ZrDbObjectId askView()
{
    ZrString name;
    return askView(name);
}

void restore()
{
    ZrString name;
    const ZrDbObjectId view = askView(name);
    if (view.isNull())
        return;
    // The name is selected only once the view has really been restored, so a failure leaves the
    // earlier selection.
    if (zredRestoreCurrentView(view) != Zorv::eOk)
        sayLine(Message::ViewIsNotSeenHere);
    else
        ZrApViewStateImp::current()->select(name);
}

void listCategories()
{
    ZrString pattern;
    if (!askViewsToList(pattern))
        return;
    // The set drops repeated categories and sorts the rest. Views without a category add an empty
    // text, which is skipped when printing.
    std::set<ZrString> all;
    forEachView(pattern, [&](const Record& each) { all.insert(each.category()); });
    for (const ZrString& each : all)
        if (!each.empty())
            zrutPrintf(L"%ls\n", each.c_str());
}

void categorize()
{
    const ZrDbObjectId id = askView();
    // Open for reading during the question, as its list runs through the views with listCategories
    // and opens this record for reading too, which an object open for writing doesn't allow.
    ZrDbObjectPointer<Record> shown(id);
    if (!shown)
        return;
    ZrString category;
    // The star passes although it is no valid name: it stands for no category and is turned into
    // an empty text at the end.
    const auto refusal = [](const ZrString& typed) {
        return typed == L"*" || mayBeNewName(withoutQuotes(typed)) ? FailureText()
                                                                   : Message::ViewNameIsInvalid;
    };
    if (askNameInLine(Message::AskCategory, category,
                      {.byDefault = shown->category(), .list = listCategories, .refusal = refusal})
            .isCancelled())
        return;
    // An object that is open for reading can't be opened for writing through a second pointer, so
    // the first one has to let go before the change.
    shown.close();
    if (const ZrDbObjectPointer<Record> view(id, ZrDb::kForWrite); view)
        view->setCategory(category == L"*" ? ZrString() : category);
}

void keepLayers()
{
    const ZrDbObjectPointer<Record> view(askView(), ZrDb::kForWrite);
    // Without a view there is no question; the cancelled answer matches neither word and nothing
    // happens.
    const Answer answer = view ? askWord(Message::AskViewLayers) : Answer::cancelled();
    if (answer.is(L"Save"))
        ZrViewMgrDlg::saveViewLayerState(*view);
    else if (answer.is(L"Delete"))
        ZrViewMgrDlg::dropViewLayerState(*view);
}

// Changes only the variable. Views that exist keep what they have; saveView reads the value at the
// next save.
void askUcs()
{
    const Answer keepsUcs = askYesNo(Message::AskViewUcs, getSysVarInt(L"UCSVIEW"));
    if (!keepsUcs.isCancelled())
        setSysVarInt(L"UCSVIEW", keepsUcs.is(L"Yes"));
}

void changeBackground()
{
    ZrString name;
    const ZrDbObjectId id = askView(name, Message::AskShownView);
    // A null id alone doesn't mean giving up: with "*" it means the view on the screen, and the
    // code goes on with an empty record pointer.
    if (id.isNull() && name != L"*")
        return;
    ViewChange change;
    const ZrDbObjectPointer<Record> view(id, ZrDb::kForWrite);
    const auto chosen = askBackground();
    if (!chosen)
        return;
    // A named view only has its record changed, and the screen stays. The change to the shown view
    // is made further down, through ViewChange.
    if (view) {
        view->setBackground(*chosen);
        return;
    }
    change.view.background = *chosen;
    change.show();
    if (!VsUtil::showsBodies(GetCurVP()))
        sayLine(Message::FlatViewHasNoBackground);
}

void changeBoundary()
{
    const ZrDbObjectPointer<Record> view(askView(), ZrDb::kForWrite);
    if (view && !ZrViewMgrDlg::editViewBoundaries(&*view))
        sayLine(Message::ViewIsNotSeenHere);
}

void changeStyle()
{
    const ZrDbObjectPointer<Record> view(askView(), ZrDb::kForWrite);
    // The question begins with the style that the view has, so it must be read before
    // askStyleOfView overwrites it with the answer.
    ZrDbObjectId style = view ? view->visualStyle() : ZrDbObjectId();
    if (!view || !askStyleOfView(style))
        return;
    view->setVisualStyle(style);
    // The render mode is derived from the same style and set along with it, so that the two in the
    // record agree.
    view->setRenderMode(static_cast<int>(shadeModeOf(style)));
}

// False: the user leaves VIEW.
bool changeSettings()
{
    constexpr std::pair<const wchar_t*, void (*)()> settings[] = {{L"Background", changeBackground},
                                                                  {L"bOundary", changeBoundary},
                                                                  {L"Categorize", categorize},
                                                                  {L"Layer", keepLayers},
                                                                  {L"Ucs", askUcs},
                                                                  {L"Visual", changeStyle}};
    do {
        const Answer answer = askWord(Message::AskViewSettings);
        const auto* const setting = answer.rowIn(settings);
        // Enter, which is no setting, leads back to the question of VIEW; any other answer outside
        // the table ends the command. viewCmd goes by this result.
        if (!setting)
            return answer.isNothing();
        setting->second();
    } while (!cancel());
    return false;
}

} // namespace

// The common way to a new direction: out of perspective, turn, twist, fit, and back into
// perspective if it was on and keptModes allows it. right, if given, is the world direction that
// shall run horizontally to the right on the screen; null leaves the twist at zero.
static void look(const ZrGeVector3d& direction, const ZrGeVector3d* right, ViewChange::Pace pace,
                 int keptModes)
{
    if (workingInPaperSpace())
        return sayLine(Message::SheetsAreSeenFromAbove);
    pushview();
    ViewChange change;
    // Has to be read before the next line takes the view out of perspective. With keptModes 0 it
    // is false whatever the view was.
    const bool isInPerspective = change.view.mode & keptModes & ViewMode::Perspective;
    change.view = outOfPerspective(change.view, change.aspectRatio());
    change.view.direction = direction;
    change.view.twist = 0;
    change.view.mode &=
        ~(ViewMode::FrontClipping | ViewMode::BackClipping); // planes that were set for another side
    if (right) {
        // right is projected with the new direction and a twist of zero, so the angle at which it
        // appears is just what has to be turned back. Seen at (1, 1) it rises by 45 degrees, and
        // the twist becomes minus 45 degrees, brought into range by fixangle. With the old twist
        // still in the view the angle would be wrong.
        const ZrGeVector3d seen = ViewProjection(change.view, change.aspectRatio()).toDisplay(*right);
        change.view.twist = fixangle(-std::atan2(seen.y, seen.x));
    }
    fitDrawing(change);
    if (isInPerspective) {
        // Perspective is built from the view that was fitted without it, and changes what fits on
        // the screen, hence the second fitting.
        change.view = intoPerspective(change.view, change.aspectRatio());
        fitDrawing(change);
    }
    change.showUnrecorded(pace);
}

void lookFrom(const ZrGeVector3d& direction, const ZrGeVector3d* right, ViewChange::Pace pace)
{
    look(direction, right, pace, ViewMode::Perspective);
}

// Presets 0 to 5 are the six sides and 6 to 9 the four isometric views. The order of the words in
// viewCmd depends on this number.
constexpr int orthographicPresets = 6;

static ZrDbUcsPlane planeOfPreset(int preset)
{
    ZrDbUcsPlane plane;
    // Adds the preset to the first value of the enumeration, so presets and enumeration must run
    // in the same order: preset 0 is the top and 2, called Front in viewCmd, is kViewTop + 2.
    plane.setOrthographic(false, static_cast<ZrDb::OrthographicView>(ZrDb::kViewTop + preset));
    return plane;
}

// Takes presets from 0 to 9 and doesn't check them. 6, which is SWiso, gives (-1, -1, 1): from the
// southwest and above. The isometric directions aren't of unit length.
ZrGeVector3d directionOfPreset(int preset)
{
    constexpr ZrGeVector3d isometric[] = {{-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}};
    return preset < orthographicPresets ? planeOfPreset(preset).zAxis()
                                        : isometric[preset - orthographicPresets];
}

void showPreset(int preset)
{
    // On a sheet the viewport that was worked in last turns.
    if (workingInPaperSpace() && zredMspace() != Zorv::eOk)
        return say(Message::SheetsAreSeenFromAbove);
    if (activeViewportIsLocked())
        return say(Message::ViewCannotChange);
    ZrApViewStateImp::current()->select(preset);
    lookFrom(directionOfPreset(preset));
    // Only the six sides bring a coordinate system along, and only while UCSORTHO is on; the
    // isometric views leave the user's system alone.
    if (preset >= orthographicPresets || !getSysVarInt(L"UCSORTHO") || workingInPaperSpace())
        return;
    // The same plane gave the direction of the view, so afterwards the user draws in a plane that
    // faces the screen.
    ZrDbUcsPlane plane = planeOfPreset(preset);
    applyUcs(plane, 1, 0, true);
}

void vpointCmd()
{
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    // A copy, since csps will show the world system as soon as useWorldUcs has run.
    const ZrDbUcsPlane usersPlane = *csps;
    const bool isOfWorld = getSysVarInt(L"WORLDVIEW") && !isUcsWorld();
    // Runs on every way out, also when a question is cancelled, and only after lookFrom has used
    // the world system. It refers to the two variables above, which therefore must be declared
    // before it.
    const ZrScopeGuard putBack([&] {
        if (isOfWorld)
            putUcsBack(usersPlane);
    });
    if (isOfWorld) {
        useWorldUcs();
        say(Message::DirectionIsOfWorld);
    }
    LocalPoint from;
    std::optional<ZrGeVector3d> direction;
    const Answer answer = askPoint(Message::AskViewPoint, from);
    // The point is typed in the system in force, and its vector from the origin of that system is
    // the direction. Only the direction counts here: (1, -1, 1) in the world system looks from the
    // southeast and above.
    if (answer.isGiven())
        direction = inWorld(from) - csps->origin();
    else if (answer.isNothing())
        direction = askDirectionOnCompass();
    else if (answer.is(L"Rotate"))
        direction = askDirectionByAngles(GetCurVP()->to_pview().direction, false);
    if (!direction)
        return;
    // The origin itself gives no direction. It is taken as a view straight down the z axis.
    const ZrGeVector3d towardsEye = direction->isZeroLength() ? csps->zAxis() : *direction;
    // For an eye at (0, -1, 0) in the world system this gives (1, 0, 0): seen from the front, x
    // runs to the right and z up.
    ZrGeVector3d right =
        csps->zAxis().crossProduct(towardsEye); // what is up for the user is so on the screen
    // Looking along the z axis makes the first product zero. The y axis then takes over and is up
    // on the screen: from above, x runs to the right, and from below, to the left.
    if (right.isZeroLength())
        right = csps->yAxis().crossProduct(towardsEye);
    // In the world system a twist of zero already has its z axis up, so no vector is needed.
    lookFrom(towardsEye, isUcsWorld() ? nullptr : &right);
}

// Plans have no perspective.
static void lookStraightOn(const ZrDbUcsPlane& plane)
{
    // The x axis of the plane is laid horizontally, which turns the screen with the plane and not
    // just towards it.
    const ZrGeVector3d right = plane.xAxis();
    look(plane.zAxis(), &right, ViewChange::Pace::Gliding, 0);
}

void planCmd()
{
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    const Answer answer = askWord(Message::AskPlan, {.byDefault = L"Current"});
    // A plane made without arguments is the world system. Named starts from a copy of the current
    // one, which setUcs then replaces; if that fails, the command ends and the view stays.
    ZrDbUcsPlane plane = answer.is(L"World") ? ZrDbUcsPlane() : *csps;
    ZrDbObjectId id;
    if (answer.is(L"Named") && (!askNamedUcs(Message::AskPlanName, id) || plane.setUcs(id) != Zorv::eOk))
        return;
    if (answer.isOption())
        lookStraightOn(plane);
}

// Viewports that follow the user's system (UCSFOLLOW).
static void followUcs(const ZrDbUcsPlane& plane)
{
    // The body works with GetCurVP() and not with the iterator, so it counts on each step making
    // another viewport the current one. Locked viewports keep their view even if they are set to
    // follow.
    for (ALLVISWNDSIterHelper each; !each.done(); each.next())
        if (GetCurVP()->settings().view.mode & ViewMode::UcsFollow && !activeViewportIsLocked())
            lookStraightOn(plane);
}

// Its initialization registers followUcs before any command runs; the value itself isn't read.
[[maybe_unused]] static const bool followsUcs = whenUcsChanges(followUcs);

void viewCmd()
{
    if (!GetCurVP())
        return;
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    constexpr std::pair<const wchar_t*, void (*)()> options[] = {
        {L"?", list}, {L"Delete", erase}, {L"Restore", restore}, {L"Ucs", askUcs}, {L"Window", saveWindow}};
    // The place in this list is the number of the preset, so the order must match planeOfPreset
    // and directionOfPreset. NEiso is at 8 and gives the third isometric direction, (1, 1, 1).
    constexpr const wchar_t* presets[] = {L"Top",   L"BOttom", L"Front", L"BAck",  L"Left",
                                          L"RIght", L"SWiso",  L"SEIso", L"NEiso", L"NWiso"};
    // "SE" means them, as they are offered, and not the view from the southeast, which isn't.
    const auto isSettings = [](const Answer& given) {
        return given.is(L"sEttings") || given.is(L"SEttings");
    };
    Answer answer = askWord(Message::AskView);
    // Categorize, LAyer and the settings come back to the question, so that several can be used in
    // one VIEW. The other answers do one thing and end the command.
    for (; answer.is(L"Categorize") || answer.is(L"LAyer") || isSettings(answer);
         answer = askWord(Message::AskView)) {
        if (isSettings(answer) && !changeSettings())
            return;
        if (!isSettings(answer))
            answer.is(L"LAyer") ? keepLayers() : categorize();
        if (cancel())
            return;
    }
    if (const auto* const option = answer.rowIn(options))
        return option->second();
    // Not in the table of options, because it needs arguments: the null window means all of the
    // view that is shown.
    if (answer.is(L"Save")) {
        ZrString name;
        if (askNewName(name))
            save(name, nullptr);
        return;
    }
    // The side replaces the first answer and is then looked up in the same list as a side that was
    // typed at once.
    if (answer.is(L"Orthographic"))
        answer = askWord(Message::AskSide, {.byDefault = L"Top"});
    // A negative place means that the answer is no preset, as after a cancel, and nothing is
    // changed.
    if (const int preset = answer.placeIn(presets); preset >= 0)
        showPreset(preset);
}
