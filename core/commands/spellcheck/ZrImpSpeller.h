// The user's dictionary: that of the language in DCTMAIN, with the words of his own in the file of DCTCUST,
// and what he has said about words meanwhile.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "runtime/ZrString.h"
#include "spellcheck/SpellSettings.h"
#include "spelling/spelling.h"

enum class IfMissing { Tell, BeQuiet }; // there is no dictionary

class ZrImpSpeller
{
public:
    explicit ZrImpSpeller(IfMissing missing = IfMissing::Tell);
    ~ZrImpSpeller(); // keeps his words
    ZrImpSpeller(const ZrImpSpeller&) = delete;
    ZrImpSpeller& operator=(const ZrImpSpeller&) = delete;

    bool isOpen() const { return m_session != nullptr; }
    void SetOptions(const SpellSettings& settings) { m_settings = settings; }

    // False: nobody knows it. Numbers, single letters and what the user leaves out are right.
    bool verify(const ZrString& word) const;
    std::vector<ZrString> GetSuggestWordsList(const ZrString& word) const;

    static constexpr std::size_t longestWord = 63;
    bool add(const ZrString& word); // to his own words; false: it is too long
    void del(const ZrString& word);

    void addToIgnoreAllList(const ZrString& word) { m_ignored.insert(word); }
    void removeFromIgnoreAllList(const ZrString& word) { m_ignored.erase(word); }
    void addToChangeAllList(const ZrString& word, const ZrString& replacement)
    {
        m_changed[word] = replacement;
    }
    void removeFromChangeAllList(const ZrString& word) { m_changed.erase(word); }
    const ZrString* lookupInChangeAllList(const ZrString& word) const; // null: he hasn't changed it
    void forgetAnswers();
    void customWrite(); // his own words

private:
    void customRead();
    bool isChecked(const ZrString& word) const;

    ZrSpellSession* m_session = nullptr;
    SpellSettings m_settings = SpellSettings::load();
    ZrString m_file; // of his own words; empty: they stay in this session
    std::set<ZrString> m_own, m_ignored;
    std::map<ZrString, ZrString> m_changed;
    bool m_hasNewWords = false;
};

// For the language and the words that DCTMAIN and DCTCUST name now. Null: there is no dictionary.
ZrImpSpeller* currentSpeller(IfMissing missing);
