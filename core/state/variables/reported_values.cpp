// What variables report of the program, the user's folders, the clock and the document.
#include <chrono>
#include <cmath>
#include <ctime>
#include <filesystem>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/annotative_objects.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDate.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbLongTransaction.h"
#include "documents/current_document.h"
#include "documents/sheet_sets.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/folders.h"
#include "pal/Locale.h"
#include "pal/Process.h"
#include "runtime/code_pages.h"
#include "runtime/utf8.h"
#include "settings/computer.h"
#include "settings/product_texts.h"
#include "settings/program_folders.h"
#include "settings/start_profile.h"
#include "undo/ZrDocUndoController.h"
#include "variables/value_places.h"
#include "variables/value_rows.h"

namespace
{
using Value = SysvarValue;
namespace Locale = Quenlark::Zorvexa::PAL::Locale;

ZrString asFolder(const wchar_t* path)
{
    const ZrString folder = path;
    return folder.empty() || folder.ends_with(L"/") ? folder : folder + L"/";
}

ZrString rootFolder(Zorv::ErrorStatus (ZrDbHostApplicationServices::*which)(const wchar_t*&))
{
    const wchar_t* folder = nullptr;
    return (zrdbHostApplicationServices()->*which)(folder) == Zorv::eOk ? asFolder(folder) : ZrString();
}

// 20261223.143005123: date and time as digits.
double calendarDate()
{
    const ZrDbDate now(ZrDbDate::kLocalNow);
    const double time =
        now.hour() / 1e2 + now.minute() / 1e4 + (now.second() + now.millisecond() / 1e3) / 1e6;
    return now.year() * 10000 + now.month() * 100 + now.day() + time;
}

int milliseconds()
{
    using namespace std::chrono;
    return static_cast<int>(
        duration_cast<std::chrono::milliseconds>(steady_clock::now().time_since_epoch()).count());
}

int undoControl()
{
    const ZrDocUndoController* history = curDocUndoController();
    if (!history)
        return 0;
    constexpr int isOn = 1, keepsOneStep = 2, groupsMacros = 4, isInGroup = 8, groupsZoomAndPan = 16,
                  groupsLayerChanges = 32;
    const int kept = std::abs(history->controlFlag());
    return (kept == 2   ? isOn
            : kept == 1 ? isOn | keepsOneStep
                        : 0) |
           (history->isAuto() ? groupsMacros : 0) | (history->isInGroup() ? isInGroup : 0) |
           (gUndoZoomPanGrouping ? groupsZoomAndPan : 0) | (gUndoLayerGrouping ? groupsLayerChanges : 0);
}

// To which the layout in front belongs.
ZrString sheetSetOfLayout()
{
    ZrString name;
    if (curDwg)
        DwgOpenLocal::getLayoutSheetSetName(curDwg, zrdbLayoutManager()->getActiveLayoutName(true, curDwg),
                                            name);
    return name;
}

// Of the block or reference that is edited in place.
ZrString editedReference()
{
    ZrString name;
    const ZrDbObjectId current = GetDocGlobals() ? GetDocGlobals()->currentLongTransaction() : ZrDbObjectId();
    if (const ZrDbObjectPointer<ZrDbLongTransaction> transaction(current); transaction)
        transaction->getLongTransactionName(name);
    return name;
}

struct Row {
    const wchar_t* name;
    void (*read)(Value& value);
};

// What nothing in a drawing can have yet is reported as a drawing without it.

constexpr Row rows[] = {
    {L"ACTRECORDERSTATE", [](Value& v) { v.number = 0; }},
    {L"ALLOWASSOCACTIONS",
     [](Value& v) {
         v.number = curDwg && !zredIsDocumentInBlockEditor(ZrApDocImpManager::staticCurDocument());
     }},
    {L"BLOCKEDITOR",
     [](Value& v) { v.number = zredIsDocumentInBlockEditor(ZrApDocImpManager::staticCurDocument()); }},
    {L"CDATE", [](Value& v) { v.real = calendarDate(); }},
    {L"CGEOCS", [](Value& v) { v.text.clear(); }}, // drawings have no system of the earth yet
    {L"CPROFILE", [](Value& v) { v.text = GetRegProfileName(); }},
    {L"CPUTICKS", [](Value& v) { v.real = static_cast<double>(std::clock()); }},
    {L"DATE", [](Value& v) { v.real = ZrDbDate(ZrDbDate::kLocalNow).julianFraction(); }},
    {L"DIMANNO", [](Value& v) { v.number = curDwg && zrdbIsAnnotative(curDwg->dimstyle()); }},
    {L"DWGCODEPAGE", [](Value& v) { v.text = CodePageIdUtilities::codePageNameFromId(CodePageId::System); }},
    {L"FLATLAND", [](Value& v) { v.number = 0; }},
    {L"FULLOPEN", [](Value& v) { v.number = curDwg && !curDwg->isPartiallyOpened(); }},
    {L"LOCALE", [](Value& v) { v.text = Locale::getUserDefaultLocale().name(); }},
    {L"LOCALROOTPREFIX",
     [](Value& v) { v.text = rootFolder(&ZrDbHostApplicationServices::getLocalRootFolder); }},
    {L"LOGINNAME", [](Value& v) { v.text = zrGetUserName(); }},
    {L"MILLISECS", [](Value& v) { v.number = milliseconds(); }},
    {L"MYDOCUMENTSPREFIX", [](Value& v) { v.text = getMyDocumentsPath(); }},
    {L"NAVORBITRONDISPLAY", [](Value& v) { v.number = 0; }},
    {L"NODENAME", [](Value& v) { v.text = zr::fromUtf8(Quenlark::Zorvexa::PAL::Platform::machineName()); }},
    {L"PLATFORM", [](Value& v) { v.text = machine(); }},
    {L"PRODUCT", [](Value& v) { v.text = zrdbHostApplicationServices()->product(); }},
    {L"PROGRAM", [](Value& v) { v.text = zrdbHostApplicationServices()->program(); }},
    {L"REFEDITNAME", [](Value& v) { v.text = editedReference(); }},
    {L"ROAMABLEROOTPREFIX",
     [](Value& v) { v.text = rootFolder(&ZrDbHostApplicationServices::getRoamableRootFolder); }},
    {L"SAVEFILE", [](Value& v) { v.text = currentDocument() ? currentDocument()->temporaryFile() : L""; }},
    {L"SAVENAME", [](Value& v) { v.text = GetDocGlobals() ? GetDocGlobals()->saveFileName() : L""; }},
    {L"SCREENMODE", [](Value& v) { v.number = 3; }},
    {L"SSFOUND", [](Value& v) { v.text = sheetSetOfLayout(); }},
    {L"STARTINFOLDER", [](Value& v) { v.text = ZrApAppImp::theApp()->GetStartInFolderStr(); }},
    {L"SUNDATE", [](Value& v) { v.text.clear(); }}, // the sun itself has them
    {L"SUNTIME", [](Value& v) { v.text.clear(); }},
    {L"SYSCODEPAGE", [](Value& v) { v.text = CodePageIdUtilities::codePageNameFromId(CodePageId::System); }},
    {L"TEMPPREFIX",
     [](Value& v) {
         v.text = cGetTempFilesPrefixStr();
         if (!v.text.empty() && !v.text.ends_with(L"/"))
             v.text += L"/"; // programs put names behind it
     }},
    {L"UNDOCTL", [](Value& v) { v.number = undoControl(); }},
    {L"UNDOMARKS",
     [](Value& v) { v.number = curDocUndoController() ? curDocUndoController()->getUndoMarkCount() : 0; }},
    {L"WORKINGFOLDER", [](Value& v) { v.text = zr::fromUtf8(std::filesystem::current_path().string()); }},
    {L"ZORVPREFIX", [](Value& v) { v.text = cGetZorvPrefixListStr(); }},
    {L"ZORVVER", [](Value& v) { v.text = ZorvVersionInfo::releaseMajorMinorString(); }},
    {L"_VERNUM", [](Value& v) { v.text = ZrString(ZorvVersionInfo::versionNumberString()) + L" (UNICODE)"; }},
};

} // namespace

const ValuePlace reportedPlace{[](const asymb& variable) { return rowOf(rows, variable) != nullptr; },
                               [](const asymb& variable, SysvarValue& value) {
                                   rowOf(rows, variable)->read(value);
                                   return true;
                               },
                               // Old programs set FLATLAND to what it is.
                               [](const asymb& variable, const SysvarValue& value) {
                                   SysvarValue now;
                                   rowOf(rows, variable)->read(now);
                                   return variable.type == VariableType::Short && now.number == value.number;
                               },
                               nullptr, false};
