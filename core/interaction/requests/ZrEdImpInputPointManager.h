// A document's list of those who watch its input, and the texts and counters that they share.
#pragma once

#include <array>
#include <tuple>
#include <vector>

#include "requests/input_records.h"
#include "requests/ReactorSet.h"
#include "requests/selection_filters.h"
#include "runtime/ZrString.h"

class ZrDbCustomOsnapMode;

class ZrEdImpInputPointManager : public ZrEdInputPointManager
{
public:
    using Status = Zorv::ErrorStatus;

    ZrEdImpInputPointManager();
    ~ZrEdImpInputPointManager() override;
    ZrEdImpInputPointManager(const ZrEdImpInputPointManager&) = delete;
    ZrEdImpInputPointManager& operator=(const ZrEdImpInputPointManager&) = delete;

    void setDocument(ZrApDocument* document) { m_document = document; }
    ZrApDocument* document() const { return m_document; }

    Status registerPointFilter(ZrEdInputPointFilter* filter) override;
    Status revokePointFilter() override;
    ZrEdInputPointFilter* currentPointFilter() const override { return m_pointFilter; }
    Status addPointMonitor(ZrEdInputPointMonitor* monitor) override;
    Status removePointMonitor(ZrEdInputPointMonitor* monitor) override;
    Status addInputContextReactor(ZrEdInputContextReactor* reactor) override;
    Status removeInputContextReactor(ZrEdInputContextReactor* reactor) override;
    Status disableSystemCursorGraphics() override;
    Status enableSystemCursorGraphics() override;
    int systemCursorDisableCount() const override { return m_cursorGraphicsDisabled; }
    Status turnOnForcedPick() override;
    Status turnOffForcedPick() override;
    int forcedPickCount() const override { return m_forcedPicks; }
    bool mouseHasMoved() const override;
    Status turnOnSubentityWindowSelection() override;
    Status turnOffSubentityWindowSelection() override;

    void enableMultiSubentPathSelection(bool enable) { m_multiSubentPathSelection = enable; }
    // Filters of parts; each serves the entities of the classes that it names.
    Status addSubSelectFilter(ZrEdSubSelectFilter* filter);
    Status removeSubSelectFilter(ZrEdSubSelectFilter* filter);
    ZrEdSubSelectFilter* getSubSelectFilter(const ZrDbEntity& entity) const; // null: none
    std::vector<ZrEdSubSelectFilter*> subSelectFilters() const;
    bool hasSubSelectFilters() const { return !m_subSelectFilters.empty(); }
    // Those by which parts are selected, the last one behind.
    std::vector<ZrEdSubSelectFilter*>& activeSubSelectFilters() { return m_activeSubSelectFilters; }

    Status setAllowDuplicateSelection(bool allow);
    bool duplicateSelectionsAllowed() const { return m_duplicateSelections > 0; }
    Status addSSMessageHandler(ZrEdSSMessageHandler* handler);
    Status removeSSMessageHandler(ZrEdSSMessageHandler* handler);
    void sendSSMessageResetNotification();
    void sendSSMessagePrintNotification();

    Status addSSgetFilterInputContextReactor(ZrEdSSGetFilter* filter, int roles);
    Status removeSSgetFilterInputContextReactor(ZrEdSSGetFilter* filter);
    Status addSSgetFilterInputContextReactor(ZrEdSSGetSubSelectFilter* filter);
    Status removeSSgetFilterInputContextReactor(ZrEdSSGetSubSelectFilter* filter);
    std::vector<ZrEdSSGetSubSelectFilter*> getSSGetSubSelectFilters(const ZrDbEntity& entity) const;
    const std::vector<ZrEdSSGetFilter*>& selectionFilters(int role); // one of SelectionFilterRole
    Status enableSpacePicking();
    Status disableSpacePicking();
    bool isSpacePickingEnabled() const { return m_spacePicking > 0; }

    bool hasReactor(ZrEdInputContextReactor* reactor) const { return m_contextReactors.contains(reactor); }
    bool hasContextReactors() const { return !m_contextReactors.isEmpty(); }
    bool hasFiltersOrMonitors() const { return m_pointFilter || !m_monitors.isEmpty(); }
    bool forget(const ZrEdInputPointFilter* filter); // it ends; false: it wasn't the current one
    static int removeFromAllMgrs(ZrEdInputContextReactor* reactor); // how many managers had it
    static int removeFromAllMgrs(ZrEdSSGetFilter* filter);
    static int removeFromAllMgrs(ZrEdSSGetSubSelectFilter* filter);
    static int removeFromAllMgrs(ZrEdSubSelectFilter* filter);

    // Calls the member with the same arguments on every context reactor. A change that one makes to a value
    // reaches those after it, not the sender.
    template <class... Parameters, class... Arguments>
    void sendNotification(void (ZrEdInputContextReactor::*member)(Parameters...),
                          const Arguments&... arguments)
    {
        std::tuple<std::decay_t<Parameters>...> values(arguments...);
        m_contextReactors.visitReactors([&](ZrEdInputContextReactor* reactor) {
            std::apply([&](auto&... value) { (reactor->*member)(value...); }, values);
            return true;
        });
    }

    Status addExtendedInputContextReactor(ZrEdInputContextReactorExtended* reactor);
    Status removeExtendedInputContextReactor(ZrEdInputContextReactorExtended* reactor);
    static int removeFromAllMgrs(ZrEdInputContextReactorExtended* reactor);
    template <class... Parameters, class... Arguments>
    void sendExtendedInputContextNotification(void (ZrEdInputContextReactorExtended::*member)(Parameters...),
                                              const Arguments&... arguments)
    {
        m_extendedReactors.visitReactors([&](ZrEdInputContextReactorExtended* reactor) {
            (reactor->*member)(arguments...);
            return true;
        });
    }

    // The point on its way past filters and monitors. Whoever finds it fills in what he knows.
    InputPointEvent& pointInfo() { return m_pointInfo; }
    void beginPoint();
    bool sendIPNotification(int osnapOverrides = 0,
                            const ZrArray<ZrDbCustomOsnapMode*>* customModes = nullptr); // true: ask again
    // What monitors say about the object on which the pointer rests while nothing runs.
    ZrString sendDelayedTooltipNotification(ZrDbObjectId object);
    void clearDragGraphics(); // what filters and monitors have drawn
    const ZrGePoint3d* filterPoint() const
    {
        return m_filterResult.hasNewPoint() ? &m_filterResult.newPoint() : nullptr;
    }
    bool filterShowsSnap() const { return m_filterResult.displayOsnapGlyph(); }
    bool excludeCurrentEntityFromOsnap(const ZrArray<ZrDbObjectId>& nestedEntity, long long marker);

    // The command line waits for a command, and nothing runs.
    void beginQuiescentState();
    void endQuiescentState();
    bool isQuiescent() const { return m_quiescent; }

    const wchar_t* promptString() const { return m_prompt; }
    void setPromptString(const ZrString& text) { m_prompt = text; }
    const wchar_t* keywordBuffer() const { return m_keyword; }
    void setKeywordBuffer(const wchar_t* text) { m_keyword = text; }

    // The main loop reads a command's name, so a value of a program doesn't belong here.
    int calledFromMainCmdLoop() const { return m_calledFromMainCmdLoop; }
    void setCalledFromMainCmdLoop(int value) { m_calledFromMainCmdLoop = value; }

    const SSet* currentSelectionSet() const { return m_currentSelectionSet; } // that is being made; or null
    void setCurrentSelectionSet(const SSet* set) { m_currentSelectionSet = set; }

    // An input-point filter wants the point asked again.
    bool retry() const { return m_filterResult.retry(); }
    void setRetry(bool retry) { m_filterResult.setRetry(retry); }

private:
    ZrEdInputPointFilter* m_pointFilter = nullptr;
    ReactorSet<ZrEdInputPointMonitor*> m_monitors;
    ReactorSet<ZrEdInputContextReactor*> m_contextReactors;
    ReactorSet<ZrEdInputContextReactorExtended*> m_extendedReactors;
    ZrApDocument* m_document = nullptr;
    InputPointEvent m_pointInfo;
    ZrEdInputPointFilterResult m_filterResult;
    std::uint64_t m_dragSegment = 0; // of the display

    int m_cursorGraphicsDisabled = 0;
    int m_forcedPicks = 0;
    int m_subentWindowSelection = 0;
    int m_duplicateSelections = 0;
    int m_spacePicking = 0;
    bool m_multiSubentPathSelection = false;

    ZrString m_prompt;
    ZrString m_keyword;
    int m_calledFromMainCmdLoop = 0;
    bool m_quiescent = false;

    const SSet* m_currentSelectionSet = nullptr;

    std::vector<ZrEdSSGetFilter*> m_addRemoveFilters;
    std::vector<ZrEdSSGetFilter*> m_endFilters;
    std::vector<ZrEdSSGetFilter*> m_rolloverFilters;
    std::vector<ZrEdSSGetFilter*> m_previewFilters;
    std::vector<ZrEdSSMessageHandler*> m_messageHandlers;

    // With the classes that each named when it came.
    template <class Filter> struct WithClasses {
        Filter* filter;
        RxClasses classes;
    };
    std::vector<WithClasses<ZrEdSubSelectFilter>> m_subSelectFilters;
    std::vector<WithClasses<ZrEdSSGetSubSelectFilter>> m_ssgetSubSelectFilters;
    std::vector<ZrEdSubSelectFilter*> m_activeSubSelectFilters;

    std::array<std::vector<ZrEdSSGetFilter*>*, 4> filterLists();
};

ZrEdImpInputPointManager* currentInputPointManager(); // null without a document
