#include "reporting/crash_report.h"

#include <string>
#include <vector>

#include "application/CZrUiPathname.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/Process.h"
#include "pal/Settings.h"
#include "reporting/crash_options.h"
#include "reporting/fatal_error.h"
#include "settings/preference_block.h"
#include "settings/product_texts.h"
#include "variables/system_variables.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr const wchar_t* section = L"MiniDump";

struct Reporter {
    ZrString path;
    std::vector<std::wstring> arguments;
    bool sendsWithoutAsking = false;
};
Reporter reporter;

std::vector<std::wstring> wordsOf(const ZrString& text)
{
    std::vector<std::wstring> words;
    for (int position = 0; position >= 0;)
        if (const ZrString word = text.tokenize(L" ", position); !word.empty())
            words.emplace_back(word.c_str());
    return words;
}

bool sendsWithoutAsking()
{
    const ZrString wanted = Settings::envVars().getString(L"FORCESENDQVD", L"");
    return wanted.empty() ? isBetaMode() : wanted == L"1";
}

ZrString drawingName()
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocImpDocument* const document = manager ? manager->curDocumentImp() : nullptr;
    return document ? CZrUiPathname(document->fileName()).GetFilename() : ZrString();
}
} // namespace

bool tryGetMiniDumpSendAppArgs(ZrString& arguments)
{
    const Settings::Container own = Settings::read().roaming(section);
    if (!own.good())
        return false;
    arguments =
        Settings::getProductSettingsString(section, L"SendAppArgs", L"") + own.getString(L"SendAppArgs", L"");
    return true;
}

void InitializeQVD()
{
    ZrString arguments;
    reporter = {};
    if (!tryGetMiniDumpSendAppArgs(arguments))
        return;
    reporter = {Settings::read().roaming(section).getString(L"SendAppPath", L""), wordsOf(arguments),
                sendsWithoutAsking()};
}

void startCrashReporter()
{
    if (reporter.path.empty() || !prefs().ReportError)
        return;
    std::vector<std::wstring> arguments = reporter.arguments;
    const auto give = [&](const wchar_t* name, const ZrString& value) {
        if (!value.empty())
            arguments.insert(arguments.end(), {name, value.c_str()});
    };
    give(L"--appxml", ProductXmlStr());
    give(L"--dwg", drawingName());
    give(L"--extra", errorFile());
    give(L"--optionsfile", GetQVDOptionsLogger()->logFilename());
    give(L"--autosend", Settings::envVars().getString(L"ZORV_QVD_AUTOSEND_TO", L""));
    give(L"--forcequit", L"false");
    if (reporter.sendsWithoutAsking)
        arguments.emplace_back(L"--altforcesend");
    give(L"--theme", getSysVarInt(L"COLORTHEME", 0) == 0 ? L"dark" : L"light");
    zr::startProcess(reporter.path, arguments);
}
