/*
 * Answers questions about save formats from one constant table: which may be offered now, what
 * kind a code is, which extension it takes, and which exchange release covers a version. For the
 * command line, words and codes are gathered from the table into FormatWords, put as one question,
 * and the answer is turned back into a code. Table order carries meaning, since lists, typed
 * places and defaults follow it. The state that can change here is formatQuestion, which takes the
 * place of the question in askFormat but not of that in askKindAndFormat.
 */
#include "files/save_formats.h"

#include <utility>

#include "application/CZrStdSupport.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "database/drawing_files.h"
#include "documents/ZrApDocImpManager.h"
#include "files/message_names.h"
#include "questions/questions.h"
#include "throat/application_services.h"
#include "ui/QnHostMessageBox.h"

namespace
{

// Moving a row changes behaviour: askPlace counts in this order, askRelease takes the first row of
// a kind as its default, and exchangeFormatOf needs the newest exchange release first.
constexpr SaveFormatInfo formats[] = {
#define ZR_SAVE_FORMAT(code, kind, keyword, others, extension, description, suitsPartial, label)             \
    {static_cast<ZrApDocument::SaveFormat>(code),                                                            \
     SaveKind::kind,                                                                                         \
     keyword,                                                                                                \
     others,                                                                                                 \
     extension,                                                                                              \
     Message::description,                                                                                   \
     suitsPartial,                                                                                           \
     label},
#include "files/save_formats.inc"
#undef ZR_SAVE_FORMAT
};

// Null means that askFormat asks on the command line itself. One for the whole program, not for
// each document.
FormatQuestion formatQuestion = nullptr;

// A code without a row is of no kind, so the four tests built on this say false for it.
bool isOfKind(int code, SaveKind kind)
{
    const SaveFormatInfo* const format = SaveCpp::findFormat(code);
    return format && format->kind == kind;
}

constexpr int standards = 67;

// Words that stand for formats.
class FormatWords
{
public:
    void add(const ZrString& word, int code)
    {
        // Words "A" and "B" are shown as "A/B"; the first gets no slash.
        m_shown += (m_shown.empty() ? L"" : L"/") + word;
        addHidden(word, code);
    }

    void addHidden(const ZrString& words, int code) // separated by blanks
    {
        // The end shows in position, which tokenize makes negative, not in an empty word.
        int position = 0;
        for (ZrString word = words.tokenize(L" ", position); position >= 0;
             word = words.tokenize(L" ", position))
            m_codes.emplace_back(word, code);
    }

    // The format stays after Enter. False: cancelled.
    bool ask(const ZrString& usual, ZrApDocument::SaveFormat& format, bool* isTyped = nullptr) const
    {
        ZrString words;
        for (const auto& [word, code] : m_codes)
            words += word + L" ";
        // The list goes in twice with a lone underscore between: for the words A and B it reads "A
        // B _ A B ".
        const Answer answer = askWord(
            {ZrString::format(rcCoreMsg(Message::AskSaveFormat), m_shown, usual), words + L"_ " + words});
        // Without a match format keeps what the caller put there, which is how Enter chooses the
        // default. The loop doesn't stop at a match, so of two equal words the later one counts.
        for (const auto& [word, code] : m_codes)
            if (answer.is(word))
                format = static_cast<ZrApDocument::SaveFormat>(code);
        if (isTyped)
            *isTyped = answer.isOption();
        return !answer.isCancelled();
    }

private:
    ZrString m_shown;
    // Shown and hidden words alike; m_shown holds the shown ones alone.
    std::vector<std::pair<ZrString, int>> m_codes;
};

bool askRelease(SaveKind kind, ZrApDocument::SaveFormat& format)
{
    FormatWords words;
    ZrString usual;
    for (const SaveFormatInfo& each : formats) {
        if (each.kind != kind)
            continue;
        // The word to type is the label up to its first blank.
        const ZrString label = each.label, release = label.substr(0, label.find(L' '));
        words.add(release, each.code);
        // The first row of the kind becomes both the word shown as default and the code that stays
        // after Enter. So format is already overwritten when the user cancels.
        if (usual.empty()) {
            usual = release;
            format = each.code;
        }
    }
    return words.ask(usual, format);
}

// By its place in the list that dialogs show. Scripts that were recorded from one do that.
bool askPlace(ZrApDocument::SaveFormat& format)
{
    // The question accepts far more than there are places, so a wrong number in a script isn't
    // asked for again but is dealt with below.
    constexpr int least = -32768, most = 32767;
    int place = 0;
    if (askInteger(Message::AskSavePlace, place, {.least = least, .most = most, .isNeeded = true})
            .isCancelled())
        return false;
    // Taken as for a fully opened drawing, so that a number doesn't change its meaning when only a
    // part is open.
    const std::vector<SaveFormatInfo> offered = SaveCpp::supportedFormats(false);
    // With 5 formats offered, 0 to 4 choose a row, while 5 and -1 both fall back to the first.
    const bool isThere = place >= 0 && place < static_cast<int>(offered.size());
    format = offered[isThere ? static_cast<std::size_t>(place) : 0].code;
    return true;
}

} // namespace

std::vector<SaveFormatInfo> SaveCpp::supportedFormats(bool partiallyOpened)
{
    // Worked out anew in each call, so disabled formats and the state of the standards support
    // count as they are now.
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
    // The pointer leads into the constant table: it stays valid and nobody has to free it.
    // Disabled formats are found too.
    for (const SaveFormatInfo& format : formats)
        if (format.code == code)
            return &format;
    return nullptr;
}

ZrApDocument::SaveFormat SaveCpp::exchangeFormatOf(int version)
{
    // Each older release that still covers the version replaces the newer one before it. With 33,
    // 31 and 29 in the table and version 30, 33 is taken, then 31, and 29 fails, so 31 remains. If
    // none reaches the version, kExchange stays.
    ZrApDocument::SaveFormat best = ZrApDocument::kExchange;
    for (const SaveFormatInfo& format : formats) { // the newest first
        ZrDb::ZrDbDwgVersion known{};
        ZrDb::MaintenanceReleaseVersion maintenance{};
        if (format.kind == SaveKind::Exchange &&
            ZrApDocument::getDwgVersionFromSaveFormat(format.code, known, maintenance) == Zorv::eOk &&
            known >= version)
            best = format.code;
    }
    return best;
}

bool SaveCpp::isDwgFormat(int code)
{
    return isOfKind(code, SaveKind::Drawing);
}
bool SaveCpp::isDxfFormat(int code, SaveCmdType type)
{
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
    // Codes without a row fall back to dwg.
    return format ? format->extension : L"dwg";
}

bool SaveCpp::askFormat(bool partiallyOpened, ZrApDocument::SaveFormat& format, bool& isTyped)
{
    isTyped = false;
    // The program's question replaces ours completely; its answer counts as not typed, and
    // kNoFormat is left in format when it cancels.
    if (formatQuestion) {
        format = formatQuestion(partiallyOpened, format);
        return format != ZrApDocument::kNoFormat;
    }
    FormatWords words;
    ZrString usual;
    for (const SaveFormatInfo& each : supportedFormats(partiallyOpened)) {
        if (!each.keyword)
            continue;
        // One word stands for all releases of exchange files, and keeps the present one.
        const bool isPresent =
            each.code == format || (each.kind == SaveKind::Exchange && isOfKind(format, SaveKind::Exchange));
        // If the drawing is in an older exchange release, the exchange word stands for that
        // release and not for the code of the row.
        words.add(each.keyword, isPresent ? format : each.code);
        if (each.others)
            words.addHidden(each.others, each.code);
        // The first word holds the place until the row of the present format comes and takes it.
        if (isPresent || usual.empty())
            usual = each.keyword;
    }
    return words.ask(usual, format, &isTyped);
}

bool SaveCpp::askKindAndFormat(ZrApDocument::SaveFormat& format)
{
    const Answer answer = askWord(Message::AskSaveKind);
    if (answer.is(L"Drawing"))
        return askRelease(SaveKind::Drawing, format);
    if (answer.is(L"DXF"))
        return askRelease(SaveKind::Exchange, format);
    if (answer.is(L"Number"))
        return askPlace(format);
    if (answer.is(L"Template"))
        format = ZrApDocument::kTemplate;
    else if (answer.is(L"Standards"))
        format = static_cast<ZrApDocument::SaveFormat>(standards);
    // Enter is no option, so it ends here as false just like cancelling, with format untouched.
    return answer.isOption();
}

bool SaveCpp::mayLoseProtection(ZrDbDatabase* drawing, int code)
{
    constexpr int firstProtected = 24, yes = UiButton::Yes;
    constexpr struct {
        unsigned flag, question;
    } losses[] = {{ZrDbSecurityParams::Password, Message::AskLosePassword},
                  {ZrDbSecurityParams::Signature, Message::AskLoseSignature}};
    // Code 24 and above returns without a question unless it is an exchange format; 23 goes on to
    // the questions, and so does an exchange format with a higher code.
    if (code >= firstProtected && !isOfKind(code, SaveKind::Exchange))
        return true;
    for (const auto& loss : losses) {
        // Read again in each pass, because the one before may have stored changed flags.
        ZrDbSecurityParams wanted = zrdbSecurityParams(drawing);
        if (!(wanted.flags & loss.flag))
            continue;
        // The second button is No, so a hasty Enter keeps the protection.
        constexpr int style =
            MessageBoxStyle::YesNo | MessageBoxStyle::Question | MessageBoxStyle::SecondIsDefault;
        if (QnHostMessageBox::simple()->show(rcCoreMsg(loss.question), style,
                                             rcCoreMsg(Message::ProtectionTitle)) != yes)
            return false;
        wanted.flags &= ~loss.flag;
        zrdbSetSecurityParams(drawing, wanted);
    }
    return true;
}

int zredGetSupportedSaveFormats(bool restricted, bool standardsAllowed, bool templateAllowed,
                                bool templateFirst, ZrString& extensions, ZrString& descriptions,
                                ZrArray<ZrApDocument::SaveFormat>& formats)
{
    extensions.clear();
    descriptions.clear();
    formats = {};
    const auto offer = [&](const SaveFormatInfo& format, int code) {
        // Whether a separator is needed is read from formats, so the code must be appended last.
        // Rows with dwg and dxf give "dwg;dxf".
        const wchar_t* const separator = formats.isEmpty() ? L"" : L";";
        extensions += separator + ZrString(format.extension);
        descriptions += (formats.isEmpty() ? L"" : L"|") + rcCoreMsg(format.description);
        formats.append(static_cast<ZrApDocument::SaveFormat>(code));
    };
    constexpr int usualTemplate = 50; // of 2010: more programs can begin with it
    // This entry borrows the extension and description of the usual template row but carries its
    // own code. The loop below then leaves templates out, so none is offered twice.
    if (templateAllowed && templateFirst &&
        !zredIsSaveFormatDisabled(static_cast<ZrApDocument::SaveFormat>(usualTemplate)))
        offer(*SaveCpp::findFormat(ZrApDocument::kTemplate), usualTemplate);
    for (const SaveFormatInfo& format : SaveCpp::supportedFormats(restricted))
        if ((format.kind != SaveKind::Standards || standardsAllowed) &&
            (format.kind != SaveKind::Template || (templateAllowed && !templateFirst)))
            offer(format, format.code);
    return 0;
}

Zorv::ErrorStatus zredGetDefaultDwgVersion(int& version, bool& isExchange)
{
    const ZrApDocument::SaveFormat format = ZrApDocImpManager::zrDocMgrObj()->defaultFormatForSave();
    // Set before the version is looked up, so it holds even when the status is an error.
    isExchange = SaveCpp::isDxfFormat(format, kSave);
    ZrDb::ZrDbDwgVersion known{};
    ZrDb::MaintenanceReleaseVersion maintenance{};
    const Zorv::ErrorStatus status = ZrApDocument::getDwgVersionFromSaveFormat(format, known, maintenance);
    version = known;
    return status;
}

FormatQuestion zredSetCmdLineSaveAsFormatOverride(FormatQuestion question)
{
    // The caller can put the returned one back when it is done; null brings back the command line.
    return std::exchange(formatQuestion, question);
}
