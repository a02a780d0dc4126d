/*
 * Feeds text from programs into the editor as if it had been typed, and keeps the switch that
 * tells whether messages of other programs are filtered. A menu macro can go to any document,
 * which becomes current for the length of the call. do_cmd works on the current document instead:
 * it changes how input is echoed and recorded, hands over the text and then puts the old state
 * back. The filter switch is one value for the whole process.
 */
#include "commandloop/program_input.h"

#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "commandline/command_line.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "documents/CContextSwitch.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "input/CZrCoreInput.h"
#include "requests/DocumentInput.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "undo/undo_scope.h"

namespace
{

bool filtersMessages = true;

// Programs need no boxes at the pointer. Nobody hears of it, and UNDO doesn't know.
class WithoutPointerInput
{
public:
    WithoutPointerInput() { set(off); }
    ~WithoutPointerInput() { set(m_before); }
    WithoutPointerInput(const WithoutPointerInput&) = delete;
    WithoutPointerInput& operator=(const WithoutPointerInput&) = delete;

private:
    static constexpr short off = -1;

    void set(short mode)
    {
        const WithoutUndo unrecorded;
        // Modes 1 and 3 become -1 and return at the end: 3, -1, 3. With other values, the variable
        // isn't written at all.
        if (m_isOn)
            ZrRxVariablesDictionary::setInt16(m_variable, mode);
    }

    ZrRxVariable* const m_variable = ZrRxVariablesDictionary::get()->getVariable(L"DYNMODE");
    // The order of these members matters: the reactors are silenced before the constructor's body
    // writes the variable, and they hear again only after the destructor's body has written it
    // back.
    const ZrRxVariableDisableReactorEvents m_quietly{m_variable};
    const short m_before = ZrRxVariablesDictionary::getInt16(m_variable);
    const bool m_isOn = m_before == 1 || m_before == 3;
};

} // namespace

bool zredEnableOleMessageFilter(bool enable)
{
    return std::exchange(filtersMessages, enable);
}

bool zredIsOleMessageFilterEnabled()
{
    return filtersMessages;
}

Zorv::ErrorStatus zredSendMenuStringToExecute(ZrApDocument* document, const wchar_t* macro, bool echo)
{
    if (!document || !macro)
        return Zorv::eBadArgument;
    const CContextSwitch current(document);
    CCmdThroat* const throat = GetActiveCmdThroat();
    // A document without a throat and a macro that is turned down give the same error as a null
    // argument.
    return throat && throat->sendMenuStringToExecute(macro, echo, false) ? Zorv::eOk : Zorv::eBadArgument;
}

int do_cmd(const wchar_t* text, bool keepPicked, bool isMenuMacro, bool echo, bool atOnce)
{
    constexpr wchar_t CancelKey = 3;
    CCmdThroat* throat = GetActiveCmdThroat();
    ZrApCommandLineEditor* editor = throat ? commandLineOf(*throat) : nullptr;
    DocumentCommands* commands = documentCommands();
    DocumentInput* input = documentInput();
    if (!editor || !commands || !input)
        return Zorv::eNoDocument;

    // Everything the text must not inherit from the user's own input is swapped here. The guard
    // holds copies of the old values, so they return on each way out, also when the command
    // throws.
    const bool echoOff = std::exchange(input->echoOff, !echo);
    const bool records = std::exchange(commands->recordsNames, echo);
    const MultipleCommand multiple = std::exchange(commands->multiple, MultipleCommand::Off);
    ZrScopeGuard restore([=] {
        input->echoOff = echoOff;
        commands->recordsNames = records;
        commands->multiple = multiple;
    });

    const ZrString typed(text);
    const bool hasTyped = !editor->promptAndInput()->inputBuffer()->isEmpty();
    // A macro that ends in a backslash and does not begin with a cancel goes on with the line the
    // user has begun. With half a line typed, "_LINE \" makes the last argument of stuff false,
    // while the same macro after a Ctrl+C makes it true.
    const bool continuesInput =
        isMenuMacro && !typed.empty() && typed[0] != CancelKey && typed.ends_with(L"\\");
    // Must be asked before the text runs, since its commands may take or drop what is picked.
    const bool hadPicked = hasPickedFirst();
    const WithoutPointerInput noBoxes;
    // Text that isn't a menu macro passes true for the third argument, whatever `atOnce` says.
    const int result =
        CCmdThroat::stuff(text, isMenuMacro, !isMenuMacro || atOnce, !echo, hasTyped && !continuesInput);
    // The picked objects are refilled from the document's previous selection. If nothing was
    // picked beforehand, that older selection must not suddenly appear as picked.
    if (keepPicked && hadPicked) {
        pickedFirst().replace(documentSelections()->previous);
        tellPickedChanged();
    }
    return result;
}
