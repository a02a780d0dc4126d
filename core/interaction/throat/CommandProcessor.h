// One loop of commands in a document. A program that runs a command from inside another pushes one more.
#pragma once

#include <memory>

#include "throat/CommandStack.h"

// Where a loop resumes, and why it returned.
enum MainCmdLoopMode : int {
    LoopStarts = 0,              // returned: ended, or unwound
    LoopHasInput = 1,            // a name stands in tbfr, or the user picked or cancelled
    LoopHasNoInput = 2,          //
    LoopSessionEnded = 3,        // what ran in the application context is done
    LoopCommandRan = 4,          // in the application context
    LoopReadsNext = 5,           //
    LoopWaits = 7,               // the caller reads the next name
    LoopWantsSession = 8,        // something waits to run in the application context
    LoopWantsApplicationRun = 9, // the prepared command runs in the application context
};

// How a command ended.
namespace RunResult
{
inline constexpr int Normal = 99;
inline constexpr int Quit = 100;
} // namespace RunResult

// How the name came in that is looked up.
namespace FromKeyboard
{
inline constexpr unsigned char Program = 0x1; // or resolved by alias or completion: "." has no meaning
inline constexpr unsigned char Quiet = 0x2;   // a failure is not reported
} // namespace FromKeyboard

// What one pass of the loop knows, also while it is left for a moment.
struct LoopPass {
    unsigned flags = 0; // of the command being started
    ZrEdCommand* command = nullptr;
    int lookup = 0; // LookupResult
    CommandStackItem* item = nullptr;
    bool failureReported = false;
    int result = RunResult::Normal;
    bool scriptWasActive = false;
};

class CommandProcessor
{
public:
    CommandProcessor();
    ~CommandProcessor();
    CommandProcessor(const CommandProcessor&) = delete;
    CommandProcessor& operator=(const CommandProcessor&) = delete;

    CommandProcessor* pushProcessor(ZrApDocument* document); // on top of this one; owned by whoever pops it
    CommandProcessor* popProcessor();                        // deletes this one
    CommandProcessor* nextCommandProcessor() const { return m_below; }

    CCmdThroat* CreateCmdThroat(ZrApDocImpDocument* document); // once
    void DeleteCmdThroat();
    CCmdThroat* cmdThroat() const { return m_throat.get(); }
    std::shared_ptr<CZrCoreInput>& coreInput() { return m_coreInput; } // the loop makes it, and uses it alone
    CommandStack& commandStack() { return m_stack; }
    CommandStackItem* commandItem() const { return m_pass.item; }
    LoopPass& pass() { return m_pass; }

    bool effectivelyNativeCommandInProgress() const;
    bool SetIUnkProperty(IUnknown* property);
    IUnknown* GetIUnkProperty() const; // with one more reference
    std::vector<int>& subentTypesForCurrentCommand();
    void terminateScript();

    const ZrString& previousCommand() const { return m_previousCommand; }
    void setPreviousCommand(const ZrString& name) { m_previousCommand = name; }
    const ZrString& nextCommand() const { return m_nextCommand; }
    void setNextCommand(const ZrString& name) { m_nextCommand = name; }
    bool runSessionWhenQuiescent() const { return m_runSession; }
    void setRunSessionWhenQuiescent(bool run) { m_runSession = run; }
    int lastCommandInError() const { return m_lastInError; }
    void setLastCommandInError(int error) { m_lastInError = error; }
    bool quitPending() const { return m_quitPending; }
    void setQuitPending(bool pending) { m_quitPending = pending; }
    unsigned char fromKeyboard() const { return m_fromKeyboard; }
    void setFromKeyboard(unsigned char bits) { m_fromKeyboard = bits; }
    int hasStuff() const { return m_hasStuff; }
    void setHasStuff(int result) { m_hasStuff = result; }
    int commandStatus() const { return m_commandStatus; }
    void setCommandStatus(int status) { m_commandStatus = status; }
    bool CommandWasCancelled() const { return m_cancelled; }
    void setCommandWasCancelled(bool cancelled) { m_cancelled = cancelled; }
    bool autoDraw() const { return m_autoDraw; }
    void setAutoDraw(bool draw) { m_autoDraw = draw; }
    int autodrw() const { return m_autoRedraw; } // 0: the picked objects are let go before the next prompt
    void setAutodrw(int redraw) { m_autoRedraw = redraw; }
    int& cmdStatus() { return m_pass.result; }

    // Whether a command may start now; tells the user when it may not.
    static bool verifyCommandFlags(const wchar_t* name, ZrEdCommandPrefixFlags prefix, unsigned flags);
    static bool verifyCommandRejected(const wchar_t* globalName, const wchar_t* name); // false: rejected

private:
    ZrString m_previousCommand;
    ZrString m_nextCommand;
    int m_lastInError = 0;
    bool m_quitPending = false;
    int m_commandStatus = 0;
    bool m_cancelled = false;
    bool m_autoDraw = false;
    unsigned char m_fromKeyboard = 0;
    int m_hasStuff = 0;
    int m_autoRedraw = 0;
    bool m_runSession = false;
    std::unique_ptr<CCmdThroat> m_throat;
    std::shared_ptr<CZrCoreInput> m_coreInput;
    CommandStack m_stack;
    CommandProcessor* m_below = nullptr;
    LoopPass m_pass;
};

// Whether picked objects that come back after a command are highlighted.
