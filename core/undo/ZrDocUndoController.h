// What can be undone in one document. The drawing writes its own changes; modes, views and viewports are
// written here, and so are the borders and names of the steps that UNDO takes.
#pragma once

#include <functional>
#include <memory>

#include "base/forward.h"
#include "commands/ZrEdCommandReference.h"
#include "commands/ZrUndoRedoReactorManager.h"
#include "database/ZrDbImpUndoController.h"
#include "runtime/ZrString.h"

class IZrSysvarMonitor;
class ZrDocUndoPreviewEngine;
class ZrUndoRedoReactorManagerImp;
struct asymb;
struct pview;

class ZrDocUndoController : public ZrDbImpUndoController, public ZrUndoRedoReactorManager
{
public:
    using Status = Zorv::ErrorStatus;

    explicit ZrDocUndoController(ZrApDocument* document);
    ~ZrDocUndoController() override;
    ZrDocUndoController(const ZrDocUndoController&) = delete;
    ZrDocUndoController& operator=(const ZrDocUndoController&) = delete;

    ZrApDocument* document() const { return m_document; }
    int getStartSeqNum() const { return m_sequenceNumber; }

    // Steps. A step has the name of the command, macro or menu item that began it.
    bool commandScanStart(const wchar_t* name, ZrEdCommand* command); // false: no step was opened
    void commandScanEnd(bool keepRedo);
    bool commandScanAbort(); // nothing was written, so nothing is kept
    bool moreOrLessIdle() const { return m_scanClosed; }
    void lispMacroStarting();
    void menuMacroStarting(const wchar_t* itemName);
    void bagCmdStarting(const wchar_t* commandName);
    bool isGroupClosePending() const;
    void endCurrentGroup();
    void setCommandFilter(std::function<bool(const wchar_t*)> filter); // true: that command opens no step
    void cmd_end_Begin();
    void cmd_end_End();
    void syncLogicalLength();
    ZrString getTopUndoItemName() const; // as users read it; empty: nothing to undo
    ZrString getTopRedoItemName() const;

    static bool isZoomCommand(ZrEdCommand* command, const ZrString& name);
    static bool isPanCommand(ZrEdCommand* command, const ZrString& name);
    static bool isLayerCommand(ZrEdCommand* command);

    // Marks, groups and what applications may undo.
    Status setAuto(bool on) override;
    Status beginGroup() override;
    Status endGroup() override;
    Status setMark() override;
    Status goBackToMark(int marks) override;
    Status undoCommand(int steps) override;
    Status redoCommand(int steps) override;
    Status undoSubCommand(int steps) override;
    int undoSubCommandInternal(int mode, int steps) override; // 0: something was undone
    Status writeBoundary(int kind, const wchar_t* name) override;
    Status setControlFlag(int value) override;
    Status disable() override;
    ZrDbTransactionManager* createTransactionManager() override;

    // What the drawing doesn't know. Each writes the value before the change.
    long long startWrite(bool force) override;
    void writeMode(short flags, const void* location, short size, bool markModified);
    void writeSysVar(const asymb* variable, const void* value, int flags);
    void writeSysVar(const SysVarUndoDescriptor* variable, const void* value, int flags) override;
    void writeHdrVar(const SysVarUndoDescriptor* variable, const ZrDbDatabase* database, const void* value,
                     int flags) override;
    bool writeRTPOINT(const asymb* variable, const double* x, const double* y, int flags);
    void writeView(const pview* view);
    void writeView(const pview* view, const ZrViewport* viewport);
    static void staticWriteView(ZrApDocument* document, const pview* view, ZrViewport* viewport);
    void writeWindowConfiguration(short mode);
    void writeWindowOrder(short flags);
    void writeInvisibleLayerList(short flags, ZrViewport* viewport);
    void writeSysvarMonitor(IZrSysvarMonitor& monitor);
    void writeEntityRegenCode(short kind, const ZrDbEntity* entity);
    Status writeEntityRegenCode(short kind, const ZrDbObjectId& entity);
    void writeEntityRegenCode(short kind, ZrDbObjectId entity, int typeCode);

    void setDbMod(int bits) override; // DbMod; 0: as saved
    bool isMainDatabase(const ZrDbDatabase* database) const;
    ZrDbDatabase* mainDatabase() const;

    // Who wants to know whether UNDO and REDO are possible.
    void addReactor(ZrUndoRedoReactor* reactor) override;
    void removeReactor(ZrUndoRedoReactor* reactor) override;
    void notifyUndoRedoStackChanged() override;
    bool isCombinedUndoAvailable(QueryType query) const override;
    bool isCombinedRedoAvailable() const override;
    void startTrackingCommandUndoState() override;

private:
    // Where the name of the open step comes from. The outermost source names it.
    enum class Naming { None, Macro, Menu, Program, Command };

    void openUndoFile() override;
    void writePendingControls();
    void writeStepName();
    template <class Body> void writeRecord(int code, Body body);

    ZrApDocument* m_document;
    bool m_writeGuard = false;
    bool m_scanClosed = false;
    bool m_autoGroupPending = false;
    bool m_scanStarted = false;
    short m_groupClosePending = 0;
    Naming m_naming = Naming::None;
    ZrString m_collectedName;
    ZrEdCommandReference m_command;
    int m_sequenceNumber = 0;
    std::function<bool(const wchar_t*)> m_commandFilter;
    std::unique_ptr<ZrUndoRedoReactorManagerImp> m_reactors;
};

ZrDocUndoController* curDocUndoController(); // null without a document

extern short gUndoZoomPanGrouping; // 1: a run of zooms and pans is one step
extern short gUndoLayerGrouping;   // 1: a run of layer commands is one step

void zredGetUndoTopItemNames(ZrString& undoName, ZrString& redoName);
void uCmd(); // undoes one step
void undoCommandHandler();
void redoCommandHandler();
void mredoCommandHandler();
