// Reads one item of input: typed text, a pick, a macro, a script's line or a program's value.
// Every prompt stands on this; CZrGetUserInput makes points, numbers and keywords of what it reads.
#pragma once

#include <optional>

#include "base/Notice.h"
#include "geometry/points.h"
#include "input/refusals.h"
#include "requests/prompts.h"
#include "requests/upacket.h"
#include "runtime/resbuf.h"

class CZrMenuData;
class DestroyedDocWatcher;
struct DocumentInput;
struct InputRequestRecord;
enum class InputEvent : int;

// How a string read ends; other modes keep the packet's bits.
namespace StringMode
{
inline constexpr int Field = 0;        // at a space outside parentheses and strings
inline constexpr int Line = 1;         // at Enter
inline constexpr int NonBlankLine = 2; // at Enter, or at a space before anything else
inline constexpr int PatientField = 3; // a field that a cancel on an empty line doesn't end
} // namespace StringMode

// MENUECHO
namespace MenuEcho
{
inline constexpr int Off = 0x1;
inline constexpr int NoSwitch = 0x4; // Ctrl+P in a macro changes nothing
inline constexpr int ShowsExpressions = 0x8;
} // namespace MenuEcho

extern Notice<> programHasEnded; // an expression at the prompt: the user is to see what it has changed

class CZrCoreInput
{
public:
    CZrCoreInput();
    CZrCoreInput(int flags, const wchar_t* keywords);
    ~CZrCoreInput();
    CZrCoreInput(const CZrCoreInput&) = delete;
    CZrCoreInput& operator=(const CZrCoreInput&) = delete;

    // The last input.
    bool isCancel() const;
    int getDelimiter() const { return m_delimiter; }
    const ZrString& inputBuf() const { return m_input; }
    ZrString& line() { return m_input; }
    void setInput(const wchar_t* text);
    void setInput(const ZrString& text);
    bool isMultipointSelecting() const { return m_multipointSelecting; }

    upacket& packet() { return m_packet; }
    const upacket& packet() const { return m_packet; }

    // Strings. Results: the length, or UDStatus.
    int getdat(int mode, upacket* packet);
    int getdats(int mode);
    int getdatx(int mode, upacket* packet);
    int getdatx(int mode);
    int gfield(ZrString& text);
    int gline(ZrString& text);

    // One item, whatever it is: its length, or -3 while a program's command is being set up.
    int egetdat(upacket* packet);
    int egetdat();
    int GetRawInput(upacket* packet);

    void badinput(const wchar_t* message, int reprompt); // null: the usual words
    bool HandleTransparentCommandRequest(const upacket* packet);
    void echo_tbfr();
    unsigned char GetMenuInputStatus();

    // Prompts, formatted.
    template <class... Values> void prompt(const wchar_t* format, const Values&... values);
    template <class... Values>
    void promptdf(const wchar_t* def, const wchar_t* format, const Values&... values);
    template <class... Values> bool yorn(int def, const wchar_t* format, const Values&... values);

    // Menu macros.
    void ResumeSuspendedMenuItem(bool resumeProgram);
    void FlushMenuItem();
    void ClearBackslashWaitFlag(); // the user has answered; the macro goes on
    // What follows a "$": an expression, or a request to the menus. True: now it is what is to be read
    // instead.
    bool dollarcm(ZrString& text);

    static ZrApCommandLineEditor* commandLineEditor();
    static ZrApInputBufferImp* commandLineInputBuffer();
    static bool commandLineInputBufferIsEmpty();

protected:
    bool validate(const wchar_t* text); // by the application; tells the user why not

    CZrMenuData* m_pMenuData = nullptr;             // the throat's; null without one: nothing is read
    InputRequestRecord* m_pRequestRecord = nullptr; // the throat's
    int m_delimiter = 0;
    ZrString m_input;
    bool m_multipointSelecting = false;
    CZrUserInputPromptData m_packet;

private:
    short m_parenDepth = 0; // of an expression that goes on over several lines
    bool m_inQuote = false;
    wchar_t m_item[3] = {};
    bool m_transparentFlag = false;
    const bool m_countedAsSession;

    int userInput(upacket& packet, CCmdThroat& throat, DocumentInput& document);
    std::optional<int> lsdval(const upacket& packet); // of the program that runs the command
    int takeEscape();                                 // as if the user had pressed it
    void handOver(const zds_name& name, const std::optional<ZrGePoint3d>& point);
    // An answer that is an expression becomes its value. −1: that is none, read again.
    int processLispInputIfNeeded(upacket& packet, int length);
    static bool takesExpressions(const upacket& packet);
    // Lines of programs that are pasted, and what stands behind an expression in a script.
    static bool isCommentAtPrompt(const ZrString& text);
    int EvaluateExpression(const upacket& packet, ZrString text, const DestroyedDocWatcher& drawing);
    void runProgramInside(const ZrString& call); // a list program's command, while another one waits
    int takeValue(const resbuf* value, const upacket& packet);
    int readItem(upacket& packet, CCmdThroat& throat);
    bool takeQueuedCommand(CCmdThroat& throat);
    void replaceModeBits(int mode, upacket& packet);
    friend class RawInput;
};

// Between drafting aids and the command line.
void PrintToggledVariableOnCommandLine(short on, const wchar_t* name);
int zredChangeSnapPair(int pair); // isometric plane: 0 left, 1 top, 2 right

bool askYesOrNo(const ZrString& question, int def);

template <class... Values> void CZrCoreInput::prompt(const wchar_t* format, const Values&... values)
{
    if (format)
        ::prompt(ZrString::format(format, values...));
}

template <class... Values>
void CZrCoreInput::promptdf(const wchar_t* def, const wchar_t* format, const Values&... values)
{
    if (format)
        ::prompt(ZrString::format(L"%s <%s>: ", ZrString::format(format, values...), def));
}

template <class... Values> bool CZrCoreInput::yorn(int def, const wchar_t* format, const Values&... values)
{
    return format ? askYesOrNo(ZrString::format(format, values...), def) : def != 0;
}
