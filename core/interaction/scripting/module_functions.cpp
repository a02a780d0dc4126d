#include "scripting/module_functions.h"

#include <memory>

#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/open_count.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "registry/application_entry.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "runtime/fold.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/utf8.h"
#include "settings/search_path.h"
#include "throat/lisp_requests.h"
#include "throat/list_errors.h"
#include "throat/list_evaluator.h"
#include "throat/module_failures.h"

namespace
{
const wchar_t* groupOfDrawing() // null: there is none
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocImpDocument* const document = documents ? documents->curDocumentImp() : nullptr;
    return commandRegistry() && document ? document->commandGroupName() : nullptr;
}

// Null while the drawing has none.
const CommandGroup* functionsOfDrawing()
{
    const wchar_t* const name = groupOfDrawing();
    return name ? commandRegistry()->findGroup(name) : nullptr;
}

ZrEdCommand* findFunction(const wchar_t* name)
{
    const CommandGroup* const functions = functionsOfDrawing();
    if (!functions || !name || !*name)
        return nullptr;
    const ZrString known = ZrString(name).makeUpper();
    for (const bool global : {false, true})
        if (ZrEdCommand* const found = commandRegistry()->findCommandInGroup(known, functions, global, false,
                                                                             CommandFlag::LispDefined, 0))
            return found;
    return nullptr;
}

void forget(ZrEdCommand* function)
{
    if (function)
        commandRegistry()->removeCmd(groupOfDrawing(), ZrString(function->globalName()));
}

// --- One call ---

struct Failure { // of the function that runs
    ZrString text;
    bool isSet = false;
};

// What the module knew of the function that it ran before comes back with the end of the call.
class Call
{
public:
    Call(RxZDSAppTableEntryType& module, int code, const resbuf* arguments)
        : m_module(module), m_before(module), m_arguments(zrutCopyRb(arguments)), m_caller(setGApp(&module))
    {
        module.args = m_arguments.get();
        module.result = nullptr;
        module.resultType = RTVOID;
        module.functionCode = code;
        ++module.depth;
    }
    ~Call()
    {
        zrutRelRb(m_module.result);
        setGApp(m_caller);
        m_module = m_before;
    }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;

    resbuf* takeResult() { return std::exchange(m_module.result, nullptr); }

private:
    RxZDSAppTableEntryType& m_module;
    const RxZDSAppTableEntryType m_before;
    const ValueList m_arguments;
    RxZDSAppTableEntryType* const m_caller;
};

bool run(const ZrEdCommand& function, const RxZDSAppTableEntryType& module)
{
    if (!function.functionAddr())
        return module.module && module.depth == 1 && module.module->sendAppMessage(ZrRx::CallFunction) == 0;
    const int openBefore = zr::openCount();
    try {
        const int answer = reinterpret_cast<int (*)()>(function.functionAddr())();
        closeWhatIsLeftOpen(function.globalName(), openBefore);
        return answer == 0 || answer == 1 || answer == 100;
    } catch (...) {
        zrdbHostApplicationServices()->reportUnhandledZrxException(zrrxThrownReason().c_str(),
                                                                   function.globalName());
        closeWhatIsLeftOpen(function.globalName(), openBefore);
        return false;
    }
}

// A text within an expression: nothing in it can end it.
ZrString quoted(const ZrString& text)
{
    ZrString whole = L"\"";
    for (const wchar_t character : text) {
        if (character == L'"' || character == L'\\')
            whole += L'\\';
        whole += character;
    }
    return whole + L"\"";
}

// Once; an error within the error function ends the call.
void handleFailure()
{
    ZrDocGlobals* const document = GetDocGlobals();
    if (!document || !document->part<Failure>().isSet || !listEvaluator())
        return;
    const ZrString text = std::exchange(document->part<Failure>(), {}).text;
    const auto answer = listEvaluator()->evaluate(ZrString::format(L"(*error* %s)", quoted(text)), false);
    zrutRelRb(answer.value);
    document->part<Failure>() = {};
}

int invoke(const ZrEdCommand& function, const resbuf* arguments, resbuf** result, int* type)
{
    RxZDSAppTableEntryType& module = function.commandApp() ? *function.commandApp() : *coreApplication();
    Call call(module, function.functionCode(), arguments);
    const bool succeeded = run(function, module);
    *type = module.resultType;
    *result = call.takeResult();
    handleFailure();
    return listStatus(succeeded);
}

int invoke(const wchar_t* name, const resbuf* arguments, resbuf** result, int* type)
{
    const ZrEdCommand* const function = findFunction(name);
    return function ? invoke(*function, arguments, result, type) : ListStatus::Error;
}

} // namespace

// --- Definitions ---

int zredDefun(const wchar_t* name, int code)
{
    return zredDefunEx(name, name, code);
}

int zredDefunEx(const wchar_t* globalName, const wchar_t* localName, int code)
{
    if (!enableLisp())
        return ListStatus::Normal;
    const wchar_t* const group = groupOfDrawing();
    if (!group || !globalName || !*globalName || !localName || !*localName || !getGApp())
        return ListStatus::Error;
    forget(findFunction(localName));
    forget(findFunction(globalName));
    ZrEdCommand* function = nullptr;
    return listStatus(commandRegistry()->addCommand(group, globalName, localName, CommandFlag::LispDefined,
                                                    nullptr, nullptr, code, {}, &function) == Zorv::eOk);
}

int zredUndef(const wchar_t* name, int)
{
    if (!enableLisp())
        return ListStatus::Normal;
    ZrEdCommand* const function = findFunction(name);
    forget(function);
    return listStatus(function);
}

int zredRegFunc(int (*address)(), int code)
{
    if (!enableLisp())
        return ListStatus::Normal;
    if (const CommandGroup* const functions = functionsOfDrawing())
        for (const auto& [name, function] : functions->names(true))
            if (function->commandApp() == getGApp() && function->functionCode() == code) {
                function->functionAddr(reinterpret_cast<CommandFunction>(address));
                return ListStatus::Normal;
            }
    return ListStatus::Error;
}

bool isListFunction(const wchar_t* name)
{
    return enableLisp() && findFunction(name);
}

// --- Within a function ---

int zredGetFunCode()
{
    const RxZDSAppTableEntryType* const module = getGApp();
    return module ? module->functionCode : -1;
}

const resbuf* zredGetArgs()
{
    const RxZDSAppTableEntryType* const module = getGApp();
    return module ? module->args : nullptr;
}

int returnFromFunction(resbuf* value, short type)
{
    const ValueList owned(value);
    RxZDSAppTableEntryType* const module = getGApp();
    if (!module || module->depth == 0)
        return ListStatus::Error;
    zrutRelRb(std::exchange(module->result, nullptr));
    module->result = zrutCopyRb(owned.get());
    module->resultType = type;
    return ListStatus::Normal;
}

int zredRetList(const resbuf* list)
{
    return returnFromFunction(zrutCopyRb(list), ItemType::ListBegin);
}

int zredRetVal(const resbuf* value)
{
    if (!value)
        return ListStatus::Error;
    resbuf single = *value;
    single.next = nullptr;
    return returnFromFunction(zrutCopyRb(&single), ItemType::Buffer);
}

int zredRetNil()
{
    return returnFromFunction(nullptr, ItemType::Nil);
}

int zredRetVoid()
{
    return returnFromFunction(nullptr, RTVOID);
}

int zrediSetFailString(const char* text)
{
    ZrDocGlobals* const document = GetDocGlobals();
    if (!document || (text && document->part<Failure>().isSet)) // the first one is the reason
        return 0;
    document->part<Failure>() = {text ? zr::fromUtf8(text) : ZrString(), text != nullptr};
    return 1;
}

// --- List programs ---

int zdsi_invoke(const resbuf* call, resbuf** result, int* type)
{
    int unwanted = RTVOID;
    int& kind = type ? *type : unwanted;
    kind = RTVOID;
    if (!result)
        return ListStatus::Error;
    *result = nullptr;
    if (!enableLisp() || !call || call->restype != RTSTR)
        return ListStatus::Error;
    return invoke(call->value.stringValue, call->next, result, &kind);
}

int zredInvoke(const resbuf* call, resbuf** result)
{
    return enableLisp() ? zdsi_invoke(call, result, nullptr) : ListStatus::Failed;
}

int zredGetSym(const wchar_t* name, resbuf** value)
{
    if (!enableLisp())
        return ListStatus::Failed;
    if (!name || !*name)
        return failed(ListError::InvalidSymbol);
    if (!value)
        return failed(ListError::NoValue);
    const ManageUserBreak whole(true);
    int type = RTVOID;
    const int status = invoke(L"SL-GETSYM", ValueList(zrutBuildList(RTSTR, name, 0)).get(), value, &type);
    if (*value && (*value)->restype == ItemType::Nil && !(*value)->next) {
        zrutRelRb(*value);
        *value = nullptr;
    } else if (type == ItemType::ListBegin) {
        resbuf* const begin = zrutNewRb(ItemType::ListBegin);
        begin->next = *value;
        resbuf* last = begin;
        while (last->next)
            last = last->next;
        last->next = zrutNewRb(ItemType::ListEnd);
        *value = begin;
    }
    return status;
}

int zredPutSym(const wchar_t* name, resbuf* value)
{
    if (!enableLisp())
        return ListStatus::Failed;
    if (!name || !*name || ZrString(name).find_first_of(L"()\" .;'") != ZrString::npos)
        return failed(ListError::InvalidSymbol);
    if (!value)
        return failed(ListError::NoValue);
    if (value->next && value->restype != ItemType::ListBegin)
        return failed(ListError::NotAList);
    const ManageUserBreak whole(true);
    const ValueList arguments(zrutBuildList(RTSTR, name, 0));
    arguments->next = zrutCopyRb(value);
    resbuf* result = nullptr;
    int type = RTVOID;
    const int status = invoke(L"SL-PUTSYM", arguments.get(), &result, &type);
    zrutRelRb(result);
    return status;
}

void reclaimSelectionSets()
{
    resbuf* result = nullptr;
    zredInvoke(ValueList(zrutBuildList(RTSTR, L"SL-GC", 0)).get(), &result);
    zrutRelRb(result);
}

// --- Modules ---

bool findModuleFile(const wchar_t* name, ZrString& path)
{
    for (const wchar_t* const extension : {L"zrx", L"zdx", L"zcx"})
        if (MainSearchPath::FindAlternateExtension(name, extension, path, 0))
            return true;
    return false;
}
