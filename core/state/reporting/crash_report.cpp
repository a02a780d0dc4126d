/*
 * Gathers what is known about a crash and hands it to a separate reporting program as command-line
 * arguments. InitializeQVD must run beforehand: it copies the settings into the shared reporter
 * and starts to record command names, and reportCrash later draws on both. Long texts, the call
 * stack and the circumstances, go into files whose paths are passed on. Values that can't be found
 * stay empty, and empty ones are left out on the way, so that a partial report still goes out.
 */
#include "reporting/crash_report.h"

#include <array>
#include <filesystem>
#include <string>
#include <vector>

#include "application/CZrUiPathname.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "pal/crash.h"
#include "pal/FileSystem.h"
#include "pal/Locale.h"
#include "pal/Process.h"
#include "pal/Settings.h"
#include "pal/xml.h"
#include "reporting/crash_options.h"
#include "reporting/fatal_error.h"
#include "reporting/session_counts.h"
#include "reporting/usage_client.h"
#include "runtime/install.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "settings/product_texts.h"
#include "variables/system_variables.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;
namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
constexpr const wchar_t* section = L"MiniDump";

// InitializeQVD fills it by position, so a change in the order of the fields must be made there
// too. An empty path means that there is no program to start.
struct Reporter {
    ZrString path, recipient;
    ZrString folder; // for what doesn't fit among arguments; empty: that of temporary files
    std::vector<std::wstring> arguments;
    bool sendsWithoutAsking = false;
    ZrString release;
};
Reporter reporter;

std::vector<std::wstring> wordsOf(const ZrString& text)
{
    std::vector<std::wstring> words;
    // The loop ends when tokenize makes position negative; empty words are dropped.
    for (int position = 0; position >= 0;)
        if (const ZrString word = text.tokenize(L" ", position); !word.empty())
            words.emplace_back(word.c_str());
    return words;
}

bool sendsWithoutAsking()
{
    // The environment wins over the beta mode in both directions: "1" sends, and "0" or another
    // text asks even in a beta.
    const ZrString wanted = Settings::envVars().getString(L"FORCESENDQVD", L"");
    return wanted.empty() ? isBetaMode() : wanted == L"1";
}

// Who gets reports without anybody at the screen.
ZrString recipient()
{
    constexpr const wchar_t* name = L"ZORV_QVD_AUTOSEND_TO";
    const ZrString ofSession = Settings::envVars().getString(name, L"");
    return ofSession.empty() ? Settings::read().roaming(section).getString(name, L"") : ofSession;
}

// An update may bring a new release without a new program: what was installed last says so in a file.
ZrString installedRelease()
{
    // The registered version stands unless the file has a Release element with a value; the last
    // such element counts.
    ZrString release = ZorvVersionInfo::RegistryVersionNumber();
    zr::readXml(zr::installFolder() + L"/share/zorv/product.xml", [&](const std::string& element,
                                                                      const zr::XmlAttributes& attributes) {
        if (const auto value = attributes.find("value"); element == "Release" && value != attributes.end())
            release = zr::fromUtf8(value->second);
    });
    return release;
}

ZrString drawingName()
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocImpDocument* const document = manager ? manager->curDocumentImp() : nullptr;
    return document ? CZrUiPathname(document->fileName()).GetFilename() : ZrString();
}

// The names of what the user did last. Undo knows more, but can't be asked after a crash.
class LastCommands : public ZrEditorReactor
{
public:
    ZrString text() const // the newest first
    {
        ZrString all;
        // The names stand in a ring. After 7 commands i runs 7, 6, 5, 4, 3 and reads slots 1, 0,
        // 4, 3, 2; after 2 commands it stops at 0. The sum avoids a subtraction, which would wrap
        // around below zero while there are fewer than five.
        for (std::size_t i = m_count; i > 0 && i + m_names.size() > m_count; --i)
            all += (all.empty() ? L"" : L";") + m_names[(i - 1) % m_names.size()];
        return all;
    }

private:
    // The slot of the oldest name is overwritten; m_count itself goes on counting.
    void commandWillStart(const wchar_t* name) override { m_names[m_count++ % m_names.size()] = name; }

    std::array<ZrString, 5> m_names;
    std::size_t m_count = 0;
};

LastCommands& lastCommands()
{
    static LastCommands commands;
    return commands;
}

// Calls into one of them are a usual reason.
ZrString unloadedModules()
{
    ZrString names;
    if (const auto* const linker = zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker"))
        for (const ZrRxGenHand* const module : linker->modules())
            if (!module->isLoaded())
                names += module->logicalName() + L";";
    return names;
}

ZrString freeDiskSpace()
{
    constexpr double gigabyte = 1e9;
    std::error_code error;
    // What this user may fill, which can be less than what is free. 12345678901 bytes give "12.35
    // GB".
    const auto home = std::filesystem::space(zr::toUtf8(Settings::envVars().getString(L"HOME", L"/")), error);
    return error ? ZrString() : ZrString::format(L"%.2f GB", static_cast<double>(home.available) / gigabyte);
}

// Where the wanted folder is missing or full, the usual one serves. Empty when neither does.
ZrString written(const wchar_t* name, const std::string& text)
{
    // The name is the same for each crash of this program, so a new file replaces the last one.
    for (const ZrString& folder : {reporter.folder, FileSystem::temp_directory_path()})
        if (const ZrString path = folder + L"/" + thisProgram() + name;
            !folder.empty() && zr::replaceFile(path, text))
            return path;
    return {};
}

std::string circumstances()
{
    std::string text;
    const auto add = [&](const char* label, const ZrString& value) {
        if (!value.empty())
            text += label + zr::toUtf8(value) + "\n";
    };
    add("Command: ", lastCommands().text());
    add("UnloadedApps:", unloadedModules());
    add("FreeDiskSpace:", freeDiskSpace());
    return text;
}

ZrString number(std::uint64_t value)
{
    return std::to_wstring(value).c_str();
}

ZrString productElement(const SessionCounts& counts)
{
    const std::pair<const wchar_t*, ZrString> attributes[] = {
        {L"name", thisProduct()},
        {L"build_version", GetBuildVersion()},
        {L"registry_version", reporter.release},
        {L"session_start_count", number(counts.sessions)},
        {L"session_clean_close_count", number(counts.cleanEnds)},
        {L"current_session_length", number(static_cast<std::uint64_t>(secondsOfSession()))},
        {L"uptime", number(counts.worked)}};
    // Three sessions so far, for instance, add session_start_count="3" and a blank, which also
    // parts the last attribute from the closing mark.
    ZrString element = L"<ProductInformation ";
    for (const auto& [name, value] : attributes)
        element += ZrString(name) + L"=\"" + value + L"\" ";
    return element + L"/>";
}

ZrString localeNumber()
{
    constexpr int traditionalSpanish = 1034;
    const ZrLocale locale = Quenlark::Zorvexa::PAL::Locale::getProductLocale();
    // Spanish of Spain gets its fixed number here, without the locale service.
    return ZrString::format(L"%d", locale == ZrLocale(L"es", L"ES")
                                       ? traditionalSpanish
                                       : ZrLocaleService::getWinLCIDFromLocaleClass(locale));
}
} // namespace

bool tryGetMiniDumpSendAppArgs(ZrString& arguments)
{
    const Settings::Container own = Settings::read().roaming(section);
    // Without that section arguments stays as it was.
    if (!own.good())
        return false;
    arguments =
        Settings::getProductSettingsString(section, L"SendAppArgs", L"") + own.getString(L"SendAppArgs", L"");
    return true;
}

void InitializeQVD()
{
    if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
        editor->addReactor(&lastCommands());
    ZrString arguments;
    // Cleared first: without settings of the user the path stays empty, and reportCrash starts
    // nothing.
    reporter = {};
    if (tryGetMiniDumpSendAppArgs(arguments))
        reporter = {Settings::read().roaming(section).getString(L"SendAppPath", L""),
                    recipient(),
                    Settings::read().roaming(section).getString(L"DmpFilePath", L""),
                    wordsOf(arguments),
                    sendsWithoutAsking(),
                    installedRelease()};
}

void reportCrash()
{
    constexpr unsigned secondsAtMost = 30;
    if (!prefs().ReportError)
        return;
    // Comes before the look at the path, so a crash is counted even where no program takes
    // reports.
    const SessionCounts counts = countCrash();
    if (reporter.path.empty())
        return;
    std::vector<std::wstring> arguments = reporter.arguments;
    const auto give = [&](const wchar_t* name, const ZrString& value) {
        // Name and value go in together or not at all; a name alone would take the next name for
        // its value.
        if (!value.empty())
            arguments.insert(arguments.end(), {name, value.c_str()});
    };
    const ZrString stack = written(L"-crash-stack.txt", "Thread 10000 Crashed:\n" + zr::callStack());
    ZrTallyUtil& client = *zrtallyUtil();
    give(L"--caluptime", number(counts.lasted));
    give(L"--appxml", productElement(counts));
    give(L"--appcdata", written(L"-crash-circumstances.txt", circumstances()));
    give(L"--dwg", drawingName());
    give(L"--count", number(counts.crashes));
    give(L"--extra", errorFile());
    give(L"--autosend", reporter.recipient);
    give(L"--ostrasessionid", client.getOstraSessionId());
    give(L"--ostrauserid", client.getOstraUserId());
    give(L"--forcequit", L"false");
    // A switch without a value, so it can't go through give.
    if (reporter.sendsWithoutAsking)
        arguments.emplace_back(L"--altforcesend");
    give(L"--applocaleid", localeNumber());
    give(L"--optionsfile", GetQVDOptionsLogger()->logFilename());
    give(L"--theme", getSysVarInt(L"COLORTHEME") == 0 ? L"dark" : L"light");
    give(L"--crashlogfilepath", stack);
    // Removed after success; otherwise it stays as a record of the crash.
    if (zr::runProcess(reporter.path, arguments, secondsAtMost) && !stack.empty())
        FileSystem::remove(stack);
}
