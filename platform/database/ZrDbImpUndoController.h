// The undo history of one document: two files of records. While one is read from its end, the other receives
// what brings the changes back, so redo is undo with the files exchanged. The core derives from it and adds
// the records of what drawings don't know.
//
// A record is its code (16 bits), a body, and the position where it started (64 bits).
#pragma once

#include <memory>
#include <vector>

#include "database/SysVarUndoDescriptor.h"
#include "database/undo_codes.h"
#include "runtime/forward.h"
#include "runtime/ZrRxClass.h"

class AFILE;

class ZrDbImpUndoController
{
public:
    ZrDbImpUndoController();
    virtual ~ZrDbImpUndoController();
    ZrDbImpUndoController(const ZrDbImpUndoController&) = delete;
    ZrDbImpUndoController& operator=(const ZrDbImpUndoController&) = delete;

    // Settings. Control: 0 off, 1 the last step only, 2 all.
    virtual Zorv::ErrorStatus setAuto(bool on);
    virtual Zorv::ErrorStatus setControlFlag(int value);
    virtual int controlFlag() const { return m_control; }
    virtual Zorv::ErrorStatus disable(); // forgets all; the control value stays
    virtual bool isUndoAvailable() const;
    virtual bool isMultiRedoAvailable() const;
    virtual int getUndoMarkCount() const { return m_markCount; }

    // Steps
    virtual Zorv::ErrorStatus beginGroup();
    virtual Zorv::ErrorStatus endGroup();
    virtual Zorv::ErrorStatus setMark();
    virtual Zorv::ErrorStatus goBackToMark(int marks);
    virtual Zorv::ErrorStatus undoCommand(int steps);
    virtual Zorv::ErrorStatus redoCommand(int steps); // -1: all
    virtual Zorv::ErrorStatus undoSubCommand(int count);
    virtual int undoSubCommandInternal(int mode, int count); // 0: something was undone
    // Kinds: 4 subcommand, 0x800 second form, 8 a step begins, 16 it ends and gets its name.
    virtual Zorv::ErrorStatus writeBoundary(int kind, const wchar_t* name = nullptr);

    // Recording whatever the control value says, or not at all. The newest of these holds until it is
    // cleared.
    virtual void setForcedOn();
    virtual void clearForcedOn();
    virtual void setForcedOff();
    virtual void clearForcedOff();
    virtual void disableUndoRecording(bool disable);
    bool isRecording() const; // ask this before writing, not the control value

    // Writing: startWrite, writeCode, items, endWrite.
    virtual long long startWrite(bool force); // where the record starts
    void writeCode(unsigned short code);
    void writeItem(const void* bytes, std::size_t size);
    void endWrite();
    virtual void writeControl(unsigned short flags);
    virtual void writeOffset(long long offset);
    void writeCommandName(const wchar_t* name, bool tagged);
    // The old value, and where it stands: undo writes it back there. More flags than the descriptor has are
    // for effects of this one change.
    virtual void writeSysVar(const SysVarUndoDescriptor* variable, const void* value, int flags);
    virtual void writeHdrVar(const SysVarUndoDescriptor* variable, const ZrDbDatabase* database,
                             const void* value, int size); // undo calls the variable's setter
    virtual void writeString(ZrString& place); // a text that stays where it is as long as the history lives
    void writeErasure(const ZrDbStub* stub, bool wasErased); // of an object that is the same otherwise
    virtual void setDbMod(int bits); // 1 entities, 2 symbols, 4 variables, 8 windows, 16 view; 0 saved
    virtual int dbMod() const;
    virtual ZrDbTransactionManager* createTransactionManager(); // the caller's
    virtual bool isMainDatabase(const ZrDbDatabase* database) const;
    virtual const wchar_t* errMsg() const; // for a write that failed

    // Walks back; -1: to the mark, or all.
    int undoCommandInternal(int mode, int count); // 0: something was undone
    virtual Zorv::ErrorStatus multiRedoInternal(int count);
    int lastUndoCount() const { return m_lastUndoCount; } // less what was redone of it
    // From the start of U, UNDO, REDO to the next command: what is written meanwhile keeps the redo file.
    void setUndoOrRedoInProgress(bool runs) { m_inProgress = runs; }
    bool undoOrRedoInProgress() const { return m_inProgress; }

    // The redo file holds what no longer fits once something new is written.
    void smartCheckAndResetRedoFile(); // empties it when the undo file has grown
    void dumbCheckAndResetRedoFile();  // empties it
    void checkForUndoDataOverWrite(bool atCommandEnd, bool beforeWrite);
    bool redoFileAtEof() const; // nothing to redo
    // The nearest control record with any of the flags; its position, -1 when there is none.
    static long long findFlagBackward(AFILE* file, unsigned short flags, unsigned short& code);

    // A preview records into files of its own and puts the history back as it was.
    struct History {
        AFILE *undoFile = nullptr, *redoFile = nullptr;
        short groupLevel = 0;
        int markCount = 0, lastUndoCount = -1;
        long long endOfCommand = -1, logicalLength = 0;

        History() = default;
        ~History();
        History(const History&) = delete;
        History& operator=(const History&) = delete;
    };
    std::unique_ptr<History> takeState();
    void giveState(std::unique_ptr<History> history);

    std::vector<unsigned char>
    newestState(const ZrDbStub* stub) const; // of an object, as it was recorded last
    // From here on the first change of each object is recorded anew, also of those that are open for writing.
    void beginEpoch();
    void addDatabase(ZrDbImpDatabase* database); // it records here; the newest is the main one
    void removeDatabase(ZrDbImpDatabase* database);

protected:
    virtual void openUndoFile(); // the file that receives records now, when it isn't open
    virtual AFILE* makeFile(bool undo);

    Zorv::ErrorStatus redoLastUndo(); // what it took back, to the step

    // Around a whole walk: the core prepares, calls this one, and brings the display up to date.
    virtual void undoInternal(int mode, int count, AFILE* file);
    // One record, whose code is m_code. Override it for kinds of your own. Each reader first writes a record
    // of the present state. Controls never come here: the walk copies them and counts by them.
    virtual void readRecord();
    virtual void readSysVar();
    virtual void readHdrVar();
    // Where the variable is by now. A window that it belonged to may have been closed and opened again. Null:
    // the space that was shown then, by the core's number, had it for itself.
    virtual void* placeOf(const SysVarUndoDescriptor& /*variable*/, void* then, int /*space*/)
    {
        return then;
    }
    virtual int shownSpace() const { return 0; }
    virtual void valueIsBack(const void* /*place*/) {} // whoever keeps a copy of it follows
    void readString();
    void readMove();                                                            // into another block
    virtual void controlPassed(unsigned short /*flags*/) {}                     // to tell the user
    virtual void commandNamePassed(const wchar_t* /*name*/, bool /*tagged*/) {} // likewise
    bool readItem(void* bytes, std::size_t size); // false: the record is cut short
    bool readsUndoFile() const { return m_readFile == m_undoFile; }

    AFILE*& writeFile() { return m_writesToRedo ? m_redoFile : m_undoFile; }
    AFILE* writeFile() const { return m_writesToRedo ? m_redoFile : m_undoFile; }
    void resetRedoFile();

    short m_control = 2;
    bool m_auto = true;
    short m_groupLevel = 0; // 1 automatic, 2 the user's, -1 to be closed
    int m_markCount = 0;
    bool m_inProgress = false;
    bool m_keepsRedo = false;        // whether what is written now ends it shows later
    bool m_redoCheckPending = false; // a command has ended since the redo file was looked at
    int m_lastUndoCount = -1;
    long long m_endOfCommand = -1;
    long long m_logicalLength = 0;
    AFILE* m_undoFile = nullptr;
    AFILE* m_redoFile = nullptr;
    struct Press {
        long long from; // in the redo file
        int steps;
    };
    std::vector<Press> m_presses; // of the key that undoes; the file is emptied with them
    bool m_writesToRedo = false;
    AFILE* m_readFile = nullptr;
    long long m_readPosition = 0;
    long long m_recordStart = 0;
    unsigned short m_code = 0;
    bool m_echo = true;
    bool m_quiet = false, m_quiet2 = false;

private:
    struct Walk;
    struct Imp;

    Zorv::ErrorStatus redo(int mode, int count);
    void walk(int mode, int count);
    void readControl(Walk& walk);
    void passBoundary(Walk& walk);
    void passGroupBegin(Walk& walk);
    void passGroupEnd(Walk& walk);
    void passMark(Walk& walk);
    void finishStep(Walk& walk);
    void putBack(Walk& walk);
    void passInCommand(Walk& walk);
    void copyControl();
    void copyCommandName();

    std::unique_ptr<Imp> m;
};

// The core hands records of these two kinds to them; the undo controller of this layer does it itself.
class ZrDbDwgUndoFiler;
void zrdbUndo(AFILE* file, unsigned short code, ZrDbDwgUndoFiler* filer);
void zrdbRedoCreation(AFILE* file, unsigned short code);
bool zrdbIsAsRecorded(AFILE* file, unsigned short code); // objects that were only touched
