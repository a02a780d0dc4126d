/*
 * Decides which colour property applies to a view and brings the screen up to date when colours,
 * or what is shown, have changed. viewKind sorts a view into one of four kinds, and the
 * getPropIdFor functions pick a property by that kind. updateShownColours compares the present
 * state with the one kept from its last call: a change of settings renews every document, while a
 * mere change of view renews only the current one. followTheme rewrites the settings themselves
 * when COLORTHEME changes.
 */
#include "window/shown_colours.h"

#include <utility>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrRegenGlobals.h"
#include "commandline/command_line.h"
#include "database/ZrDbDatabase.h"
#include "documents/CContextSwitch.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/ZrEditorImp.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regenerate.h"
#include "regeneration/space_segments.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "window/viewport_label.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

using namespace InterfaceColour;

namespace
{
// Without a view, the current globals are used; the result can be null.
const ZrRegenGlobals* regenGlobalsOf(const ZrApView* view)
{
    const ZrApViewImp* const imp = view ? ZrApViewImp::getImp(view) : nullptr;
    return imp ? imp->GetViewsRegenGlobals() : GetRegenGlobals();
}

bool isViewportMaximized(const ZrApView* view)
{
    const ZrRegenGlobals* const regen = regenGlobalsOf(view);
    return regen && regen->maximizedViewport();
}

// Filled by position in the functions below, so the order of these members matters.
struct Places {
    unsigned model, layout, blockEditor, preview;
};

unsigned choose(const ZrApView* view, const Places& places)
{
    switch (viewKind(view)) {
    case ViewKind::Layout: return places.layout;
    case ViewKind::BlockEditor: return places.blockEditor;
    case ViewKind::PlotPreview: return places.preview;
    default: return places.model;
    }
}
} // namespace

ViewKind viewKind(const ZrApView* view)
{
    // The order of the tests decides: a preview wins over the block editor, and that over model
    // and layout. Without a document the answer is Model, unless one of the first two applies.
    if (inPlotPreview())
        return ViewKind::PlotPreview;
    const ZrApDocManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocument* const document = view        ? view->document()
                                         : documents ? documents->curDocument()
                                                     : nullptr;
    if ((document && zredIsDocumentInBlockEditor(document)) ||
        ZrRxVariablesDictionary::getBool(L"BLOCKTESTWINDOW"))
        return ViewKind::BlockEditor;
    const ZrDbDatabase* const drawing = document ? document->database() : nullptr;
    // A maximized viewport counts as Model although the drawing is in a layout.
    return drawing && !drawing->tilemode() && !isViewportMaximized(view) ? ViewKind::Layout : ViewKind::Model;
}

unsigned getPropIdForGfxBkColor(const ZrApView* view)
{
    return choose(view, {ModelBackground, LayoutBackground, BlockEditorBackground, PreviewBackground});
}
unsigned getPropIdForCrossHairColor(const ZrApView* view)
{
    // Only the background has a property for the preview; crosshair, tracking and snap markers use
    // that of the model there.
    return choose(view, {ModelCrosshair, LayoutCrosshair, BlockEditorCrosshair, ModelCrosshair});
}
unsigned getPropIdForATrackVecColor(const ZrApView* view)
{
    return choose(view, {ModelTracking, LayoutTracking, BlockEditorTracking, ModelTracking});
}
unsigned getPropIdForSnapMarkerColor(const ZrApView* view)
{
    return choose(view, {ModelSnapMarker, LayoutSnapMarker, BlockEditorSnapMarker, ModelSnapMarker});
}
unsigned getPropIdForTabBkColor(const ZrApView* view)
{
    // Differs from the background of the view only for a maximized viewport: viewKind can call
    // that Model, but its tab keeps the colour of layouts.
    return isViewportMaximized(view) ? LayoutBackground : getPropIdForGfxBkColor(view);
}
unsigned getPropIdForTabCrossHairColor(const ZrApView* view)
{
    return isViewportMaximized(view) ? LayoutCrosshair : getPropIdForCrossHairColor(view);
}

namespace
{
// What the colours on the screen depend on, apart from the settings. The drawing serves for
// comparison only.
struct Shown {
    const ZrDbDatabase* drawing = nullptr;
    ViewKind mode = ViewKind::Model;
    bool isFilled = false; // by a viewport of the layout
    bool operator==(const Shown&) const = default;
};

// What is pale has been mixed with the background.
void mixAnew()
{
    // One flag for each layer, all of them set.
    drawPaleAnew(std::vector<bool>(static_cast<std::size_t>(layerCache().count()), true));
    facesHaveChanged();
}
} // namespace

// On a light ground things of the model have the colors that those of sheets have.
static void followTheme()
{
    enum { Dark, Light };
    // Crosshair, lines of the grid, tracking, marks of snaps, what is dragged: each for the model, for
    // layouts, and for two kinds of views in space.
    constexpr unsigned families[] = {13, 18, 23, 28, 42, 48, 53, 59, 65}, layouts = 1, ofModel[] = {0, 2, 3};
    ZrApColorSettings& colours = *ZrApAppImp::theApp()->getColorSettings();
    const ZrApColorSettings& usual = ZrApColorSettings::defaults();
    const bool isLight = getSysVarInt(L"COLORTHEME") == Light;
    // Values come from the defaults and not from the present settings, so going to light and back
    // to dark ends at the defaults.
    const auto take = [&](unsigned property, unsigned ofLayouts) {
        colours.setDwordProperty(property, usual.getDwordProperty(isLight ? ofLayouts : property));
    };
    for (const unsigned background : {ModelBackground, ParallelBackground})
        take(background, LayoutBackground);
    // For family 13 the properties 13, 15 and 16 take the default of 14 on a light ground, and
    // their own on a dark one. 14 itself is left alone.
    for (const unsigned family : families)
        for (const unsigned view : ofModel)
            take(family + view, family + layouts);
}
// Both are hooked up while the constant is initialised, the second only if the first returned
// true.
[[maybe_unused]] static const bool followsTheme =
    whenVariableChanges(L"COLORTHEME", followTheme) && userWillLook.follow([] { updateShownColours(); });

bool updateShownColours()
{
    static Shown last;
    ColorSettingsReactor& changes = *ZrApAppImp::theApp()->GetColorSettingsReactor();
    // Has to be read before the reset, which makes the next call see only newer changes.
    const bool hasAnyChanged = changes.dirty();
    changes.reset();
    // The state is stored on both paths, so that after a change of settings the next call doesn't
    // take the same view for a new one.
    const Shown now{drawingOfCurrentDocument(), viewKind(), isViewportMaximized(nullptr)},
        before = std::exchange(last, now);
    if (!hasAnyChanged) {
        if (ZrApViewImp* const view = before != now ? ZrApViewImp::getImp(curView()) : nullptr)
            view->UpdateColors();
        // Needed when a viewport of the same drawing was maximized or restored.
        if (before.drawing == now.drawing && before.isFilled != now.isFilled)
            mixAnew(); // other layouts and the model are regenerated
        return true;
    }

    // Settings hold for all documents, so each one that has a view is renewed, not just the
    // current one.
    const auto documents = ZrApDocImpManager::zrDocMgrObj()->documents();
    for (const ZrApDocImpDocument* const document : documents)
        if (ZrApViewImp* const view = document->viewImp())
            view->UpdateColors();
    const ZrArray<IZrApCommandLineWindow*> windows = ZrApCommandLineManager::current()->commandLineWindows();
    for (IZrApCommandLineWindow* const window : windows)
        window->refreshColors();
    ZrApAppImp::theApp()->UpdateColors();
    // Labels and mixed colours belong to a document, so this is done in each in turn.
    inEachDocument([] {
        renewViewportLabel();
        mixAnew();
    });
    // Comes last, so that whoever is told finds views, command lines and labels already renewed.
    ZrEditorImp::zrEditorObj()->sendColorSettingsChanged();
    return true;
}
