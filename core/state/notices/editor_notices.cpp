/*
 * Passes each notice on to the one ZrEditorImp, if there is one, so that callers needn't check for
 * it. Plain notices go through withEditor and are dropped without an editor, while those with an
 * answer go through askEditor, which then gives a default that lets the operation go on. Many
 * functions are generated from notices.inc by the macros below. The others are written out, many
 * since they add something, such as the current drawing, a check or an answer.
 */
#include "notices/editor_notices.h"
#include "application/current_drawing.h"
#include "notices/ZrEditorImp.h"

namespace
{

// Runs the call before it returns, so the lambdas may capture the caller's parameters by
// reference.
template <class Call> void withEditor(const Call& call)
{
    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        call(editor);
}

// The first argument also sets the result type: true makes it bool, and Zorv::eOk makes it the
// type of that status. What the call returns is converted to it.
template <class Result, class Call> Result askEditor(Result withoutEditor, const Call& call)
{
    ZrEditorImp* editor = ZrEditorImp::zrEditorObj();
    return editor ? call(editor) : withoutEditor;
}

} // namespace

// These two expand to nothing, so entries of these kinds in the list yield no function here.
#define ZR_EVENT(name, notice, parameters, arguments)
#define ZR_NOTICE(name, notice, parameters, arguments)
// The name is pasted into both functions: ViewChanged gives zredSendViewChanged, which calls
// sendViewChanged. Parameters and arguments must bring their own parentheses, even when empty, as
// none are added here.
#define ZR_EXPORTED(name, notice, parameters, arguments)                                                     \
    void zredSend##name parameters                                                                           \
    {                                                                                                        \
        withEditor([&](ZrEditorImp* editor) { editor->send##name arguments; });                              \
    }
#define ZR_EXPORTED_EVENT ZR_EXPORTED
// Drops the listener class, which matters to the editor's side and not to the function that passes
// the notice on.
#define ZR_SPECIAL(name, Listener, notice, parameters, arguments)                                            \
    ZR_EXPORTED(name, notice, parameters, arguments)
#include "notices/notices.inc"

bool zredSendCommandWillStart(const wchar_t* name)
{
    // True without an editor, or else no command could start before there is one.
    return askEditor(true, [&](ZrEditorImp* editor) { return editor->sendCommandWillStart(name); });
}

void zredSendUnknownCommand(const wchar_t* name, ZrArray<ZorvAppInfo*>* applications)
{
    withEditor([=](ZrEditorImp* editor) { editor->sendUnknownCommand(name, applications); });
}

void zredSendCommandEnded(const wchar_t* name)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendCommandEnded(name); });
}

void zredSendCommandCancelled(const wchar_t* name)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendCommandCancelled(name); });
}

void zredSendCommandFailed(const wchar_t* name)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendCommandFailed(name); });
}

void zredSendLayoutToBeSwitched(const wchar_t* from, const wchar_t* to)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendLayoutToBeSwitched(from, to); });
}

void zredSendLayoutSwitched(const wchar_t* name)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendLayoutSwitched(name); });
}

void zredSendLispEnded()
{
    withEditor([](ZrEditorImp* editor) { editor->sendLispEnded(); });
}

void zredSendLispCancelled()
{
    withEditor([](ZrEditorImp* editor) { editor->sendLispCancelled(); });
}

void zredSendModelessOperationEnded(const wchar_t* context)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendModelessOperationEnded(context); });
}

void zredSendPickfirstModified()
{
    withEditor([](ZrEditorImp* editor) { editor->sendPickfirstModified(); });
}

// While a drawing is being set up its variables change all the time, and nobody can use them yet.

void zredSendSysVarWillChange(const wchar_t* name)
{
    withEditor([&](ZrEditorImp* editor) {
        if (editor->isEditorReady())
            editor->sendSysVarWillChange(name);
    });
}

void zredSendSysVarChanged(const wchar_t* name, bool success)
{
    withEditor([&](ZrEditorImp* editor) {
        // Asked again here and not remembered from the notice before the change. If the editor
        // gets ready between the two, listeners hear of this change without its announcement.
        if (editor->isEditorReady())
            editor->sendSysVarChanged(name, success);
    });
}

// ---- Files of the current drawing

void zredSendBeginDxfIn()
{
    // curDwg is read when the notice is sent, so the drawing concerned must be the current one at
    // that moment. Without an editor it isn't read at all.
    withEditor([](ZrEditorImp* editor) { editor->sendBeginDxfIn(curDwg); });
}

void zredSendAbortDxfIn()
{
    withEditor([](ZrEditorImp* editor) { editor->sendAbortDxfIn(curDwg); });
}

void zredSendDxfInComplete()
{
    withEditor([](ZrEditorImp* editor) { editor->sendDxfInComplete(curDwg); });
}

void zredSendBeginDxfOut()
{
    withEditor([](ZrEditorImp* editor) { editor->sendBeginDxfOut(curDwg); });
}

void zredSendAbortDxfOut()
{
    withEditor([](ZrEditorImp* editor) { editor->sendAbortDxfOut(curDwg); });
}

void zredSendDxfOutComplete()
{
    withEditor([](ZrEditorImp* editor) { editor->sendDxfOutComplete(curDwg); });
}

void zredSendDwgFileOpened(const wchar_t* fileName)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendDwgFileOpened(curDwg, fileName); });
}

Zorv::ErrorStatus zredSendBeginSave(ZrDbDatabase* database, const wchar_t* fileName)
{
    // Without an editor there is nobody to object, so the save may go on.
    return askEditor(Zorv::eOk,
                     [&](ZrEditorImp* editor) { return editor->sendBeginSave(database, fileName); });
}

void zredSendSaveComplete(ZrDbDatabase* database, const wchar_t* fileName)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendSaveComplete(database, fileName); });
}

void zredSendAbortSave(ZrDbDatabase* database, Zorv::ErrorStatus why, const wchar_t* text)
{
    withEditor([&](ZrEditorImp* editor) { editor->sendAbortSave(database, why, text); });
}

// ---- The end

Zorv::ErrorStatus zredSendBeginDocCloseAndAbort(ZrDbDatabase* database)
{
    // Without a drawing there is nothing to close. This answers before the editor is asked, so
    // listeners don't get a null database from here.
    if (!database)
        return Zorv::eOk;
    return askEditor(Zorv::eOk,
                     [&](ZrEditorImp* editor) { return editor->sendBeginDocCloseAndAbort(database); });
}

Zorv::ErrorStatus zredSendBeginCloseAll()
{
    return askEditor(Zorv::eOk, [](ZrEditorImp* editor) { return editor->sendBeginCloseAll(); });
}

Zorv::ErrorStatus zredSendBeginQuit()
{
    // Returns the editor's status as it is; the caller has to heed it, since nothing here stops
    // the quitting.
    return askEditor(Zorv::eOk, [](ZrEditorImp* editor) { return editor->sendBeginQuit(); });
}
