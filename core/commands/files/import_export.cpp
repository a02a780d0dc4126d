#include "files/import_export.h"

#include <algorithm>
#include <functional>
#include <span>
#include <vector>

#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "blocks/extract_attributes.h"
#include "blocks/write_block.h"
#include "database/classic_print.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/exchange_files.h"
#include "files/message_names.h"
#include "files/save_drawing.h"
#include "hostui/file_requests.h"
#include "layouts/plot_command.h"
#include "layouts/psout.h"
#include "pal/FileSystem.h"
#include "plotting/ZrPlPlotConfigManager.h"
#include "reporting/activity_notices.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/utf8.h"
#include "solidediting/solid_commands.h"
#include "variables/system_variables.h"

std::vector<ModuleFormat>& importedByModules()
{
    static std::vector<ModuleFormat> formats;
    return formats;
}

std::vector<ModuleFormat>& exportedByModules()
{
    static std::vector<ModuleFormat> formats;
    return formats;
}

namespace
{

struct OwnFormat {
    const wchar_t* extension;
    unsigned description;
    void (*run)(const ZrString& path);
};

// Whether an old file goes was asked with its name.
void writeDrawing(const ZrString& path)
{
    ZrApDocImpDocument& document = *ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    const CZrUiPathname* const own = document.GetDocumentName();
    if (document.isNamed() && own && CZrUiPathname(path).PathMatch(*own)) {
        saveOwnFile(ZrApDocument::kDrawing);
        return;
    }
    constexpr int replacesUnasked = 2;
    const int before = getSysVarInt(L"EXPERT");
    setSysVarInt(L"EXPERT", std::max(before, replacesUnasked));
    const ZrScopeGuard restore([=] { setSysVarInt(L"EXPERT", before); });
    WblockCommand(path, nullptr);
}

void plotPicture(const ZrString& path)
{
    PlotCommandLine().Export(path, L"PNG");
}

constexpr OwnFormat importedFormats[] = {
    {L"dxf", Message::ExchangeFormat, [](const ZrString& path) { doDxfFileOldWay(path); }},
    {L"dxb", Message::BinaryExchangeFormat, [](const ZrString& path) { dxbin(path); }},
    {L"sat", Message::ShapeFormat, [](const ZrString& path) { acisinCommand(&path); }},
};
constexpr OwnFormat exportedFormats[] = {
    {L"dwg", Message::DrawingFormat, writeDrawing},
    {L"dxf", Message::ExchangeFormat, [](const ZrString& path) { dxfoutCommand(&path); }},
    {L"stl", Message::StlFormat, [](const ZrString& path) { stloutCommand(&path); }},
    {L"eps", Message::PostScriptFormat, [](const ZrString& path) { psoutCommand(&path); }},
    {L"pdf", Message::PageFormat,
     [](const ZrString& path) {
         PlotCommandLine().Export(path, zrplPlotConfigManagerPtr()->getStdConfigName(kPdfDevice));
     }},
    {L"png", Message::PictureFormat, plotPicture},
    {L"bmp", Message::BitmapFormat, plotPicture},
    {L"dxx", Message::AttributeFormat, attextCommand},
    {L"sat", Message::ShapeFormat, [](const ZrString& path) { acisoutCommand(&path); }},
};

// False: the module is missing.
bool run(const ModuleFormat& format, const ZrString& path, bool isTyped)
{
    void* const function =
        isFunctionAvailable(format.serviceName, format.moduleName, zr::toUtf8(format.functionName).c_str());
    if (!function)
        say(Message::FormatIsMissing, format.extension.c_str());
    else if (format.passesTyped)
        reinterpret_cast<void (*)(const wchar_t*, bool)>(function)(path, isTyped);
    else
        reinterpret_cast<void (*)(const wchar_t*)>(function)(path);
    return function;
}

struct Question {
    unsigned title, prompt;
    int flags;
    const wchar_t* proposed;
    void (*tellLog)(const ZrString& file);
    int format = -1; // that is chosen at first; -1: any
};

void convert(const Question& question, std::span<const OwnFormat> own,
             const std::vector<ModuleFormat>& others)
{
    ZrString extensions, descriptions, path;
    const auto offer = [&](const ZrString& extension, const ZrString& description) {
        extensions += (extensions.empty() ? L"" : L";") + extension;
        descriptions += (descriptions.empty() ? L"" : L"|") + description;
    };
    for (const OwnFormat& format : own)
        offer(format.extension, rcCoreMsg(format.description));
    for (const ModuleFormat& format : others)
        offer(format.extension, format.description);
    const ZrString known = extensions;
    offer(L"*", rcCoreMsg(Message::AnyFormat)); // names keep what is typed, so that wrong ones can be refused
    int isTyped = 0, format = question.format;
    const int answer =
        askFileName(rcCoreMsg(question.title), question.proposed, extensions, question.flags,
                    rcCoreMsg(question.prompt), nullptr, path, &isTyped, nullptr, &format, descriptions);
    if (answer == FileRequest::Default)
        path = question.proposed;
    else if (answer != FileRequest::Given)
        return;

    const CZrUiPathname file(path);
    const auto tellLog = [&] {
        if (Quenlark::Zorvexa::PAL::FileSystem::exists(file.GetFullPath()))
            question.tellLog(file.GetFullPath());
    };
    for (const OwnFormat& format : own)
        if (file.VerifyExtension(format.extension)) {
            format.run(path);
            return tellLog();
        }
    for (const ModuleFormat& format : others)
        if (file.VerifyExtension(format.extension)) {
            if (run(format, path, isTyped))
                tellLog();
            return;
        }
    say(Message::UnknownFormat, path.c_str(), known.c_str());
}

} // namespace

void* isFunctionAvailable(const wchar_t* serviceName, const wchar_t* moduleName, const char* functionName)
{
    auto* const linker = zr::registered<ZrRxDynamicLinker>(L"DynamicLinker");
    if (!linker || (!zrrxServiceIsRegistered(serviceName) && !linker->loadModule(moduleName, false, true)))
        return nullptr;
    return linker->getSymbolAddress(serviceName, functionName);
}

bool isImportedByProgram(const ZrString& extension)
{
    return std::ranges::any_of(importedFormats,
                               [&](const OwnFormat& own) { return extension == own.extension; });
}

void diImportFile()
{
    convert({Message::ImportTitle, Message::AskImportedFile, FileRequest::ForOpening, nullptr,
             zredTrailwiseImportNotification},
            importedFormats, importedByModules());
}

void diExportFile()
{
    const ZrApDocImpDocument& document = *ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    CZrUiPathname proposed(document.fileName());
    // SAVE writes the drawing itself.
    const bool isOwn = document.isNamed() && proposed.VerifyExtension(exportedFormats[0].extension);
    const int format = isOwn ? 1 : 0;
    proposed.ReplaceExtensionAlways(exportedFormats[format].extension);
    const ZrString name = proposed.GetFullPath();
    convert({Message::ExportTitle, Message::AskExportedFile, FileRequest::ForSaving, name,
             zredTrailwiseExportNotification, format},
            exportedFormats, exportedByModules());
}
