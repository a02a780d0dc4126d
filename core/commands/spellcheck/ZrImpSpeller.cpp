/*
 * Judges words for the spelling check and keeps the user's own ones. The constructor opens a
 * session for the language and feeds it the words from his file; the destructor writes them back
 * if they have changed and ends the session. verify() applies the user's settings and ignored
 * words before it asks the dictionary. currentSpeller() holds the one shared instance and replaces
 * it when the language or the file of own words changes, which also drops the answers kept in it.
 */
#include "spellcheck/ZrImpSpeller.h"

#include <algorithm>
#include <utility>

#include "application/say.h"
#include "base/text_file.h"
#include "database/classic_print.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "pal/Settings.h"
#include "pal/user_locale.h"
#include "runtime/utf8.h"
#include "spellcheck/message_names.h"
#include "variables/system_variables.h"

namespace
{
// Where nothing else is said.
ZrString ownWordsFile()
{
    const ZrString chosen = getSysVarString(L"DCTCUST");
    return chosen.empty() ? zrudGetSpecialFolder(zr::Folder::Roaming) + L"/custom.cus" : chosen;
}

// The commonest slip: "Teh" for "The".
bool hasSwappedLetters(const ZrString& word, const ZrString& meant)
{
    const auto isSame = [](wchar_t a, wchar_t b) { return ZrString(1, a).equalsNoCase(ZrString(1, b)); };
    if (word.size() != meant.size())
        return false;
    // For "Teh" and "The" the first difference is at index 1: "e" and "h" stand crosswise and
    // nothing follows, so it is a swap. Equal words leave no letters after the mismatch, and a
    // difference in the last letter leaves one, so neither counts.
    const auto [at, other] = std::mismatch(word.begin(), word.end(), meant.begin(), isSame);
    return word.end() - at > 1 && isSame(at[0], other[1]) && isSame(at[1], other[0]) &&
           std::equal(at + 2, word.end(), other + 2, isSame);
}
} // namespace

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

static constexpr const wchar_t* section = L"Dialogs\\SpellSettingsDialog";

SpellSettings SpellSettings::load()
{
    SpellSettings settings;
    // The defaults of the struct serve as the fallback for a profile without this value.
    settings.flags = Settings::read().currentProfile(section).getUInt32(L"SpellSettings", settings.flags);
    return settings;
}

void SpellSettings::save() const
{
    Settings::write().currentProfile(section).setUInt32(L"SpellSettings", flags);
}

ZrImpSpeller::ZrImpSpeller(IfMissing missing)
{
    // The language found is stored in the variable itself, so currentSpeller() sees it there
    // afterwards.
    if (getSysVarString(L"DCTMAIN").empty())
        setSysVarString(L"DCTMAIN", spellKeywordFor(zr::userLocale("LC_MESSAGES")));
    const ZrString language = getSysVarString(L"DCTMAIN");
    SpellError error = SpellError::None;
    m_session = spellInit(language, error);
    if (!m_session && missing == IfMissing::Tell)
        say(error == SpellError::NoDictionary ? Message::NoDictionary : Message::NoSuchLanguage, language);
    // Without a session no file is read and m_file stays empty, so customWrite() has nothing to
    // do.
    if (m_session)
        customRead();
}

ZrImpSpeller::~ZrImpSpeller()
{
    customWrite();
    spellQuit(m_session);
}

// One word a line.
void ZrImpSpeller::customRead()
{
    ZrString text;
    m_file = ownWordsFile();
    if (!readTextFile(m_file, text)) {
        if (Quenlark::Zorvexa::PAL::FileSystem::exists(m_file)) {
            say(Message::OwnWordsUnreadable, m_file);
            m_file = {}; // new words must not take the place of those in it
        }
        return;
    }
    int position = 0;
    for (ZrString word = text.tokenize(L"\n", position); position >= 0; word = text.tokenize(L"\n", position))
        if (!word.trim().empty())
            add(word);
    // add() has marked the words just read as new. Unless this is taken back, the file would be
    // rewritten without a change.
    m_hasNewWords = false;
}

void ZrImpSpeller::customWrite()
{
    // The mark is cleared as it is read, so the destructor doesn't write again what an earlier
    // call has dealt with.
    if (!std::exchange(m_hasNewWords, false) || m_file.empty())
        return;
    ZrString lines;
    // The whole file is replaced, in the order of the set. Deleted words vanish because they are
    // no longer in it.
    for (const ZrString& word : m_own)
        lines += word + L"\n";
    if (!zr::replaceFile(m_file, zr::toUtf8(lines)))
        say(Message::OwnWordsNotSaved, m_file);
}

bool ZrImpSpeller::isChecked(const ZrString& word) const
{
    const auto isSign = [](wchar_t letter) {
        return !zrutIsAlNum(letter) && letter != L'\'' && letter != L'\u2019';
    };
    const auto digits = std::count_if(word.begin(), word.end(), zrutIsDigit);
    // zrutIsAlNum counts digits, too: "A4b" has three such signs and one digit, which leaves two
    // letters.
    const auto letters = std::count_if(word.begin(), word.end(), zrutIsAlNum) - digits;
    const auto capitals = std::count_if(word.begin(), word.end(), zrutIsUpper);
    constexpr wchar_t firstIdeograph = 0x2E80; // which nobody can misspell
    if (letters == 0 || word.size() < 2 ||
        std::any_of(word.begin(), word.end(), [](wchar_t letter) { return letter >= firstIdeograph; }))
        return false;
    if (digits > 0 && m_settings.has(SpellSettings::IgnoresNumbers))
        return false;
    if (std::any_of(word.begin(), word.end(), isSign) && m_settings.has(SpellSettings::IgnoresSigns))
        return false;
    // In "NASA" capitals equal letters; "London" has one, in front; "McDonald" has two of eight
    // and is mixed. A word without capitals gets the empty flag, which has() never finds set, so
    // it is checked.
    return !m_settings.has(capitals == 0                                ? SpellSettings::Flag{}
                           : capitals == letters                        ? SpellSettings::IgnoresCapitals
                           : capitals == 1 && zrutIsUpper(word.front()) ? SpellSettings::IgnoresCapitalised
                                                                        : SpellSettings::IgnoresMixedCase);
}

bool ZrImpSpeller::verify(const ZrString& word) const
{
    // Without a session every word passes, so a missing dictionary doesn't make a whole drawing
    // look wrong.
    return !m_session || !isChecked(word) || m_ignored.contains(word) || spellVerify(*m_session, word);
}

std::vector<ZrString> ZrImpSpeller::GetSuggestWordsList(const ZrString& word) const
{
    std::vector<ZrString> words = m_session ? spellCorrect(*m_session, word) : std::vector<ZrString>();
    // Likely slips move to the front. Being stable, the partition keeps the dictionary's order
    // within both groups.
    std::ranges::stable_partition(words,
                                  [&](const ZrString& meant) { return hasSwappedLetters(word, meant); });
    return words;
}

bool ZrImpSpeller::add(const ZrString& word)
{
    if (!m_session || word.size() > longestWord)
        return false;
    spellAdd(*m_session, word);
    // A word that is there already isn't new, and an earlier mark stays set.
    m_hasNewWords |= m_own.insert(word).second;
    return true;
}

void ZrImpSpeller::del(const ZrString& word)
{
    // Only the user's own words can be taken away; those of the language's dictionary stay.
    if (m_session && m_own.erase(word)) {
        spellRemove(*m_session, word);
        m_hasNewWords = true;
    }
}

const ZrString* ZrImpSpeller::lookupInChangeAllList(const ZrString& word) const
{
    const auto found = m_changed.find(word);
    // The pointer leads into the map and holds until this entry is removed or the answers are
    // forgotten.
    return found == m_changed.end() ? nullptr : &found->second;
}

void ZrImpSpeller::forgetAnswers()
{
    m_ignored.clear();
    m_changed.clear();
}

ZrImpSpeller* currentSpeller(IfMissing missing)
{
    static std::unique_ptr<ZrImpSpeller> speller;
    static ZrString openedFor;
    // The line break keeps the two values apart: "a" with "bc" must not look like "ab" with "c".
    const ZrString wanted = getSysVarString(L"DCTMAIN") + L"\n" + getSysVarString(L"DCTCUST");
    if (!speller || !speller->isOpen() || wanted != openedFor) {
        speller = std::make_unique<ZrImpSpeller>(missing);
        // Read again because the constructor may have filled DCTMAIN. With the earlier value the
        // next call would find a difference and open everything anew.
        openedFor = getSysVarString(L"DCTMAIN") + L"\n" + getSysVarString(L"DCTCUST");
    }
    // The static pointer keeps ownership. A later call may replace the speller, so callers
    // shouldn't store this.
    return speller->isOpen() ? speller.get() : nullptr;
}
