// Which option a typed text means.
#include "application/messages.h"
#include "application/say.h"
#include "base/old_globals.h"
#include "commandline/script_stack.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/command_flags.h"
#include "commandloop/command_state.h"
#include "dragging/DragPause.h"
#include "input/CZrGetUserInput.h"
#include "input/DocumentInput.h"
#include "input/InputRequestRecord.h"
#include "input/keyword_text.h"
#include "input/message_names.h"
#include "input/prompts.h"
#include "input/request_bits.h"
#include "input/typed_text.h"
#include "input/ZrEdImpInputPointManager.h"
#include "variables/system_variables.h"

namespace
{

int globcheckSuspended = 0;

bool isLower(wchar_t c)
{
    return c >= L'a' && c <= L'z';
}

bool isShortened(wchar_t c) // what may be left out when typing
{
    return isLower(c) || c == L'-';
}

// "LAyer" needs two letters. "eXit" may be typed from its X on: "e" is its prefix. "Ltype,LT" says it in
// full.
class Keyword
{
public:
    explicit Keyword(const ZrString& written)
    {
        const std::size_t comma = written.find(L',');
        const ZrString word = written.substr(0, comma);
        std::size_t nameStart = 0;
        if (isLower(word.front()))
            while (nameStart < word.size() && isShortened(word[nameStart]))
                ++nameStart;
        if (comma != ZrString::npos) {
            const ZrString abbreviation = written.substr(comma + 1);
            if (!abbreviation.substr(0, 1).equalsNoCase(word.substr(0, 1)))
                nameStart = std::min(word.find(abbreviation), word.size());
        }
        name = word.substr(nameStart);
        prefix = word.substr(0, nameStart).makeUpper();
        while (needed < name.size() && !isShortened(name[needed]))
            ++needed;
        upperName = ZrString(name).makeUpper();
    }

    ZrString fullForm() const { return prefix + upperName; }

    ZrString prefix; // in capitals
    ZrString name;
    ZrString upperName;
    std::size_t needed = 0; // letters of the name
};

bool startsEqually(const ZrString& a, const ZrString& b, std::size_t length)
{
    return CompareInputToKeyword(a, b, static_cast<int>(length)) == 0;
}

class KeywordSearch
{
public:
    KeywordSearch(const std::vector<ZrString>& words, const ZrString& input) : m_input(input)
    {
        for (const ZrString& word : words)
            m_keywords.emplace_back(word);
    }

    int exact() const
    {
        for (std::size_t i = 0; i < m_keywords.size(); ++i)
            if (matches(m_keywords[i]) && !isPlaceholder(m_keywords[i]))
                return static_cast<int>(i) + 1;
        return 0;
    }

    // Collects the keywords that begin with the input.
    int collect(short& count, ZrString& candidates) const
    {
        int first = 0;
        for (std::size_t i = 0; i < m_keywords.size(); ++i) {
            const Keyword& keyword = m_keywords[i];
            if (!keyword.upperName.starts_with(m_input) || isPlaceholder(keyword))
                continue;
            if (!first)
                first = static_cast<int>(i) + 1;
            else
                candidates += rcCoreMsg(Message::Or);
            candidates += keyword.name;
            ++count;
        }
        return first;
    }

private:
    // Takes a position in the list and is never meant.
    static bool isPlaceholder(const Keyword& keyword) { return keyword.fullForm() == L"DUMMY"; }

    bool matches(const Keyword& keyword) const
    {
        if (startsEqually(keyword.upperName, m_input, std::max(m_input.size(), keyword.needed)))
            return true;
        if (keyword.prefix.empty())
            return false;
        const ZrString full = keyword.fullForm();
        const std::size_t length = std::max(keyword.prefix.size() + keyword.needed, m_input.size());
        const auto isSame = [&](const Keyword& other) {
            return startsEqually(other.fullForm(), full, length);
        };
        return startsEqually(full, m_input, length) &&
               std::count_if(m_keywords.begin(), m_keywords.end(), isSame) == 1;
    }

    std::vector<Keyword> m_keywords;
    const ZrString m_input;
};

bool isColourName(const wchar_t* text)
{
    const ZrString name = text;
    return name.equalsNoCase(L"BYBLOCK") || name.equalsNoCase(L"BYLAYER");
}

// Scripts and menus must run in every language, so they use global names.
bool isLocalNameOfProgram()
{
    const wchar_t first = *tbfr;
    const bool isLetter = isLower(first) || (first >= L'A' && first <= L'Z');
    return isLetter && !globcheckSuspended && wantsGlobalNames() && !was_interactive(false, false) &&
           !zredIsInCommandStack(CommandFlag::ActionMacro) && !isColourName(tbfr);
}

} // namespace

int CompareInputToKeyword(const wchar_t* a, const wchar_t* b, int n)
{
    return n < 0 ? std::wcscmp(a, b) : n == 0 ? *a - *b : std::wcsncmp(a, b, static_cast<std::size_t>(n));
}

bool wantsGlobalNames()
{
    return getSysVarInt(L"GLOBCHECK") > 0;
}

void suspendGlobcheckPush()
{
    ++globcheckSuspended;
}

bool suspendGlobcheckPop()
{
    return globcheckSuspended > 0 && globcheckSuspended-- > 0;
}

static KeywordSearch searchFor(const wchar_t* input, const wchar_t* list)
{
    const bool isGlobal = *input == L'_';
    const KeywordHalves halves = splitKeywords(list);
    return {isGlobal ? halves.global : halves.local, ZrString(isGlobal ? input + 1 : input).makeUpper()};
}

int keywordMeant(const ZrString& text, const wchar_t* list)
{
    return text.empty() || text == L"_" ? 0 : searchFor(text, list).exact();
}

int CZrGetUserInput::CheckStringAgainstKeywords(const wchar_t* input, const wchar_t* list, bool collect,
                                                short& count, ZrString& candidates)
{
    count = 0;
    if (!list || ZrString(input) == L"_")
        return 0;
    const KeywordSearch search = searchFor(input, list);
    if (const int position = search.exact())
        return position;
    return collect && *input ? search.collect(count, candidates) : 0;
}

int CZrGetUserInput::CheckInputAgainstKeywords(const wchar_t* list, int mode, bool global)
{
    enum Mode { Keywords = 1, Text = 2, AnyName = 8 };
    if (!list || cancel())
        return 0;
    if (!(mode & AnyName) && isLocalNameOfProgram()) {
        sayLine(Message::GlobalNameNeeded, tbfr);
        return 0;
    }
    const ZrString input = global && *tbfr && *tbfr != L'_' ? ZrString(L"_") + tbfr : ZrString(tbfr);
    const bool collect = mode & (Keywords | Text);
    short count = 0;
    ZrString candidates;
    int position = CheckStringAgainstKeywords(input, list, collect, count, candidates);
    while (count > 1) {
        if (!askWhichKeyword(list, mode & Text, candidates))
            return 0;
        candidates.clear();
        position = CheckStringAgainstKeywords(tbfr, list, collect, count, candidates);
    }
    if (position > 0)
        nvalid = 0;
    return position;
}

// False: cancelled. An answer stands in tbfr.
bool CZrGetUserInput::askWhichKeyword(const wchar_t* list, bool takesText, const ZrString& candidates)
{
    constexpr std::size_t longestPrompt = 70;
    badinput(rcCoreMsg(Message::SeveralOptions), false);
    const ZrString question =
        (candidates.size() > longestPrompt ? rcCoreMsg(Message::WhichOption) : candidates) + L"? ";
    for (;;) {
        upacket answer;
        answer.keywordList = list;
        answer.controlBits = InputControl::Field | InputControl::MatchKeywords;
        if (takesText)
            answer.controlBits |= InputControl::ArbitraryText;
        prompt2(question);
        nvalid = 1;
        {
            const DragPause pause;
            if (CCmdThroat* throat = GetActiveCmdThroat())
                throat->scriptControl()->suspend();
            egetdat(&answer);
        }
        if (cancel() || (answer.extendedBits & InputExtended::DeviceEvent))
            return false;
        if (*tbfr)
            return true;
        badinput(rcCoreMsg(Message::AnswerNeeded), false);
    }
}

int CZrGetUserInput::GetKeyword()
{
    return GetKeyword(&m_packet);
}

int CZrGetUserInput::GetKeyword(upacket* packet)
{
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    if (!manager || !m_pRequestRecord)
        return UDStatus::Value;
    if (!(packet->controlBits & (InputControl::CustomError | InputControl::ShowError))) {
        constexpr int chooseOption = 9;
        packet->controlBits |= InputControl::ShowError;
        packet->errorMessage = chooseOption;
    }
    const wchar_t* keywords =
        packet->controlBits & InputControl::MatchKeywords ? packet->keywordList.c_str() : nullptr;
    {
        const RSGBitsFromUDBits scope(static_cast<int>(packet->controlBits));
        manager->sendNotification(&ZrEdInputContextReactor::beginGetKeyword, manager->promptString(),
                                  getRSGBitsFromUDBits(static_cast<int>(packet->controlBits)), keywords);
    }
    m_pRequestRecord->stringRead = true;
    const bool spaceIsText = (packet->controlBits & InputControl::HasExtended) &&
                             (packet->extendedBits & InputExtended::SpaceIsText);
    if (!spaceIsText)
        packet->controlBits |= InputControl::Field;

    for (;;) {
        const int status = readKeyword(*packet);
        if (currentInputPointManager() != manager)
            return UDStatus::Cancelled; // the drawing is gone
        const PromptStatusFromUDStatus scope(status);
        const Zorv::PromptStatus result = getPromptStatusFromUDStatus(status, keywords);
        if (!keywordIsAccepted(*manager, result))
            continue;
        if (m_pRequestRecord->stringRead || status == UDStatus::Cancelled)
            ClearBackslashWaitFlag();
        manager->sendNotification(&ZrEdInputContextReactor::endGetKeyword, result,
                                  result == Zorv::eKeyword ? manager->keywordBuffer() : nullptr);
        return status;
    }
}

int CZrGetUserInput::readKeyword(upacket& packet)
{
    int status = UDStatus::Invalid;
    while (status == UDStatus::Invalid) {
        if (!(packet.controlBits & InputControl::AlreadyRead))
            egetdat(&packet);
        packet.controlBits &= ~InputControl::AlreadyRead;
        nvalid = 1;
        status = GetReturnStatus(&packet, nullptr);
    }
    if (status == UDStatus::Text) // which the caller reads himself
        nvalid = 0;
    return status;
}

bool CZrGetUserInput::keywordIsAccepted(ZrEdImpInputPointManager& manager, int result)
{
    if (result != Zorv::eKeyword && result != Zorv::eNormal && result != Zorv::eNone)
        return true;
    const bool accepted = validate(result == Zorv::eKeyword ? manager.keywordBuffer() : L"");
    if (!accepted)
        manager.setKeywordBuffer(L"");
    return accepted;
}
