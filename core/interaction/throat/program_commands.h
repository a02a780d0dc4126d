// Commands that programs run: at once inside their own, or queued until their own has returned.
#pragma once

#include <initializer_list>
#include <memory>
#include <vector>

#include "base/forward.h"

class CommandStackItem;
struct CretinInfo;
class ZrCretinState;
struct RxZDSAppTableEntryType;

// One command function of a module that runs, or a list program.
struct CretinInfo {
    explicit CretinInfo(ZrCretinState& state) : owner(state) {}
    ~CretinInfo();
    CretinInfo(const CretinInfo&) = delete;
    CretinInfo& operator=(const CretinInfo&) = delete;

    void PopRunningInfo();

    bool active = false;       // its code runs now
    bool inZdsCommand = false; // it has handed answers to the core and waits for them to be used
    int disableCount = 0;      // above 0: it may not run commands
    ZrCretinState& owner;
    RxZDSAppTableEntryType* app = nullptr;
    CommandStackItem* item = nullptr;
};

// Who runs in one throat.
class ZrCretinState
{
public:
    explicit ZrCretinState(CCmdThroat* throat) : m_throat(throat) {}

    CCmdThroat* throat() const { return m_throat; }
    CretinInfo& mainRecord() { return m_main; } // stands for list programs
    CretinInfo* newestCommand() const { return m_commands.empty() ? nullptr : m_commands.back().get(); }
    CretinInfo* GetRunningInfo() const { return m_running.empty() ? nullptr : m_running.back(); }
    void PushRunningInfo(CretinInfo* record) { m_running.push_back(record); }
    CretinInfo* zrxCmdInfoPushNew();
    void zrxCmdInfoDelete(CretinInfo* record);
    bool isAnyZrxCmdInfoInZDSCommand() const;

private:
    CCmdThroat* m_throat;
    std::vector<CretinInfo*> m_running; // innermost last
    CretinInfo m_main{*this};
    std::vector<std::unique_ptr<CretinInfo>> m_commands; // newest last
    friend struct CretinInfo;
};

ZrCretinState* newCretinState(CCmdThroat* throat);
void deleteCretinState(ZrCretinState* state);

// Runs a command with the answers that follow its name in the list, and returns when it has ended.
// ListStatus.
int zredCmdS(const resbuf* tokens);

// The same when the program has returned; then the callback, which may go on with more answers. What is then
// still asked is left to the user. One queue at a time: a second one is an error.
using ProgramCallback = int (*)(void* data);
int zredCmdC(ProgramCallback callback, void* data, const resbuf* tokens);
void zredCallBackOnCancel();    // else nobody calls back when the user cancels what is queued next
bool zredCmdCWasCancelled();    // asked by the callback
bool programAnswerWasRefused(); // or the command told that something isn't done: see noteMistake
void zredImpClearCmdCWasCancelled();

// For those who run programs and read their answers.
void runQueuedCommands(CretinInfo& program);
const resbuf* nextProgramAnswer(); // null: the program has no more
bool programGivesObjects();        // more than one, one by one
// One of these, also of a script: the command ends without it. It isn't at work on its objects meanwhile.
void skipProgramAnswer(std::initializer_list<const wchar_t*> texts);
void skipProgramAnswers(); // of a command that doesn't run
bool programLeavesRestToUser();

bool zredUsrBrk(); // the user wants to stop

int zds_queueexpr(const wchar_t* expression);

// May refuse any command that is about to start in the document where it was registered.
class ZrEdCommandRejector
{
public:
    virtual bool rejects(const wchar_t* globalName, const wchar_t* shownName) = 0;

protected:
    ~ZrEdCommandRejector() = default;
};
