// VIEW: views that the drawing keeps by name, and the usual directions to look from.
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "commandloop/viewport_services.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbUcsPlane.h"
#include "database/ZrDbViewportTableRecord.h"
#include "draftingaids/named_ucs.h"
#include "geometry/classic_vectors.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/keyword_text.h"
#include "input/message_names.h"
#include "input/prompts.h"
#include "input/symbol_request.h"
#include "layouts/kept_pictures.h"
#include "properties/property_values.h"
#include "regeneration/hidden_lines.h"
#include "variables/system_variables.h"
#include "viewports/current_ucs.h"
#include "viewports/perspective.h"
#include "viewports/view_history.h"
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

namespace
{
enum Option {
    List = 1,
    Categorize,
    Layers,
    Delete,
    Orthographic,
    Restore,
    Save,
    Settings,
    Ucs,
    Window,
    FirstPreset
};

using Record = ZrDbViewTableRecord;

template <class Visit> void forEachView(const ZrString& pattern, const Visit& visit)
{
    const ZrDbObjectPointer<ZrDbViewTable> table(curDwg->tableId(SymbolKind::View));
    for (int i = 0; table && i < table->recordCount(); ++i)
        if (const ZrDbObjectPointer<Record> record(table->idAt(i));
            record && wcmatch(record->getName(), pattern, true))
            visit(*record);
}

ZrDbObjectId viewNamed(const ZrString& name)
{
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
    ZrDbObjectId id = viewNamed(name);
    if (!id.isNull())
        return id;
    const ZrDbObjectPointer<ZrDbViewTable> table(curDwg->tableId(SymbolKind::View), ZrDb::kForWrite);
    auto* const record = new Record;
    record->setName(name);
    if (!table || table->add(id, record) != Zorv::eOk) {
        delete record;
        return {};
    }
    record->close();
    return id;
}

bool mayReplace(const ZrString& name)
{
    constexpr int asksNoLonger = 4;
    const ZrDbObjectPointer<Record> there(viewNamed(name));
    if (there && there->isPaperspaceView() != workingInPaperSpace()) {
        sayLine(Message::ViewOfOtherSpace, there->getName());
        return false;
    }
    return !there || getSysVarInt(L"EXPERT", 0) >= asksNoLonger ||
           yorn(rcCoreMsg(Message::AskReplaceView), 0);
}

bool askNewName(ZrString& name)
{
    while (askText(Message::AskViewName, name) && !name.empty()) {
        if (!mayBeNewName(name))
            sayLine(Message::ViewNameIsInvalid);
        else if (mayReplace(name))
            return true;
        else if (cancel())
            return false;
    }
    return false;
}

void saveView(const ZrString& name, const DisplayRect* window)
{
    const ZrDbObjectPointer<Record> record(recordNamed(name), ZrDb::kForWrite);
    if (!record || zredGetCurrentView(*record) != Zorv::eOk)
        return;
    record->setUcsAssociatedToView(getSysVarInt(L"UCSVIEW", 1));
    record->setCategory({});
    ZrViewMgrDlg::dropViewLayerState(*record);
    if (!window)
        return;
    record->setHeight(window->height());
    record->setWidth(window->width());
    record->setCenterPoint(window->centre());
}

void save(const ZrString& name, const DisplayRect* window)
{
    saveView(name, window);
    zredCaptureThumbnailForOneView(curDwg, name, true);
}

void saveWindow()
{
    ZrString name;
    CZrGetUserInput input;
    PickedWindow picked;
    if (!askNewName(name))
        return;
    do
        if (input.GetWindow(picked) != UDStatus::Value)
            return;
    while ((picked.from.x == picked.to.x || picked.from.y == picked.to.y) &&
           refuseAndAskAgain(Message::GiveOppositeCorners));
    const DisplayRect window{picked.from.x, picked.from.y, picked.to.x, picked.to.y};
    save(name, &window);
}

void erase()
{
    ZrString pattern;
    if (!askText(Message::AskViewsToDelete, pattern) || pattern.empty())
        return;
    std::vector<ZrDbObjectId> found;
    forEachView(pattern, [&](const Record& each) { found.push_back(each.objectId()); });
    for (const ZrDbObjectId id : found)
        if (const ZrDbObjectPointer<Record> record(id, ZrDb::kForWrite); record) {
            ZrViewMgrDlg::dropViewLayerState(*record);
            record->erase();
        }
    if (found.empty())
        sayLine(Message::NoSuchView);
}

void list()
{
    ZrString pattern;
    if (!askText(Message::AskViewsToList, pattern, L"*"))
        return;
    bool isFirst = true;
    forEachView(pattern, [&](const Record& each) {
        if (std::exchange(isFirst, false))
            sayLine(Message::ListOfViews);
        const ZrString space =
            rcCoreMsg(each.isPaperspaceView() ? Message::SheetViewSpace : Message::ModelViewSpace);
        zrutPrintf(L"%-31ls %-8ls %ls\n", each.getName().c_str(), space.c_str(), each.category().c_str());
    });
    if (isFirst)
        sayLine(Message::NoSuchView);
}

// Null: the user gave up, or has typed * where the view that is shown may be meant.
ZrDbObjectId askView(ZrString& name, unsigned question = Message::AskViewName)
{
    while (askText(question, name) && !name.empty() && (name != L"*" || question == Message::AskViewName)) {
        if (asksForList(name))
            list();
        else if (const ZrDbObjectId found = viewNamed(name); !found.isNull())
            return found;
        else
            sayLine(Message::NoSuchView);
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
    if (!view.isNull() && zredRestoreCurrentView(view) != Zorv::eOk)
        sayLine(Message::ViewIsNotSeenHere);
    else if (!view.isNull())
        ZrApViewStateImp::current()->select(name);
}

void categorize()
{
    const ZrDbObjectPointer<Record> view(askView(), ZrDb::kForWrite);
    ZrString category;
    if (view && askText(Message::AskCategory, category, view->category()))
        view->setCategory(category == L"*" ? ZrString() : category);
}

void keepLayers()
{
    enum Answer { Keep = 1, Drop };
    const ZrDbObjectPointer<Record> view(askView(), ZrDb::kForWrite);
    const int answer = view ? askKeyword(Message::AskViewLayers, Message::ViewLayerKeywords) : 0;
    if (answer == Keep)
        ZrViewMgrDlg::saveViewLayerState(*view);
    else if (answer == Drop)
        ZrViewMgrDlg::dropViewLayerState(*view);
}

void askUcs()
{
    const bool keepsUcs = yorn(rcCoreMsg(Message::AskViewUcs), getSysVarInt(L"UCSVIEW", 1));
    if (!cancel())
        setSysVarInt(L"UCSVIEW", keepsUcs);
}

void changeBackground()
{
    ZrString name;
    const ZrDbObjectId id = askView(name, Message::AskShownView);
    if (id.isNull() && name != L"*")
        return;
    ViewChange change;
    const ZrDbObjectPointer<Record> view(id, ZrDb::kForWrite);
    const auto chosen = askBackground();
    if (!chosen)
        return;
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
    const ZrDbObjectId id = askView();
    const ZrDbObjectId style = id.isNull() ? id : askVisualStyle();
    const ZrDbObjectPointer<Record> view(style.isNull() ? style : id, ZrDb::kForWrite);
    if (!view)
        return;
    view->setVisualStyle(style);
    view->setRenderMode(static_cast<int>(shadeModeOf(style)));
}

// False: the user leaves VIEW.
bool changeSettings()
{
    enum Setting { Background = 1, Boundary, Category, LayerSnapshot, UcsOfViews, VisualStyle };
    do
        switch (askKeyword(Message::AskViewSettings, Message::ViewSettingKeywords)) {
        case Background: changeBackground(); break;
        case Boundary: changeBoundary(); break;
        case Category: categorize(); break;
        case LayerSnapshot: keepLayers(); break;
        case UcsOfViews: askUcs(); break;
        case VisualStyle: changeStyle(); break;
        case UDStatus::Null: return true;
        default: return false;
        }
    while (!cancel());
    return false;
}

// Of all that is drawn, before anybody sees it so.
std::optional<DisplayRect> extentsSeenIn(const pview& view)
{
    ZrViewport& viewport = *GetCurVP();
    ViewState before;
    viewport.SaveView(before);
    viewport.settings().view = view;
    viewport.EstablishViewTransform();
    const auto drawn = extentsOfSpace();
    viewport.RestoreView(before);
    return drawn;
}

} // namespace

void lookFrom(const ZrGeVector3d& direction, const ZrGeVector3d* right, ViewChange::Pace pace)
{
    if (workingInPaperSpace())
        return sayLine(Message::SheetsAreSeenFromAbove);
    pushview();
    ViewChange change;
    const bool isInPerspective = change.view.mode & ViewMode::Perspective;
    change.view = outOfPerspective(change.view, change.aspectRatio());
    change.view.direction = direction;
    change.view.twist = 0;
    if (right) {
        const ZrGeVector3d seen = ViewProjection(change.view, change.aspectRatio()).toDisplay(*right);
        change.view.twist = fixangle(-std::atan2(seen.y, seen.x));
    }
    if (const auto drawn = extentsSeenIn(change.view))
        change.fitWithMargin(*drawn);
    if (isInPerspective)
        change.view = intoPerspective(change.view, change.aspectRatio());
    change.showUnrecorded(pace);
}

void showPreset(int preset)
{
    constexpr int orthographic = 6;
    static constexpr ZrGeVector3d isometric[] = {{-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}};
    // On a sheet the viewport that was worked in last turns.
    if (workingInPaperSpace() && zredMspace() != Zorv::eOk)
        return say(Message::SheetsAreSeenFromAbove);
    if (activeViewportIsLocked())
        return say(Message::ViewCannotChange);
    ZrApViewStateImp::current()->select(preset);
    if (preset >= orthographic)
        return lookFrom(isometric[preset - orthographic]);
    ZrDbUcsPlane plane;
    plane.setOrthographic(false, static_cast<ZrDb::OrthographicView>(ZrDb::kViewTop + preset));
    lookFrom(plane.zAxis());
    if (getSysVarInt(L"UCSORTHO", 0) && !workingInPaperSpace())
        apply_cs(plane, 1, 0, true);
}

void vpointCmd()
{
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    constexpr int rotate = 1;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords |
                              InputControl::ThreeDimensionalPoint,
                          rcCoreMsg(Message::ViewPointKeywords));
    input.prompt(rcCoreMsg(Message::AskViewPoint));
    ZrGePoint3d from;
    std::optional<ZrGeVector3d> direction;
    switch (input.GetPoint(from.data())) {
    case UDStatus::Value: direction = inWorld(from.asVector()); break;
    case UDStatus::Null: direction = askDirectionOnCompass(); break;
    case rotate: direction = askDirectionByAngles(GetCurVP()->to_pview().direction, false); break;
    default: break;
    }
    if (direction)
        lookFrom(direction->isZeroLength() ? csps->zAxis() : *direction);
}

static void lookStraightOn(const ZrDbUcsPlane& plane)
{
    const ZrGeVector3d right = plane.xAxis();
    lookFrom(plane.zAxis(), &right);
}

void planCmd()
{
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    constexpr int world = 2, named = 3;
    const int answer = askKeyword(Message::AskPlan, Message::PlanKeywords);
    ZrDbUcsPlane plane = answer == world ? ZrDbUcsPlane() : *csps;
    ZrDbObjectId id;
    if (answer == named && (!askNamedUcs(Message::AskPlanName, id) || plane.setUcs(id) != Zorv::eOk))
        return;
    if (answer > 0 || answer == UDStatus::Null)
        lookStraightOn(plane);
}

// Viewports that follow the user's system (UCSFOLLOW).
static void followUcs(const ZrDbUcsPlane& plane)
{
    for (ALLVISWNDSIterHelper each; !each.done(); each.next())
        if (GetCurVP()->settings().view.mode & ViewMode::UcsFollow && !activeViewportIsLocked())
            lookStraightOn(plane);
}

[[maybe_unused]] static const bool followsUcs = whenUcsChanges(followUcs);

void viewCmd()
{
    if (!GetCurVP())
        return;
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    int option = 0;
    while ((option = askKeyword(Message::AskView, Message::ViewKeywords)) == Categorize || option == Layers ||
           option == Settings) {
        if (option == Settings && !changeSettings())
            return;
        if (option != Settings)
            option == Layers ? keepLayers() : categorize();
        if (cancel())
            return;
    }
    ZrString name;
    switch (option) {
    case List: return list();
    case Delete: return erase();
    case Restore: return restore();
    case Save:
        if (askNewName(name))
            save(name, nullptr);
        return;
    case Ucs: return askUcs();
    case Window: return saveWindow();
    case Orthographic: {
        const int side = askKeyword(Message::AskSide, Message::SideKeywords);
        if (side > 0 || side == UDStatus::Null)
            showPreset(std::max(side, 1) - 1);
        return;
    }
    default:
        if (option >= FirstPreset)
            showPreset(option - FirstPreset);
    }
}
