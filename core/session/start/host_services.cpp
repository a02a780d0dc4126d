// What drawings ask of the program around them.
#include "start/private/host_services.h"

#include "application/alerts.h"
#include "application/message_names.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrManageResource.h"
#include "database/classic_print.h"
#include "database/editor_hooks.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbPlotSettings.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/audit.h"
#include "files/CZrEditor.h"
#include "hostui/ProgressMeter.h"
#include "layouts/CZrLayoutManager.h"
#include "pal/Process.h"
#include "pal/Settings.h"
#include "plotting/PlotEnvironment.h"
#include "regeneration/regeneration_state.h"
#include "reporting/fatal_error.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/ZrRxDictionary.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "settings/product_texts.h"
#include "settings/small_services.h"
#include "text/font_substitution.h"
#include "texteditor/texteditor.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/machine.h"
#include "undo/ZrDocUndoController.h"

// Errors and the user

void ZorvHostApplicationServices::fatalError(const wchar_t* text)
{
    erabt(L"%s", text);
    killProcess(); // an error while a crash is handled: there is nothing left to save
}

void ZorvHostApplicationServices::reportUnhandledZrxException(const wchar_t* text, const wchar_t* application)
{
    const ZrString what = application
                              ? ZrString::format(rcCoreMsg(Message::NamedApplicationFailed), application)
                              : rcCoreMsg(Message::ApplicationFailed);
    const ZrString whole = what + L": " + text;
    if (ZrApAppImp::theApp()->isQuitting())
        Quenlark::Zorvexa::PAL::Diagnostics::outputDebugString(whole);
    else
        ::alert(whole);
}

bool ZorvHostApplicationServices::userBreak(bool)
{
    return usrbrk();
}

void ZorvHostApplicationServices::displayChar(wchar_t character)
{
    displayString(&character, 1);
}

// Workers have nothing to say to the user.
void ZorvHostApplicationServices::displayString(const wchar_t* text, int count)
{
    if (ZrApAppImp::theApp()->isMainThread())
        conout(text, count);
}

int ZorvHostApplicationServices::readyToDisplayMessages()
{
    return muttering();
}

void ZorvHostApplicationServices::enableMessageDisplay(bool enable)
{
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->enableMessageDisplay(enable);
}

void ZorvHostApplicationServices::alert(const wchar_t* text)
{
    ::alert(text);
}
void ZorvHostApplicationServices::auditPrintReport(ZrDbAuditInfo* info, const wchar_t* line,
                                                   int toCommandLine)
{
    const ZrDbImpAuditInfo& audit = *ZrDbImpAuditInfo::getImp(info);
    if (audit.driver)
        static_cast<ZrAudit*>(audit.driver)->report()->printrp(audit.coreInfo(), line, toCommandLine);
    else if (toCommandLine && audit.printsToCommandLine)
        zrutPrintf(L"%s\n", line);
}
bool ZorvHostApplicationServices::doFullCRCCheck()
{
    return prefs().ModeBits & 1;
}
int ZorvHostApplicationServices::getKeyState(int key)
{
    return getKeyboardKeyState(key);
}
bool ZorvHostApplicationServices::notifyCorruptDrawingFoundOnOpen(ZrDbObjectId id, Zorv::ErrorStatus status)
{
    return reportFatalOpenError(id, status);
}

bool ZorvHostApplicationServices::getSubstituteFont(wchar_t** fileName, const wchar_t* fontName, int type,
                                                    int useAlternate)
{
    return substituteFont(fileName, fontName, type, useAlternate);
}

void ZorvHostApplicationServices::terminateScript()
{
    if (CommandProcessor* const processor = GetCommandProcessor())
        processor->terminateScript();
}

// By its logical name when it is known under one.
bool ZorvHostApplicationServices::loadApp(const wchar_t* name, int reasons, bool printIt, bool asCommand)
{
    const ZrManageResource resources;
    const ZrString known = name ? zrrxExtractLogicalAppName(name) : ZrString();
    const ZrString application = known.empty() ? ZrString(name) : known;
    auto* linker = ZrRxDynamicLinker::cast(zrrxSysRegistry()->at(L"DynamicLinker"));
    return !application.empty() && linker && linker->loadApp(application, reasons, printIt, asCommand);
}

ZrDbHostApplicationProgressMeter* ZorvHostApplicationServices::newProgressMeter()
{
    return new ProgressMeter;
}

// Settings
const wchar_t* ZorvHostApplicationServices::getEnv(const wchar_t* name)
{
    return agetenv(name);
}
const wchar_t* ZorvHostApplicationServices::getAlternateFontName()
{
    return prefs().FONTALT;
}
const wchar_t* ZorvHostApplicationServices::getFontMapFileName()
{
    return prefs().FONTMAP;
}

const wchar_t* ZorvHostApplicationServices::getColorBookLocation()
{
    return prefs().ColorBookLocation;
}

// The current document

ZrDbImpUndoController* ZorvHostApplicationServices::defaultUndoController()
{
    const ZrApDocImpDocument* document = currentDocument();
    return document ? document->documentUndoController() : nullptr;
}

ZrDbTransactionManager* ZorvHostApplicationServices::workingTransactionManager()
{
    ZrApDocImpDocument* document = currentDocument();
    return document ? document->transactionManager() : nullptr;
}

ZrDbGlobals* ZorvHostApplicationServices::createWorkingGlobals()
{
    constexpr short silently = 0;
    const bool isMetric = prefs().MEASUREINIT;
    auto* const globals = new ZrDocGlobals(nullptr);
    globals->SetHatchPatternScale(1, silently);
    globals->SetHatchPatternSpacing(1, silently);
    globals->SetHatchPatternAngle(0, silently);
    globals->SetDoubleHatchPattern(0, silently);
    globals->SetDefaultOffsetDistance(1, silently);
    globals->SetDonutInsideDiameter(isMetric ? 10 : 0.5, silently);
    globals->SetDonutOutsideDiameter(isMetric ? 20 : 1, silently);
    globals->SetPolygonSides(4, silently);
    globals->SetDefaultCircleRadius(0, silently);
    globals->SetCmdecho(1, silently);
    return globals;
}

// The product

const wchar_t* ZorvHostApplicationServices::program()
{
    return thisProgram();
}
const wchar_t* ZorvHostApplicationServices::product()
{
    return thisProduct();
}
const wchar_t* ZorvHostApplicationServices::companyName()
{
    return getCompanyName();
}
int ZorvHostApplicationServices::releaseMajorVersion()
{
    return ZorvVersionInfo::releaseMajorVersion();
}
int ZorvHostApplicationServices::releaseMinorVersion()
{
    return ZorvVersionInfo::releaseMinorVersion();
}
const wchar_t* ZorvHostApplicationServices::releaseMajorMinorString()
{
    static const ZrString text = ZorvVersionInfo::releaseMajorMinorString();
    return text;
}
const wchar_t* ZorvHostApplicationServices::releaseMarketVersion()
{
    static const ZrString text = ZorvVersionInfo::releaseMarketVersion();
    return text;
}
const wchar_t* ZorvHostApplicationServices::versionString()
{
    return ZorvVersionInfo::versionString();
}
const wchar_t* ZorvHostApplicationServices::getMachineRegistryProductRootKey()
{
    static const ZrString key = Quenlark::Zorvexa::PAL::Settings::Roots::productCultureSpecificRootName();
    return key;
}
const wchar_t* ZorvHostApplicationServices::getUserRegistryProductRootKey()
{
    static const ZrString key = Quenlark::Zorvexa::PAL::Settings::Roots::roamingRootName();
    return key;
}
int ZorvHostApplicationServices::getModelerFlavor()
{
    return Quenlark::Zorvexa::PAL::Process::isVantle();
}
ZrDbPlotSettingsValidator* ZorvHostApplicationServices::plotSettingsValidator()
{
    return CZrLayoutManager::instance()->plotSettingsValidator();
}
ZrDbLayoutManager* ZorvHostApplicationServices::layoutManager()
{
    return CZrLayoutManager::instance()->getDbLayoutManager();
}
void ZorvHostApplicationServices::getDefaultPlotCfgInfo(ZrString& device, ZrString& styleSheet)
{
    device = get_plot_environment()->default_config_name();
    styleSheet = ZrDbPlotSettings().getCurrentStyleSheet();
}
bool ZorvHostApplicationServices::cacheSymbolIndices()
{
    return symbolCachingIsActive();
}
bool ZorvHostApplicationServices::supportsMultiRedo()
{
    return true;
}

ZorvHostApplicationServices& hostServices()
{
    static ZorvHostApplicationServices services;
    return services;
}
