/*
 * Answers questions about save formats from one table, built from save_formats.inc. The tests for
 * a kind and the extension go through findFormat, while askFormat narrows the table with
 * supportedFormats and then asks at the command line. A function set as formatQuestion takes over
 * that whole question; it is state shared by all callers and stays until the next one is set.
 */
#include "files/save_formats.h"

#include "application/CZrStdSupport.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "commands/application_services.h"
#include "documents/ZrApDocImpManager.h"
#include "files/message_names.h"
#include "input/CZrGetUserInput.h"

namespace
{

// The order of the entries is also the order of the keywords in the prompt.
constexpr SaveFormatInfo formats[] = {
#define ZR_SAVE_FORMAT(code, kind, keyword, extension, description, suitsPartial, label)                     \
    {static_cast<ZrApDocument::SaveFormat>(code),                                                            \
     SaveKind::kind,                                                                                         \
     keyword,                                                                                                \
     extension,                                                                                              \
     Message::description,                                                                                   \
     suitsPartial,                                                                                           \
     label},
#include "files/save_formats.inc"
#undef ZR_SAVE_FORMAT
};

FormatQuestion formatQuestion = nullptr;

bool isOfKind(int code, SaveKind kind)
{
    const SaveFormatInfo* const format = SaveCpp::findFormat(code);
    return format && format->kind == kind;
}

} // namespace

std::vector<SaveFormatInfo> SaveCpp::supportedFormats(bool partiallyOpened)
{
    const bool hasStandards = ZrApAppImp::theApp()->stdSupportManager()->isEnabled();
    std::vector<SaveFormatInfo> supported;
    for (const SaveFormatInfo& format : formats)
        if (!zredIsSaveFormatDisabled(format.code) && (format.suitsPartial || !partiallyOpened) &&
            (hasStandards || format.kind != SaveKind::Standards))
            supported.push_back(format);
    return supported;
}

const SaveFormatInfo* SaveCpp::findFormat(int code)
{
    for (const SaveFormatInfo& format : formats)
        if (format.code == code)
            return &format;
    return nullptr;
}

bool SaveCpp::isDwgFormat(int code)
{
    return isOfKind(code, SaveKind::Drawing);
}
bool SaveCpp::isDxfFormat(int code, SaveCmdType type)
{
    // An automatic save doesn't count as an exchange format, whatever the code.
    return type != kAutoSave && isOfKind(code, SaveKind::Exchange);
}
bool SaveCpp::isDwtFormat(int code)
{
    return isOfKind(code, SaveKind::Template);
}
bool SaveCpp::isStdFormat(int code)
{
    return isOfKind(code, SaveKind::Standards);
}

const wchar_t* SaveCpp::extensionOf(int code)
{
    const SaveFormatInfo* const format = findFormat(code);
    return format ? format->extension : L"dwg";
}

bool SaveCpp::askFormat(bool partiallyOpened, ZrApDocument::SaveFormat& format)
{
    if (formatQuestion) {
        format = formatQuestion(partiallyOpened, format);
        // kNoFormat as the answer makes the result false, but format has been overwritten by then.
        return format != ZrApDocument::kNoFormat;
    }
    std::vector<SaveFormatInfo> typed;
    ZrString keywords, shown, usual;
    for (const SaveFormatInfo& each : supportedFormats(partiallyOpened)) {
        if (!each.keyword)
            continue;
        // Kept in step with keywords: formats without a keyword are skipped in both, so answer 2
        // means typed[1], which need not be the second supported format.
        typed.push_back(each);
        keywords += (keywords.empty() ? L"" : L" ") + ZrString(each.keyword);
        shown += (shown.empty() ? L"" : L"/") + ZrString(each.keyword);
        // With keywords A, B, C and the format of B, usual goes from A to B and stays there when C
        // comes.
        if (each.code == format || usual.empty())
            usual = each.keyword;
    }
    // The list is given twice around the underscore, as local and as global keywords, which are
    // the same here.
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          (keywords + L" _ " + keywords).c_str());
    input.prompt(rcCoreMsg(Message::AskSaveFormat).c_str(), shown, usual);
    const int answer = input.GetKeyword();
    if (answer == UDStatus::Cancelled)
        return false;
    if (answer > 0)
        format = typed[static_cast<std::size_t>(answer - 1)].code;
    return true;
}

Zorv::ErrorStatus zredGetDefaultDwgVersion(int& version, bool& isExchange)
{
    const ZrApDocument::SaveFormat format = ZrApDocImpManager::zrDocMgrObj()->defaultFormatForSave();
    isExchange = SaveCpp::isDxfFormat(format, kSave);
    ZrDb::ZrDbDwgVersion known{};
    ZrDb::MaintenanceReleaseVersion maintenance{};
    const Zorv::ErrorStatus status = ZrApDocument::getDwgVersionFromSaveFormat(format, known, maintenance);
    // Set even when the status is an error; known starts from zero, so the number is defined then
    // too.
    version = known;
    return status;
}

FormatQuestion zredSetCmdLineSaveAsFormatOverride(FormatQuestion question)
{
    // Hands back the former function so that a caller can restore it; null brings the command-line
    // question back.
    return std::exchange(formatQuestion, question);
}
