// The commands that run in one document, one inside the other.
#pragma once

#include <array>
#include <memory>

#include "runtime/resbuf.h"
#include "throat/command_lookup.h"

struct DocumentActivity;
struct CretinInfo;
struct IUnknown;
class ZrRxGenHand;
class ZrSlContext;
struct RxZDSAppTableEntryType;

// Where a command stands that goes on after its function has returned.
enum CoroutineState : int {
    RunsAsSubroutine = 1,
    HasQueuedTokens = 2,
    CallbackRuns = 4,
    CallbackReturned = 8,
};

enum class SubroutineTransitionState { None, Starts, Ended };

class CommandStackItem
{
public:
    CommandStackItem();
    ~CommandStackItem();
    CommandStackItem(const CommandStackItem&) = delete;
    CommandStackItem& operator=(const CommandStackItem&) = delete;

    void clear();
    void initZrxCommand(ZrEdCommand* command);
    void setZrxCmd(ZrEdCommand* command);
    void setLisp(const wchar_t* text);

    bool isInUse() const { return m_inUse; }
    void setInUse(bool inUse) { m_inUse = inUse; }
    ZrEdCommand* command() const { return m_command; }
    const ZrString& globalName() const { return m_globalName; }
    const ZrString& localName() const { return m_localName; }
    const ZrString& shownName() const { return m_localName.empty() ? m_globalName : m_localName; }
    const ZrString& groupName() const { return m_groupName; }
    void setGroupName(const ZrString& name) { m_groupName = name; }
    const ZrString& variableName() const { return m_variableName; } // of a command that sets one variable
    unsigned flags() const { return m_flags; }
    void setFlags(unsigned flags) { m_flags = flags; }
    ZrEdCommandPrefixFlags prefix() const { return m_prefix; }
    void setPrefix(ZrEdCommandPrefixFlags prefix) { m_prefix = prefix; }
    RxZDSAppTableEntryType* appHandle() const;
    bool isEffectivelyNative() const;

    unsigned char version() const { return m_version; }
    void setVersion(unsigned char version) { m_version = version; }
    bool usesCommandLine() const { return m_usesCommandLine; }
    void setUsesCommandLine(bool uses) { m_usesCommandLine = uses; }
    bool startedInteractively() const { return m_interactive; }
    void setStartedInteractively(bool interactively) { m_interactive = interactively; }
    bool isRunningTransparently() const { return m_transparent; }
    void setIsRunningTransparently();
    bool isCommandStartAllowed() const { return m_startAllowed; }

    int status() const { return m_status; } // ListStatus
    void setStatus(int status) { m_status = status; }
    bool paused() const { return m_paused; }
    void setPaused(bool paused) { m_paused = paused; }
    bool endsSubroutine() const { return m_endsSubroutine; }
    void setEndsSubroutine(bool ends) { m_endsSubroutine = ends; }
    bool inSubroutine() const { return m_inSubroutine; }
    void setInSubroutine(bool in) { m_inSubroutine = in; }
    bool callsBackOnCancel() const { return m_callsBackOnCancel; }
    void setCallsBackOnCancel(bool calls) { m_callsBackOnCancel = calls; }

    // What a program answers to the command's prompts.
    void setZrxCmdListHead(resbuf* list); // the item's from now on
    void lendZrxCmdList(resbuf* list);    // the caller's
    void takeZrxCmdList(CommandStackItem& other);
    void clearZrxCmdList();
    resbuf* currentZrxCmdListItem() const { return m_currentToken; }
    void setCurrentZrxCmdListItem(resbuf* token) { m_currentToken = token; }

    CoroutineState coroutineState() const { return m_coroutineState; }
    void setCoroutineState(CoroutineState state) { m_coroutineState = state; }
    CretinInfo* associatedCretin() const { return m_record; }
    void setAssociatedCretin(CretinInfo* record) { m_record = record; }
    ZrSlContext* getVlContext() const { return m_lispContext.get(); }
    void setVlContext(std::unique_ptr<ZrSlContext> context);

    IUnknown* iUnkProperty() const { return m_property; }
    void setIUnkProperty(IUnknown* property);

    std::vector<int>& subentTypes() { return m_subentTypes; } // that the user may pick; empty: any

    void start();
    void end();

private:
    bool m_inUse = false;
    ZrString m_globalName;
    ZrString m_localName;
    ZrString m_groupName;
    ZrString m_variableName;
    ZrEdCommand* m_command = nullptr;
    unsigned m_flags = 0;
    ZrEdCommandPrefixFlags m_prefix;
    unsigned char m_version = 0;
    bool m_usesCommandLine = false;
    bool m_interactive = false;
    bool m_transparent = false;
    bool m_startAllowed = true;
    bool m_paused = false;
    bool m_endsSubroutine = false;
    bool m_inSubroutine = false;
    bool m_callsBackOnCancel = false;
    int m_status = ListStatus::Normal;
    resbuf* m_tokens = nullptr;
    bool m_ownsTokens = false;
    resbuf* m_currentToken = nullptr;
    CoroutineState m_coroutineState = RunsAsSubroutine;
    CretinInfo* m_record = nullptr;
    std::unique_ptr<ZrSlContext> m_lispContext;
    IUnknown* m_property = nullptr;
    std::vector<int> m_subentTypes;

    ZrRxGenHand* m_busyModule = nullptr; // counts the command among its running ones

    void setAppBusy(ZrRxGenHand* module);
    int outcome() const;
    void sendEnd(int outcome) const;
};

class CommandStack
{
public:
    static constexpr int Levels = 6; // level 0 is the prompt
    static constexpr int MostNested = 4;

    CommandStack();
    ~CommandStack();
    CommandStack(const CommandStack&) = delete;
    CommandStack& operator=(const CommandStack&) = delete;

    int depth() const { return m_depth; }         // the level of the running command
    void showDepthIn(DocumentActivity* activity); // null: a stack further in does
    CommandStackItem* item(int level) const;
    CommandStackItem* current() const { return item(m_depth); }
    CommandStackItem* prepared() const; // the one that starts next; null: none

    CommandStackItem* start();
    void end();
    void clear();
    void setEndingItem(CommandStackItem* item) { m_ending = item; } // when it isn't the innermost one

    bool isCommandStartAllowed() const;
    bool isAtMaxCommandNestedDepth() const;
    bool verifyCommandNestedDepth() const; // tells the user when it isn't
    // eOk: prepared. eNotApplicable: refused, and the user was told.
    Zorv::ErrorStatus initWillStartItem(ZrEdCommand* command, ZrEdCommandPrefixFlags prefix,
                                        const wchar_t* group, bool repeat);

    // Levels, searched downwards from the given one; from -1: from the top. -1: none.
    int findCommandFlags(unsigned mask, int level = -1) const;
    int findCommandName(const wchar_t* name, bool global, int level = -1) const;
    int findZrEdCommand(const ZrEdCommand* command, int level = -1) const;
    int findCommandStackItem(const CommandStackItem* item, int level = -1) const;
    int findPosition(const CommandStackItem* item, int level = -1) const;
    void moveItemToEnd(int level);
    CommandStackItem* cretinAssociate(const CretinInfo* record) const;
    bool hasActiveEffectivelyNativeCommand() const;
    // In all documents, at every level, the one being prepared among them.
    static void forgetEverywhere(const ZrEdCommand* command);

    void clearAllNestedPaused();
    bool hasNonPaused() const;
    resbuf* getNextZrxCmdListItem(bool advance);
    resbuf* currentZrxCmdListItem() { return getNextZrxCmdListItem(false); }
    void advanceToNextZrxCmdListItem() { getNextZrxCmdListItem(true); }

    SubroutineTransitionState subroutineTransitionState() const { return m_transition; }
    void setSubroutineTransitionState(SubroutineTransitionState state) { m_transition = state; }
    void UpdateSubObjFilter();

private:
    int m_depth = 0;
    DocumentActivity* m_activity = nullptr;
    std::array<std::unique_ptr<CommandStackItem>, Levels> m_items;
    CommandStackItem* m_ending = nullptr;
    SubroutineTransitionState m_transition = SubroutineTransitionState::None;

    void setDepth(int depth);
    int startLevel(int level) const;
};
