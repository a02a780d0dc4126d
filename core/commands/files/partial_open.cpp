/*
 * Loads a chosen part of a drawing, at opening or later, by turning the answers of a dialog or the
 * command line into a region and a layer filter for applyPartialOpenFilters. At opening,
 * setUpPartialOpen first leaves the model out; askForPartToOpen later queues askWhatToLoad, which
 * asks and then loads, or closes the drawing if the user gives up. The document's command-line
 * flag carries the request between these steps, so they must run in that order. For a drawing
 * already open in part, partialLoadCmd and partialLoadCli add more through the same helpers.
 */
#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbXrefGraph.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/partial_filters.h"
#include "hostui/drawing_dialogs.h"
#include "hostui/file_requests.h"
#include "input/symbol_request.h"
#include "notices/ZrEditorImp.h"
#include "questions/questions.h"
#include "viewports/view_transforms.h"
#include "viewports/viewport_list.h"

// For a drawing whose original file version is below this, setUpPartialOpen drops the command-line
// request, and the whole drawing stays loaded: 23 is opened whole, 24 in part.
constexpr int firstPartialVersion = 24;

namespace
{

// Lists what there is of a kind, by a pattern that the user types.
void listNames(SymUtil::symEnumType kind, const ZrDbDatabase* drawing, unsigned question, unsigned heading,
               unsigned none)
{
    // A cancelled question returns before the text window opens. The default pattern * lists every
    // name of the kind.
    ZrString pattern;
    if (askText(question, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isCancelled())
        return;
    openTextWindow();
    say(heading);
    constexpr int options = SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo;
    SymUtil::Iterator found(kind, drawing, options, pattern);
    if (found.done())
        say(none);
    for (; !found.done(); found.step())
        aprintf(L"\"%s\"\n", found.recordName());
}

bool askView(const ZrDbDatabase* drawing, ZrDbObjectId& view)
{
    // A ? lists the views and asks again. Any other answer ends the loop, and only a cancelled one
    // gives false; a view that is still null then counts as a valid choice.
    for (;;) {
        const Answer answer = askRecord(Message::AskViewToLoad, SymUtil::kView, view, {.drawing = drawing});
        if (!answer.is(L"?"))
            return !answer.isCancelled();
        listNames(SymUtil::kView, drawing, Message::AskViewsToList, Message::ViewListHead,
                  Message::NoSuchView);
    }
}

bool askLayers(const ZrDbDatabase* drawing, ZrDbLayerFilter& layers, bool& areAll)
{
    const auto list = [&] {
        listNames(SymUtil::kLayer, drawing, Message::AskLayersToList, Message::LayerListHead,
                  Message::NoSuchLayer);
    };
    ZrString pattern;
    if (askText(Message::AskLayersToLoad, pattern, {.kind = TextKind::Name, .list = list}).isCancelled())
        return false;
    constexpr int options = SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo;
    if (!pattern.empty()) {
        SymUtil::Iterator found(SymUtil::kLayer, drawing, options, pattern);
        if (found.done())
            say(Message::NoSuchLayer);
        for (; !found.done(); found.step())
            layers.add(found.recordName());
    }
    // Counted with the same options as the search above, or the two numbers couldn't be compared.
    // Of 12 layers, a pattern that finds 3 gives false and * gives true. An empty pattern adds no
    // layer, so only the geometry of no layer is asked for.
    int count = 0;
    for (SymUtil::Iterator each(SymUtil::kLayer, drawing, options, L"*"); !each.done(); each.step())
        ++count;
    areAll = layers.layerCount() == count;
    return true;
}

bool askReferences(bool& unloads)
{
    const Answer answer = askWord(Message::AskUnloadReferences);
    unloads = answer.is(L"Yes");
    return !answer.isCancelled();
}

// The part of the drawing that lies in a window of the current view.
ZrGiClipBoundary regionOf(const ZrGePoint2d& low, const ZrGePoint2d& high)
{
    // The display's own z axis, turned into world coordinates, gives the normal of the plane in
    // which the region is measured. It is made a unit vector so that the plane's distances keep
    // the drawing's scale.
    double towardsEye[3] = {0, 0, 1};
    cvdtwv(towardsEye);
    ZrGiClipBoundary region;
    region.toPlane =
        ZrGeMatrix3d::worldToPlane(ZrGeVector3d(towardsEye[0], towardsEye[1], towardsEye[2]).normal());
    ZrDbExtents extents;
    // All four corners are converted, not just two: in a turned view the window's sides needn't be
    // parallel to the plane's axes, and two opposite corners could then span too small a box. The
    // result may be larger than the window, never smaller.
    for (const ZrGePoint2d& corner : {low, ZrGePoint2d(high.x, low.y), high, ZrGePoint2d(low.x, high.y)}) {
        double point[3] = {corner.x, corner.y, 0};
        cvdtw(point);
        extents.grow(region.toPlane * ZrGePoint3d(point[0], point[1], point[2]));
    }
    region.points = {{extents.minPoint().x, extents.minPoint().y},
                     {extents.maxPoint().x, extents.maxPoint().y}};
    return region;
}

bool regionOf(ZrDbObjectId view, ZrGiClipBoundary& region)
{
    // When the record can't be opened the region is left as it was. partialLoadCli then stops,
    // while partialLoadCmd and askWhatToLoad load without a limit in space.
    const ZrDbObjectPointer<ZrDbViewTableRecord> record(view);
    if (record)
        region = makeSpatialFilterFromView(*record);
    return record;
}

void unloadReferences(ZrDbDatabase* drawing)
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(drawing, graph);
    // Node 0 of the graph is the drawing itself, so the references start at 1.
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        zrdbUnloadXref(graph.xrefNode(i)->btrId);
}

// A null region sets no limit in space, and null layers set none by layer. An empty layer filter
// is something else: it lets no layer through.
bool load(const ZrGiClipBoundary* region, const ZrDbLayerFilter* layers)
{
    if (applyPartialOpenFilters(curDwg, region, layers) != Zorv::eOk)
        return false;
    ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()->updateTitle(); // it says whether all is there
    return true;
}

} // namespace

int partialOpenCli(ZrDbDatabase* drawing, PartialOpenAnswers& answers)
{
    bool areAllLayers = false;
    if (!askView(drawing, answers.view) || !askLayers(drawing, answers.layers, areAllLayers) ||
        !askReferences(answers.unloadsReferences))
        return 0;
    // Each of the three answers can hold something back, so all of them must agree before the
    // layer filter is dropped. All layers with a named view still gives false.
    answers.loadsEverything = answers.view.isNull() && areAllLayers && !answers.unloadsReferences;
    return 1;
}

int partialLoadCli()
{
    if (!curDwg)
        return 0;
    if (!curDwg->isPartiallyOpened()) {
        say(Message::AllIsLoaded);
        return 0;
    }
    // In a layout's paper space a window would be measured on the paper and not in the model, so
    // only a named view is asked for there.
    bool asksView = !isTileModeOn() && workingInPaperSpace(), areAll = false;
    ZrGePoint2d low, high;
    if (!asksView) {
        const Answer answer = askWindow(low, high, {.question = Message::AskRegionToLoad, .isNeeded = false});
        asksView = answer.is(L"View");
        if (!asksView && !answer.isGiven())
            return 0;
    }
    ZrDbObjectId view;
    ZrDbLayerFilter layers;
    if ((asksView && !askView(curDwg, view)) || !askLayers(curDwg, layers, areAll))
        return 0;
    ZrGiClipBoundary region;
    // There are three cases: a window becomes a region, a named view must yield one or the command
    // stops, and a null view means everywhere, for which no region is passed on.
    if (!asksView)
        region = regionOf(low, high);
    else if (!view.isNull() && !regionOf(view, region))
        return 0;
    const bool isEverywhere = asksView && view.isNull();
    return load(isEverywhere ? nullptr : &region, &layers);
}

int partialLoadCmd()
{
    if (!curDwg || !curDwg->isPartiallyOpened() || !mayShowFileDialog(0))
        return partialLoadCli();
    ZrDbObjectId view;
    ZrDbLayerFilter layers;
    ZrApPartialLoadDialogParams question(curDwg, &layers, &view);
    // A result other than 0 means that the dialog wasn't shown, and the command line asks instead.
    // A dialog that was shown but not accepted ends below without loading.
    if (ZrApHostDialogPartialLoad::instance()->showDialog(&question) != 0)
        return partialLoadCli();
    ZrGiClipBoundary region;
    const bool hasRegion = regionOf(view, region);
    return question.returnCode() == ZrApHostDialogParams::kAccepted &&
           load(hasRegion ? &region : nullptr, question.loadAllLayers() ? nullptr : &layers);
}

ZrGiClipBoundary makeSpatialFilterFromView(const ZrDbAbstractViewTableRecord& view)
{
    ZrGiClipBoundary region;
    region.toPlane = ZrGeMatrix3d::worldToPlane(view.viewDirection());
    const ZrGePoint3d target = region.toPlane * view.target();
    double width = view.width() / 2, height = view.height() / 2;
    if (view.perspectiveEnabled()) { // as wide as at the target
        constexpr double filmOfUnitLens = 12.5;
        // Scales both halves so that the smaller one becomes length * 12.5 / lens, and keeps their
        // proportion. With a length of 100, a lens of 50 and halves of 40 and 30, growth is 25 /
        // 30, which gives about 33.3 and 25.
        const double growth =
            view.viewDirection().length() * filmOfUnitLens / view.lensLength() / std::min(width, height);
        width *= growth;
        height *= growth;
    }
    const double c = std::cos(view.viewTwist()), s = std::sin(view.viewTwist());
    // Half the size of the upright box around the turned view. Halves of 40 and 30 turned by 90
    // degrees reach 30 in x and 40 in y.
    const double reachX = std::abs(width * c) + std::abs(height * s),
                 reachY = std::abs(width * s) + std::abs(height * c);
    // The centre is given in the view's turned axes, so it is turned back before the target is
    // added. With a twist of 90 degrees, (10, 5) becomes (5, -10) from the target.
    const ZrGePoint2d &middle = view.centerPoint(),
                      centre(middle.x * c + middle.y * s + target.x, middle.y * c - middle.x * s + target.y);
    region.points = {{centre.x - reachX, centre.y - reachY}, {centre.x + reachX, centre.y + reachY}};
    region.hasFront = view.frontClipEnabled();
    // Clip distances count from the target along the view direction: a target at 10 and a distance
    // of 5 put the plane at 15. The values are set in any case, and hasFront and hasBack tell
    // whether they count.
    region.front = target.z + view.frontClipDistance();
    region.hasBack = view.backClipEnabled();
    region.back = target.z + view.backClipDistance();
    return region;
}

namespace
{

void closeDrawing(void*)
{
    ZrApDocManager::appContextCloseDocument(zrDocManagerPtr()->mdiActiveDocument());
}

// In the host's dialog, or on the command line.
bool askPart(PartialOpenAnswers& answers)
{
    // The dialog gets pointers into answers and fills in layers and view itself; the other two
    // answers are fetched from it afterwards.
    ZrApPartialOpenDialogParams question(curDwg, &answers.layers, &answers.view);
    if (!mayShowFileDialog(0) || ZrApHostDialogPartialOpen::instance()->showDialog(&question) != 0)
        return partialOpenCli(curDwg, answers);
    answers.unloadsReferences = question.unloadXrefs();
    answers.loadsEverything = question.loadAllLayers();
    return question.returnCode() == ZrApHostDialogParams::kAccepted;
}

// Until now nothing of the model is there.
void askWhatToLoad(void*)
{
    PartialOpenAnswers answers;
    if (!askPart(answers)) {
        // Closing is queued for the application context, because this function still runs in the
        // command context of the document that is to be closed.
        ZrApDocManager::beginExecuteInApplicationContext(closeDrawing, nullptr);
        return;
    }
    if (answers.unloadsReferences)
        unloadReferences(curDwg);
    ZrGiClipBoundary region;
    const bool isEverywhere = answers.view.isNull() || !regionOf(answers.view, region);
    load(isEverywhere ? nullptr : &region, answers.loadsEverything ? nullptr : &answers.layers);
}

} // namespace

void setUpPartialOpen(ZrApDocImpDocument& document, ZrDbDatabase* drawing)
{
    if (!document.GetPartialOpen())
        return;
    // Cleared first, so that one request is handled once, even if a listener to the notice comes
    // back here.
    document.SetPartialOpenInDoc(false);
    ZrEditorImp::zrEditorObj()->sendPartialOpenNotice(drawing);
    if (drawing->originalFileVersion() < firstPartialVersion)
        document.setPartialOpenFromCommandLine(false);
    beginWithoutModel(document, drawing);
}

void beginWithoutModel(const ZrApDocImpDocument& document, ZrDbDatabase* drawing)
{
    if (!document.partialOpenFromCommandLine())
        return; // others choose by a dialog, which no host has yet
    // A filter without any layer keeps the model out until askWhatToLoad applies the real one.
    const ZrDbLayerFilter none;
    applyPartialOpenFilters(drawing, nullptr, &none);
}

void askForPartToOpen(ZrApDocImpDocument& document)
{
    if (!document.partialOpenFromCommandLine())
        return;
    // Cleared before the question is queued, so a second call doesn't ask again.
    document.setPartialOpenFromCommandLine(false);
    ZrApDocManager::beginExecuteInCommandContext(askWhatToLoad, nullptr);
}

Zorv::ErrorStatus EdInit::getLastSavedState(ZrDbDatabase*, ZrDbPartialOpenSavedState*& state, int)
{
    // No state is handed out, so the caller has nothing to close.
    state = nullptr;
    return Zorv::eKeyNotFound;
}
