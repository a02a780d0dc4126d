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

    static CZrLayoutManager* instance();

    void initialize();
    void terminate();

    // Which layout is current. Without a database: the working one.
    Status setCurrentLayout(const wchar_t* name, ZrDbDatabase* database);
    Status setCurrentLayout(const wchar_t* name, bool regenerate, bool cacheOutgoing, ZrDbDatabase* database);
    ZrString getActiveLayoutName(bool allowModel, const ZrDbDatabase* database) const;
    ZrString getActiveTab() const { return getActiveLayoutName(true, nullptr); }
    ZrDbObjectId getActiveLayoutBTRId(const ZrDbDatabase* database = nullptr) const;
    int countLayouts(ZrDbDatabase* database = nullptr) const;
    // Of the current drawing. When the shown one is deleted another comes up.
    Status copyLayout(const wchar_t* from, const wchar_t* to);
    Status deleteLayout(const wchar_t* name);
    // A copy in the current drawing of one that a file has, which is also looked for among the templates.
    // Without a name it keeps its own, or gets one like it that is free.
    Status createLayoutFromTemplate(const wchar_t* newName, ZrDbObjectId& layout, const wchar_t* file,
                                    const wchar_t* name);
    void addReactor(ZrDbLayoutManagerReactor* reactor);
    void removeReactor(ZrDbLayoutManagerReactor* reactor);
    ZrDbLayoutManager* getDbLayoutManager() const;
    void convertLayout(ZrDbDatabase* database);

    void processUndoCode(int code); // one of LayoutChange
    void signalEndUndoCode();

    // Viewports on the sheet.
    ZrDbObjectId getNonRectVPIdFromClipId(ZrDbObjectId clip) const;
    void setDelayedVPUpdate(bool later);
    void doDelayedVPUpdate();
    void freeAllCachedViewports(); // what is kept of a space that isn't seen
    void setLayoutNeedsOcttreeRebuild(bool needed);
    bool layoutNeedsOcttreeRebuild() const;
    void tilemodeSwitchRegen() {}

    void updateCurrentPaper(bool zoom); // the sheet on the screen, after its page setup has changed
    void setupModelOrPaperBackgroundColor();
    ZrDbPlotSettingsValidator* plotSettingsValidator() const;

private:
    bool m_delayedViewportUpdate = false;
};
