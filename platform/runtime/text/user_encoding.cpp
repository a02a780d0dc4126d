// Texts from before Unicode, which say nothing of their encoding: mostly people wrote them in the one that
// their language had, and send them to others who have the same.
#include "runtime/encoded_text.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>

#include <unicode/uchar.h>
#include <unicode/uloc.h>
#include <unicode/ulocdata.h>
#include <unicode/uset.h>

#include "runtime/code_pages.h"

namespace
{
struct OldEncodings {
    std::string_view languages; // by which their locales begin
    const wchar_t *windows, *dos;
};

constexpr OldEncodings encodings[] = {{"bs cs hr hu pl ro sk sl sq", L"ANSI_1250", L"DOS852"},
                                      {"be bg kk mk ru sr uk", L"ANSI_1251", L"DOS866"},
                                      {"el", L"ANSI_1253", L"DOS869"},
                                      {"az tr", L"ANSI_1254", L"DOS857"},
                                      {"he", L"ANSI_1255", nullptr},
                                      {"ar fa ur", L"ANSI_1256", L"DOS864"},
                                      {"et lt lv", L"ANSI_1257", nullptr},
                                      {"vi", L"ANSI_1258", nullptr},
                                      {"th", L"ANSI_874", nullptr},
                                      {"ja", L"ANSI_932", nullptr},
                                      {"zh_TW zh_HK zh_Hant", L"ANSI_950", nullptr},
                                      {"zh", L"ANSI_936", nullptr},
                                      {"ko", L"ANSI_949", nullptr}};

const OldEncodings* encodingsOf(std::string_view locale)
{
    const auto writes = [=](const OldEncodings& each) {
        std::string_view rest = each.languages;
        while (!rest.empty()) {
            const std::string_view language = rest.substr(0, rest.find(' '));
            const std::string_view next = locale.substr(std::min(language.size(), locale.size()), 1);
            if (locale.starts_with(language) && (next.empty() || next == "_"))
                return true;
            rest.remove_prefix(std::min(language.size() + 1, rest.size()));
        }
        return false;
    };
    const auto* const found = std::ranges::find_if(encodings, writes);
    return found == std::end(encodings) ? nullptr : found;
}

using Alphabet = std::unique_ptr<USet, decltype(&uset_close)>;

Alphabet alphabetOf(const char* locale)
{
    UErrorCode status = U_ZERO_ERROR;
    ULocaleData* const data = ulocdata_open(locale, &status);
    USet* const letters =
        ulocdata_getExemplarSet(data, nullptr, USET_ADD_CASE_MAPPINGS, ULOCDATA_ES_STANDARD, &status);
    ulocdata_close(data);
    return {letters, uset_close};
}

// Lines with letters beyond ASCII. Some thousand of these tell as much as a long drawing.
std::string sampleOf(std::string_view bytes)
{
    constexpr std::size_t enough = 65536;
    const auto isForeign = [](char byte) { return (byte & 0x80) != 0; };
    std::string sample;
    while (sample.size() < enough) {
        const auto at = static_cast<std::size_t>(std::ranges::find_if(bytes, isForeign) - bytes.begin());
        if (at == bytes.size())
            break;
        const std::size_t before = bytes.rfind('\n', at), begin = before == bytes.npos ? 0 : before + 1,
                          end = std::min(bytes.find('\n', at), bytes.size());
        sample.append(bytes.substr(begin, std::min(end - begin, enough))) += '\n';
        bytes.remove_prefix(end);
    }
    return sample;
}

// How many letters are those of the language, less the others. "Größe" looks like "GrцЯe" in Russian: there
// no word has Latin letters as well, and a single sign, such as that of a diameter, says nothing.
long fit(std::string_view text, int codePage, const USet* alphabet)
{
    constexpr wchar_t firstOfAscii = 0x80, firstOfEastAsia = 0x1100;
    const bool isLatin = uset_contains(alphabet, 'a');
    const ZrString letters = zr::fromCodePage(text, codePage);
    const auto isLetter = [&](std::size_t at) {
        return at < letters.size() && u_isalpha(static_cast<UChar32>(letters[at]));
    };
    const auto isAscii = [&](std::size_t at) { return isLetter(at) && letters[at] < firstOfAscii; };
    long sum = 0;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        constexpr wchar_t unknown = 0xFFFD;
        if (letters[i] < firstOfAscii || (!isLetter(i) && letters[i] != unknown))
            continue;
        const bool isAlone = !isLetter(i - 1) && !isLetter(i + 1), isMixed = isAscii(i - 1) || isAscii(i + 1),
                   isSign = letters[i] >= firstOfEastAsia,
                   isShort = isLatin && i + 1 < letters.size() && letters[i + 1] == L'.'; // "č. 3"
        if (isSign || isShort || !isAlone)
            sum += uset_contains(alphabet, letters[i]) && (isSign || isLatin || !isMixed) ? 1 : -1;
    }
    return sum;
}

// In the western language that it suits best.
long fitWestern(std::string_view text)
{
    long best = 0;
    for (const char* const language : {"de", "fr", "es", "it", "pt", "da", "sv"})
        if (const Alphabet alphabet = alphabetOf(language))
            best = std::max(best, fit(text, CodePageId::Western, alphabet.get()));
    return best;
}
} // namespace

int zr::codePageOfUser(std::string_view bytes, TextsFrom time, const char* locale)
{
    const char* const user = locale ? locale : uloc_getDefault();
    const OldEncodings* const old = encodingsOf(user);
    if (!old)
        return CodePageId::Western;
    const Alphabet alphabet = alphabetOf(user);
    const std::string sample = sampleOf(bytes);
    // A Polish "ń" of DOS is a German "ä": only languages with Latin letters can be taken for each other.
    const long western = alphabet && uset_contains(alphabet.get(), 'a') ? fitWestern(sample) : 0;
    int best = CodePageId::Western;
    long most = std::max(0L, western - 1); // the user's own comes first
    for (const wchar_t* const name : {old->windows, time == TextsFrom::DosToo ? old->dos : nullptr}) {
        int codePage = 0;
        if (!alphabet || !name || !CodePageIdUtilities::getCodePageIdFromName(name, codePage))
            continue;
        const long sum = fit(sample, codePage, alphabet.get());
        if (sum > most && (name != old->dos || sum > western)) {
            most = sum;
            best = codePage;
        }
    }
    return best;
}
