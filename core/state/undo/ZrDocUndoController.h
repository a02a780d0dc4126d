// What can be undone in one document. The drawing writes its own changes; modes, views and viewports are
// written here, and so are the borders and names of the steps that UNDO takes.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "database/ZrDbImpUndoController.h"
#include "notices/ZrUndoRedoReactorManager.h"
#include "runtime/ZrString.h"
#include "runtime/ZrStringArray.h"

class ZrSysvarMonitor;

// A step as lists of UNDO and REDO show it.
struct UndoRedoSkinnyListItemData {
    ZrString name;
    bool isBeforeOpenGroup = false; // UNDO can only reach it together with the group that is still open
};
using UndoRedoSkinnyListItemDataArray = ZrArray<UndoRedoSkinnyListItemData>;

class ZrDocUndoController : public ZrDbImpUndoController, public ZrUndoRedoReactorManager
{
public:
    using Status = Zorv::ErrorStatus;

    explicit ZrDocUndoController(ZrApDocument* document);
    ~ZrDocUndoController() override;

    ZrApDocument* document() const;
    AFILE* undoFile() const { return m_undoFile; } // null before the first record
    int getStartSeqNum() const;                    // grows with each record
    bool isAuto() const { return m_auto; }         // macros are one step
    bool isInGroup() const { return m_groupLevel != 0; }

    // Steps. A step has the name of the command, macro or menu item that began it. `command` is the global
    // name of a registered one. False: no step was opened.
    bool commandScanStart(const wchar_t* name, const ZrString& command);
    void commandScanEnd(bool keepRedo);
    bool commandScanAbort();  // nothing was written, so nothing is kept
    bool isStepEmpty() const; // of the step that is open
    void forgetOpenStep();    // as long as nothing was written for it
    bool moreOrLessIdle() const;
    void showsOtherSheet();       // now; a step that has done nothing before is a look
    void hasShownSheet();         // what a sheet got by itself was no change
    bool isInProgramStep() const; // a list program runs: all that it does is one step
    void beginProgram();          // behind commandScanStart: its commands are steps of their own until
    void endProgram();            // this, before commandScanEnd
    void goOnWithProgram();       // behind each of them
    void lispMacroStarting();
    void menuMacroStarting(const wchar_t* itemName);
    void bagCmdStarting(const wchar_t* commandName);
    bool isGroupClosePending() const;
    void endCurrentGroup();
    void endRedo();             // something was made that what could be redone would make again
    bool isKeptForRedo() const; // what only changes the view isn't recorded now
    void cmd_end_Begin();
    void cmd_end_End();
    void syncLogicalLength();
    ZrString getTopUndoItemName() const; // as users read it; empty: nothing to undo
    ZrString getTopRedoItemName() const;
    bool recentSteps(UndoRedoSkinnyListItemDataArray& steps, int most, bool redo, bool withVariables) const;

    // By a command's global name, or, when that is empty, by the name of a gesture.
    static bool isZoomCommand(const ZrString& command, const ZrString& name);
    static bool isPanCommand(const ZrString& command, const ZrString& name);
    static bool isLayerCommand(const ZrString& command);

    // Marks, groups and what applications may undo. eNoUndo: the user has switched it off.
    Status setAuto(bool on) override;
    Status beginGroup() override;
    Status endGroup() override;
    Status setMark() override;
    Status goBackToMark(int marks) override;
    Status undoCommand(int steps) override;
    Status redoCommand(int steps) override;
    Status multiRedoInternal(int count) override;
    bool redoUndone();            // what the last undo took back. False: something else came after it
    static ZrString redoInput();  // one step forward each time: REDO itself works only once
    bool isNextStepEmpty() const; // of a command that was cancelled, or has only looked
    int takeUnwritten(int steps); // answers how many are left to undo
    // Steps without a change, which aren't in the history: whoever exchanges that exchanges them, too.
    std::vector<ZrString> exchangeUnwritten(std::vector<ZrString> steps);
    Status undoSubCommand(int steps) override;
    int undoSubCommandInternal(int mode, int steps) override; // 0: something was undone
    Status writeBoundary(int kind, const wchar_t* name = nullptr) override;
    Status setControlFlag(int value) override;
    Status disable() override;
    void forgetSteps(); // what the user has set stays, and an open group is still open
    ZrDbTransactionManager* createTransactionManager() override;

    // What the drawing doesn't know. Each writes the value before the change. See undo_records.h.
    long long startWrite(bool force) override;
    void writeMode(short flags, const void* location, short size, bool markModified);
    void writeLayoutCode(int code);
    void writeSysvarMonitor(const ZrSysvarMonitor& monitor); // what it watches
    void writeEntityRegenCode(short kind, const ZrDbEntity* entity);
    void writeEntityRegenCode(short kind, ZrDbObjectId entity);
    void writeEntityRegenCode(short kind, ZrDbObjectId entity, int typeCode);

    // For records of other subjects (undo_readers.h).
    int beginRecord(int code); // the code, or -1: nothing is recorded now
    using ZrDbImpUndoController::readItem;
    void noteEffects(unsigned short modes); // UndoMode: for the refresh after the walk

    // What has changed since the drawing was saved: DbMod bits.
    void setDbMod(int bits) override;
    int dbMod() const override;
    void changedForGood(int bits); // something that no undo takes back
    bool changedSinceAutosave() const;
    void wasAutosaved();

    // Who wants to know whether UNDO and REDO are possible.
    void addReactor(ZrUndoRedoReactor* reactor) override;
    void removeReactor(ZrUndoRedoReactor* reactor) override;
    void notifyUndoRedoStackChanged() override;
    bool isCombinedUndoAvailable(QueryType query) const override;
    bool isCombinedRedoAvailable() const override;
    void startTrackingCommandUndoState() override;

protected:
    void undoInternal(int mode, int count, AFILE* file) override;
    void readRecord() override;
    void* placeOf(const SysVarUndoDescriptor& variable, void* then, int space) override;
    int shownSpace() const override;
    void valueIsBack(const void* place) override;
    void controlPassed(unsigned short flags) override;
    void commandNamePassed(const wchar_t* name, bool tagged) override;

private:
    void leaveOutIfLooking(const wchar_t* name, const ZrString& command);
    void dropIfUnchanged();
    void holdRedo(); // until settleRedo
    void settleRedo();
    bool hasChangedObjects() const;
    struct State;
    std::unique_ptr<State> m;

    void followUndo(); // DBMOD
    void followRedo();
    void writePendingControls();
    void writeName(const ZrString& name);
    void writeUnwritten();
    bool isWithinStep() const;
    void noteStartOfProgram(long long from);
    void beginGroupsOfProgram();
    void followUndoOfProgram();
    void followRedoOfProgram();
    bool joinSteps(long long from);
    bool beginsGroup() const;
    ZrString stepName() const;
    bool isOffForCommands() const;

    void readMode();
    void readEntityRegenCode();
    void readSysvarMonitor();
};

ZrDocUndoController* curDocUndoController(); // null without a document
bool isUndoWalking();                        // there; or redo is

extern short gUndoZoomPanGrouping; // 1: a run of zooms and pans is one step
extern short gUndoLayerGrouping;   // 1: a run of layer commands is one step
