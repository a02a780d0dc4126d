// The layouts of drawings as the editor shows them: which one is current, its sheet, margins and viewports.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrDbLayoutManager;
class ZrDbLayoutManagerReactor;
class ZrDbPlotSettingsValidator;

class CZrLayoutManager
{
public:
    using Status = Zorv::ErrorStatus;

    // What happened to the layouts, for undo.
    enum UndoCode : int {
        kNothing = 0,
        kTabsChanged = 1,
        kSpaceChanged = 2, // written before and after
        kPaperChanged = 3,
        kViewportsUpdateLater = 4,
        kBackgroundChanged = 5,
        kTilesChanged = 6 // written before and after
    };

    static CZrLayoutManager* instance();

    void initialize();
    void terminate();

    // Which layout is current. Without a database: the working one.
    Status setCurrentLayout(const wchar_t* name, ZrDbDatabase* database);
    Status setCurrentLayout(const wchar_t* name, bool regenerate, bool cacheOutgoing, ZrDbDatabase* database);
    Status setCurrentLayoutId(ZrDbObjectId layout);
    ZrString getActiveLayoutName(bool allowModel, const ZrDbDatabase* database) const;
    ZrString getActiveTab() const { return getActiveLayoutName(true, nullptr); }
    ZrDbObjectId getActiveLayoutBTRId(const ZrDbDatabase* database = nullptr) const;
    int countLayouts(ZrDbDatabase* database = nullptr) const;
    // Of the current drawing. When the shown one is deleted another comes up.
    Status copyLayout(const wchar_t* from, const wchar_t* to);
    Status deleteLayout(const wchar_t* name);
    ZrDbLayout* openLayout(ZrDbObjectId layoutOrBlock, int mode); // null: there is none
    void closeLayout(ZrDbLayout* layout);
    void addReactor(ZrDbLayoutManagerReactor* reactor);
    void removeReactor(ZrDbLayoutManagerReactor* reactor);
    ZrDbLayoutManager* getDbLayoutManager() const;
    void convertLayout(ZrDbDatabase* database);
    void sendLayoutSwitched();

    // Follow with umode(UndoMode::LayoutCode, undoCode(), 0, 1).
    void setUndoCode(int code);
    int undoCode() const;
    void processUndoCode();
    void signalEndUndoCode();

    // Viewports on the sheet.
    ZrDbObjectId getNonRectVPIdFromClipId(ZrDbObjectId clip) const;
    void syncViewportBorders() {}
    void setDelayedVPUpdate(bool later);
    void doDelayedVPUpdate();
    void freeCachedViewports(ZrDbLayout*) {}
    void freeAllCachedViewports() {}
    void setLayoutNeedsOcttreeRebuild(bool needed);
    bool layoutNeedsOcttreeRebuild() const;
    void tilemodeSwitchRegen() {}

    // The sheet on the screen.
    void drawCurrentPaper(int) {}
    void updateCurrentPaper(bool) {}
    void setupModelOrPaperBackgroundColor();
    void tidyBackground(ZrViewport*, bool, bool) {}
    void restoreBackground(ZrViewport*, bool) {}
    void updateLayoutTabs() {}
    void deselectAllLayoutTabs() {}
    ZrDbPlotSettingsValidator* plotSettingsValidator() const;

private:
    bool m_delayedViewportUpdate = false;
};
