// The way in to a document's commands. Keys, texts, pointer events and menu macros queue here, and the
// throat's loop lets the command processor read them. Everybody who wants something typed calls "stuff…".
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "base/forward.h"
#include "requests/idevpkt.h"

class CZrMenuData;
class CZrScriptControlStack;
class CommandStackItem;
class CZrUserInputDocumentData;
class ZrBag;
class ZrCretinState;
struct InputRequestRecord;
enum class BCEcho : int;

enum MainCmdLoopMode : int;

class CCmdThroat
{
public:
    struct tagKeyboardBufItem {
        unsigned short flags = 0;
        int source = 0; // 0: typed; ReaderSource: replayed; else repeats and scan code of a forwarded key
        unsigned key = 0;
    };
    using MouseCallback = void (*)(unsigned short message, int x, int y, unsigned short buttons,
                                   unsigned flags);

    static constexpr int ReaderSource = 0x2000000;

    // What the throat waits for. The host's loop sleeps only while this is not 0.
    enum Wait : short { WaitsForNothing = 0, WaitsForDevice = 1, WaitsForKey = 2 };

    explicit CCmdThroat(ZrApDocImpDocument* document);
    virtual ~CCmdThroat();
    CCmdThroat(const CCmdThroat&) = delete;
    CCmdThroat& operator=(const CCmdThroat&) = delete;

    ZrApDocImpDocument* GetZrDocument() const;

    // Keys and texts. `run`: the loop runs before the call returns.
    void stuff_kbd(unsigned key, int source, bool wake, short flag);
    void stuff_keyboard(const wchar_t* text, bool run, bool noEcho);
    void stuff_rkeyboard(const wchar_t* text, bool run, bool noEcho);
    void stuff_keyboard_n(const wchar_t* text, int n, int source, bool run, bool noEcho);
    // Dynamic texts are never cut and keep their order. n = 0: the whole text.
    bool stuff_dynamic_kbd(const wchar_t* text, int n, bool run, bool noEcho);
    bool stuff_dynamic_rkbd(const wchar_t* text, int n, bool run, bool noEcho);
    bool stuff_dynamic_chars(const wchar_t* text, int n, int source, bool run, bool noEcho);
    // Plain characters and the space or line feed behind them, typed while the throat waits for any device.
    // False: they have to come one by one.
    bool stuff_word(std::wstring_view word);
    void takePlainText(std::wstring& text); // adds what waits next of it
    void stuff_spchar(unsigned short virtualKey);
    int get_spchar(); // -1: none
    unsigned get_key();
    unsigned get_dqkey();
    void flush_all_keys(); // the dynamic ones
    void forgetTypedKeys();
    int GetKeyBuffSpace() const;
    int bufferSize() const;
    bool InputPending(bool queueOnly) const;
    bool holdsAnswer() const; // the next question is answered already: nobody has to be asked
    bool macroNamesFile(int answersBefore = 0) const; // behind so many others

    // Pointer events, in pixels from the upper edge of the view.
    void stuff_mouse(unsigned message, unsigned buttons, int x, int y, unsigned flags);
    void stuff_mouse_with_cb(unsigned message, unsigned buttons, int x, int y, unsigned flags,
                             MouseCallback callback);
    void stuffTablet(unsigned short event, int x, int y); // PointerEvent; as the tablet counts
    void sendMouseOut();
    bool IsDangerousInputPending() const;

    // Menu macros and whole commands.
    bool sendMenuStringToExecute(const wchar_t* macro, bool echo, bool isExecString);
    void stopmenu(const wchar_t* text);
    // Listeners hear of a macro when its first command starts, and when its last one has ended.
    void setMenuMacro(const ZrString& macro);
    void tellMenuMacroStarts();
    void tellMenuMacroEnded(bool cancelled);
    static int stuff(const wchar_t* text, bool isMenuMacro, bool synchronous, bool run, bool replaceInput);
    void stuffWorker(const wchar_t* text, bool isMenuMacro, bool runNow, bool echo, bool replaceInput);

    // The loop.
    void Run(bool fromAppRunPass);
    void RunWhenIdle();
    void ranWhenIdle();
    void runCurrentDocCmdLoop(bool returnWhenQuiescent, MainCmdLoopMode& mode);
    bool IsCmdThroatRunning() const;
    bool IsCmdThroatRecursing() const;
    bool waitsAtPrompt() const; // false: a read of a command's name ends when nothing is left
    bool canRunSynchronously() const;
    bool CanSwitchDocumentsSynchronously() const;
    static CCmdThroat* GetCmdThroatFromCurFiber();
    static CCmdThroat* RunningCmdThroat();
    static void PushRunningCmdThroat(CCmdThroat* throat);
    static void PopRunningCmdThroat();

    // Whether something may start now.
    bool IsCmdThroatQuiescent() const;
    static bool IsQuiescent();
    bool IsCmdThroatQuiescentForTransparentCommand() const;
    bool AllowModelessSignal() const;
    static bool IsACommandInProgressInAnyDoc();
    bool HasFocus() const;

    // The user wants to stop. The forms with "q" only look.
    void set_brkflg(unsigned bits);
    unsigned brkflg() const;
    bool qusrbrk();
    bool usrbrk();
    bool qusrbrkWithMsgPump();
    bool usrbrkWithMsgPump();
    void brkclnup();
    void requestExit();
    void setIsLispErrorHandlerActive(bool active);
    static int maxWaitForLispErrorCleanup();
    void setLispFailing(bool failing);
    bool lispFailing() const;

    // Scripts that go on in the next document.
    void HandleScriptContinuation();
    void saveScript();
    void restoreSavedScript();
    static bool savedScriptIsActive();
    static bool holdScriptForNewOpen();
    static void setHoldScriptForNewOpen(bool hold);

    static void CompleteAPIStartup(bool firstDocument);
    bool CheckAndQueueBagCmd(const wchar_t* prefix, const wchar_t* name, BCEcho echo, bool passName);
    bool QueueBagCmd(ZrEdCommand* command, const wchar_t* prefixToDrop, BCEcho echo, bool passName);
    void FixZRXRetVal();
    void RelZRXRetVal();

    // Programs whose commands run here (scripting).
    ZrCretinState& programs() const;
    CommandStackItem* getRunningCommandStackItem() const;
    CommandStackItem* getNextCommandStackItemToRun(const CommandStackItem* after = nullptr) const;
    bool nextAvailableFiberIsPaused() const;
    void clearAllNestedPause();
    void SetInZDSCommand(bool inCommand);
    bool ZrxAppIsDoingZDSCommand() const;
    int GetRxCommand() const;
    void zrxCallNativeFunction(CommandStackItem* item);

    // The next event of any device.
    int select_device(idevpkt* packet, ZrString* line); // null: keys that edit the line change tbfr alone
    void ptrinput(idevpkt* packet);

    // Single keys and printed text.
    unsigned conin(tagKeyboardBufItem& item);
    unsigned conin();
    unsigned conrdy();
    unsigned get_kbd();
    unsigned aconin_wait();
    unsigned fconin();
    int curskey(short code);
    static int prifilter(int virtualKey);
    static bool LayoutSwitchToPreviousOrNextTab(bool next);
    int oschar(wchar_t c);
    int oschar(wchar_t c, bool noEcho);
    bool isLastKeyQuiet() const; // it came from a program that doesn't want it shown
    int osstring(const wchar_t* text, int n);
    int conout(wchar_t c);
    int conout(wchar_t c, bool noEcho);
    void more(int on);
    int flush_tchar();
    int set_sys_cursor_type(int kind);
    int sysCursorType() const;

    CommandStack* commandStack() const;
    CZrScriptControlStack* scriptControl() const;
    CZrMenuData& menuData();
    const CZrMenuData& menuData() const;
    CZrUserInputDocumentData& inputData();
    InputRequestRecord& requestRecord();
    ZrBag* bag() const; // never null
    resbuf*& result();  // of the last call through the list interface

    short waitState() const;
    bool editorReady() const;
    void setEditorReady(bool ready);
    bool appContextCommand() const;
    void setAppContextCommand(bool running);
    bool inputRequest() const; // the throat is paused for input by hand
    void setInputRequest(bool open);
    void requestModelessInterrupt();
    bool charsStuffed() const;
    void setCharsStuffed(bool stuffed);
    bool lastCharEchoed() const;

private:
    struct State;
    std::unique_ptr<State> m;

    void charsWereStuffed(const wchar_t* text, int n, bool run);
    bool isReadyForCommands();
    bool nothingDrivesInput() const;
    void letHostTurn();
    void pauseOutput();
    class SynchronousRun;
    friend class DeviceSelection;
    friend class PointerTranslation;
    friend class RunningThroatPusherPopper;
};

// The throat of the current document; null before the start and without a document.
CCmdThroat* GetActiveCmdThroat();

// Leaves the running throats as they were, on every way out of a loop.
class RunningThroatPusherPopper
{
public:
    explicit RunningThroatPusherPopper(CCmdThroat* throat);
    ~RunningThroatPusherPopper();
    RunningThroatPusherPopper(const RunningThroatPusherPopper&) = delete;
    RunningThroatPusherPopper& operator=(const RunningThroatPusherPopper&) = delete;

    void forgetDestroyed() { m_throat = nullptr; }

private:
    CCmdThroat* m_throat;
};

// Told about everything that is stuffed, and before each wait for input.
class CCmdThroatReactor
{
public:
    virtual void charsStuffed(ZrApDocument* document, const wchar_t* text) = 0;
    virtual void pollForInput(ZrApDocument* document) = 0;

    static void addReactor(CCmdThroatReactor* reactor);
    static void removeReactor(CCmdThroatReactor* reactor);
    static void sendCharsStuffedNotification(CCmdThroat* throat, const wchar_t* text);
    static void sendPollForInputNotification(CCmdThroat* throat);

protected:
    ~CCmdThroatReactor() = default;
};

// Says in which context the running code stands. No loop has a fiber of its own here.
class ZrFiber
{
public:
    static bool IsSessionFiber();
    static bool IsSessionOrDocumentFiber();
};
