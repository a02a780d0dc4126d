// List programs that each drawing begins with.
#include <utility>

#include "application/host_hooks.h"
#include "application/say.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/FileSystem.h"
#include "pal/View.h"
#include "scripting/message_names.h"
#include "scripting/module_functions.h"
#include "settings/folder_list.h"
#include "settings/product_texts.h"
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "throat/lisp_requests.h"
#include "throat/list_evaluator.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "ui/QnHostTaskDialog.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

namespace
{
void invoke(const ValueList& call)
{
    resbuf* result = nullptr;
    zredInvoke(call.get(), &result);
    zrutRelRb(result);
}

void load(const ZrString& name, const short (&settings)[5])
{
    ValueListBuilder call;
    call.add(zrutBuildList(RTSTR, L"SL-LOAD", RTSTR, name.c_str(), 0));
    for (const short each : settings)
        call.add(RTSHORT).shortValue = each;
    invoke(call.take());
}

bool isThere(const ZrString& name)
{
    ZrString path;
    return MainSearchPath::FindAlternateExtension(name, L"lsp", path, 0);
}

bool hasValue(const wchar_t* symbol)
{
    resbuf* value = nullptr;
    zredGetSym(symbol, &value);
    return ValueList(value) != nullptr;
}

// Whoever keeps his programs in the file that only the first drawing reads misses them in the second. He is
// asked once, unless he has a file for each drawing.
void askAboutUsersFile(const ZrString& program)
{
    constexpr int eachDrawing = 1002, onlyFirst = 1001;
    static bool hasAsked = false;
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (hasAsked || zredIsInBackgroundMode() || ZrApDocImpManager::zrDocMgrObj()->documentCount() < 2 ||
        getSysVarInt(L"ZORVLSPASDOC") || !throat || throat->scriptControl()->isScriptActive() ||
        isThere(program + L"doc") || !isThere(program))
        return;
    hasAsked = true;
    QnHostTaskDialog dialog;
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"ZorvLISP.LoadSettings"))
        return;
    dialog.setUnanswered(onlyFirst);
    setSysVarInt(L"ZORVLSPASDOC", dialog.showDialog({}) == eachDrawing);
}
// Its patterns and linetypes lie over those of the program: a hatch may look otherwise, and nobody would
// know.
void tellMissingOffice()
{
    static bool isTold = false;
    if (std::exchange(isTold, true))
        return;
    for (const ZrString& folder : splitFolders(officeFolders()))
        if (!Quenlark::Zorvexa::PAL::FileSystem::exists(folder))
            sayLoss(Message::OfficeIsMissing, folder);
}
} // namespace

// Of this release, of the program, of each drawing; the evaluator finds the files, and knows the numbers. A
// menu has one of its own name. What a file has defined as s::startup runs when the drawing is ready.
void startListPrograms(bool hasOneDrawing)
{
    constexpr std::size_t longestName = 8;
    tellMissingOffice();
    if (!enableLisp())
        return;
    const ZrString program = ZrString(thisProgram()).substr(0, longestName);
    const ZrString release = ZorvVersionInfo::releaseMarketVersion();
    listEvaluator()->beginDrawing();
    askAboutUsersFile(program);
    load(program + release, {1, 1, 1, 0, 0});
    load(program, {0, 1, 1, 1, 0});
    load(program + release + L"doc", {0, 1, 1, 0, 0});
    load(program + L"doc", {0, 1, 1, 0, 1});
    ZrString menu;
    if (!zredIsInBackgroundMode() &&
        MainSearchPath::FindExactName(getSysVarString(L"MENUNAME") + L".mnl", menu, 0))
        load(menu, {0, 1, 1, 0, 0});
    constexpr const wchar_t* usersStart = L"s::startup";
    const wchar_t* const start = hasOneDrawing ? usersStart : L"s::startup-load";
    ZrString call;
    if (isListFunction(start))
        call = ZrString::format(L"(%s)", start);
    else if (hasValue(usersStart))
        call = ZrString::format(L"(progn (%s) (princ))", usersStart); // nobody has asked for its value
    if (call.empty())
        return curDocUndoController()->forgetSteps(); // U takes back what the user does
    invoke(ValueList(zrutBuildList(RTSTR, L"SL-START", 0)));
    zds_queueexpr(call);
}

[[maybe_unused]] static const bool isKnown = [] {
    listPrograms = {isListFunction, startListPrograms, reclaimSelectionSets};
    return true;
}();
