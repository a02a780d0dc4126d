// The layouts of drawings as the editor shows them: which one is current, its sheet, margins and viewports.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"
#include "viewports/view_scale.h"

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
    // Also one that is open for writing elsewhere. Null: there is none. The last one opened is closed first.
    ZrDbLayout* openLayout(ZrDbObjectId layoutOrBlock, int mode);
    void closeLayout(ZrDbLayout* layout);
    bool layoutIsEmpty(ZrDbObjectId block) const; // but for the viewport of the sheet itself
    bool currentLayoutIsEmpty() const;            // false in the model tab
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
    bool isVpnumClipped(int number, const ZrDbDatabase* database = nullptr) const; // not a rectangle
    // A viewport in space has the border of its entity or of what clips it, or of the one given. True: the
    // border's layer is frozen there.
    bool syncViewportBorders(ZrViewport* viewport, const ZrDbEntity* border = nullptr);
    void syncViewportBorders(); // of all viewports
    void setPaperDefaults();    // grid and snap of the current viewport, on a sheet that is new
    void setDelayedVPUpdate(bool later);
    void doDelayedVPUpdate();
    void freeAllCachedViewports(); // what is kept of a space that isn't seen
    void setLayoutNeedsOcttreeRebuild(bool needed);
    bool layoutNeedsOcttreeRebuild() const;
    void tilemodeSwitchRegen() {}

    // The sheet on the screen. It is drawn with each picture; the limits of paper space follow it.
    void prepareCurrentPaper();         // a layout that never had a sheet gets one
    void updateCurrentPaper(bool zoom); // after its page setup has changed
    void setPLimitsToCurrentPaper();    // unless the user wants to see no paper
    DisplayRect
    getActivePaperMargin() const; // what can be printed, in units of the drawing; empty without a sheet
    void setupModelOrPaperBackgroundColor();
    // Small pictures of the drawing show no grid, and of the sheet neither margins nor shadow. Each call is
    // taken back by one of the other.
    void tidyBackground();
    void restoreBackground();
    bool isBackgroundTidy() const { return m_tidied > 0; }
    void updateLayoutTabs(); // after layouts have come, gone or changed their names
    ZrDbPlotSettingsValidator* plotSettingsValidator() const;

private:
    bool m_delayedViewportUpdate = false;
    int m_tidied = 0;
};

// While it lives, the drawing has its background tidied.
class TidyBackgroundScope
{
public:
    TidyBackgroundScope() { CZrLayoutManager::instance()->tidyBackground(); }
    ~TidyBackgroundScope() { CZrLayoutManager::instance()->restoreBackground(); }
    TidyBackgroundScope(const TidyBackgroundScope&) = delete;
    TidyBackgroundScope& operator=(const TidyBackgroundScope&) = delete;
};
