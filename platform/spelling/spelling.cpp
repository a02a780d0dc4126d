/*
 * Finds the hunspell dictionary for a language keyword and passes words to it and back. spellInit
 * looks the keyword up in a constant table, searches the disk for the files and opens them as a
 * session; the functions for words work on that session until spellQuit deletes it. Words are put
 * into the dictionary's encoding on the way in, suggestions are turned back on the way out. The
 * functions that take a row or a locale need no session.
 */
#include "spelling/spelling.h"

#include <algorithm>
#include <filesystem>
#include <hunspell/hunspell.hxx>

#include "runtime/utf8.h"

namespace
{
struct Language {
    const wchar_t* keyword;
    const char* names[2]; // of its dictionary, the better one first
};
// The order counts: rows are numbered by it, the first is the fallback of spellKeywordFor, and
// where two rows share a dictionary a locale finds the earlier one, so "de_DE" gives "deu" and not
// "duo". A second name that is left out is null.
constexpr Language languages[] = {
    {L"enu", {"en_US"}},       {L"eng", {"en_GB", "en_US"}}, {L"enc", {"en_CA", "en_US"}},
    {L"cat", {"ca", "ca_ES"}}, {L"csy", {"cs_CZ"}},          {L"dan", {"da_DK"}},
    {L"nld", {"nl_NL", "nl"}}, {L"fin", {"fi_FI", "fi"}},    {L"fra", {"fr_FR", "fr"}},
    {L"frc", {"fr_CA", "fr"}}, {L"deu", {"de_DE"}},          {L"duo", {"de_DE"}},
    {L"ita", {"it_IT"}},       {L"nor", {"nb_NO"}},          {L"ptg", {"pt_PT"}},
    {L"ptb", {"pt_BR"}},       {L"rus", {"ru_RU"}},          {L"esp", {"es_ES", "es"}},
    {L"sve", {"sv_SE", "sv"}},
};
constexpr const char* folder = "/usr/share/hunspell/";

// Without its ending; empty: this machine has none.
std::string dictionaryOf(const Language& language)
{
    // Only the .dic is looked for; the session opens the .aff of the same name with it.
    for (const char* const name : language.names)
        if (const std::string path = name ? std::string(folder) + name : std::string();
            !path.empty() && std::filesystem::exists(path + ".dic"))
            return path;
    return {};
}
} // namespace

// Its texts are in the encoding of the dictionary: those that aren't in UTF-8 are read as Latin letters.
class ZrSpellSession
{
public:
    explicit ZrSpellSession(const std::string& path)
        : m_dictionary((path + ".aff").c_str(), (path + ".dic").c_str()),
          m_isUtf8(m_dictionary.get_dict_encoding() == "UTF-8")
    {
    }

    Hunspell& dictionary() const { return m_dictionary; }
    std::string encoded(const ZrString& word) const
    {
        if (m_isUtf8)
            return zr::toUtf8(word);
        // One byte for each letter: 233 (é) fits and stays, one from 256 on becomes a question
        // mark.
        std::string bytes;
        for (const wchar_t letter : word)
            bytes += letter < 256 ? static_cast<char>(letter) : '?';
        return bytes;
    }
    ZrString decoded(const std::string& bytes) const
    {
        if (m_isUtf8)
            return zr::fromUtf8(bytes);
        ZrString word;
        // Where char is signed, byte 233 reads as -23; by way of unsigned char it is letter 233
        // again.
        for (const char byte : bytes)
            word += static_cast<wchar_t>(static_cast<unsigned char>(byte));
        return word;
    }

private:
    mutable Hunspell m_dictionary; // asking changes nothing that others could see
    // Must stay declared behind m_dictionary, which it is initialised from: members are made in
    // the order of their declaration.
    const bool m_isUtf8;
};

ZrSpellSession* spellInit(const wchar_t* keyword, SpellError& error)
{
    const ZrString wanted = keyword;
    const auto* const language = std::ranges::find_if(
        languages, [&](const Language& each) { return wanted.equalsNoCase(each.keyword); });
    error = language == std::end(languages) ? SpellError::UnknownLanguage : SpellError::None;
    // Leaves before the end of the table would be dereferenced below.
    if (error != SpellError::None)
        return nullptr;
    const std::string path = dictionaryOf(*language);
    error = path.empty() ? SpellError::NoDictionary : SpellError::None;
    return path.empty() ? nullptr : new ZrSpellSession(path);
}

void spellQuit(ZrSpellSession* session)
{
    delete session;
}

bool spellVerify(const ZrSpellSession& session, const ZrString& word)
{
    return session.dictionary().spell(session.encoded(word));
}

std::vector<ZrString> spellCorrect(const ZrSpellSession& session, const ZrString& word)
{
    constexpr std::size_t most = 16;
    std::vector<ZrString> words;
    for (const std::string& each : session.dictionary().suggest(session.encoded(word)))
        if (words.size() < most)
            words.push_back(session.decoded(each));
    return words;
}

void spellAdd(ZrSpellSession& session, const ZrString& word)
{
    session.dictionary().add(session.encoded(word));
}

void spellRemove(ZrSpellSession& session, const ZrString& word)
{
    session.dictionary().remove(session.encoded(word));
}

ZrString spellKeywordFor(const std::string& locale)
{
    const std::string language = locale.substr(0, locale.find('_')) + "_";
    // "de_AT" begins no name, so "de_" finds "deu". The underscore added to the names lets the
    // bare "ca" match "ca_". The second round, which takes a row without a dictionary, comes only
    // after both the locale and its language have failed in the first.
    for (const bool mayBeMissing : {false, true}) // better none than that of another language
        for (const std::string& wanted : {locale, language})
            for (const Language& each : languages)
                if ((std::string(each.names[0]) + "_").starts_with(wanted) &&
                    (mayBeMissing || !dictionaryOf(each).empty()))
                    return each.keyword;
    return languages[0].keyword;
}

ZrString spellKeyword(int row)
{
    return row >= 0 && row < static_cast<int>(std::size(languages)) ? languages[row].keyword : L"";
}

bool spellHasDictionary(int row)
{
    // The keyword is empty for a row outside the table, so this test has to come before the index.
    return !spellKeyword(row).empty() && !dictionaryOf(languages[row]).empty();
}

ZrString spellLanguage(int row)
{
    return row >= 0 && row < static_cast<int>(std::size(languages)) ? zr::fromUtf8(languages[row].names[0])
                                                                    : ZrString();
}
