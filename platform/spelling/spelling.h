// Dictionaries of languages, and the user's own words beside them. They are those of the system's hunspell
// packages; a language without one isn't offered.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/ZrString.h"

class ZrSpellSession; // one open dictionary

enum class SpellError { None = 0, UnknownLanguage = 2, NoDictionary = 3 };

// By the keyword of the language, such as "enu" or "deu". Null: the error says why.
ZrSpellSession* spellInit(const wchar_t* keyword, SpellError& error);
void spellQuit(ZrSpellSession* session); // null: nothing

bool spellVerify(const ZrSpellSession& session, const ZrString& word);                   // true: it is known
std::vector<ZrString> spellCorrect(const ZrSpellSession& session, const ZrString& word); // best first

// Words that are right from now on. They are gone with the session: whoever keeps them adds them again.
void spellAdd(ZrSpellSession& session, const ZrString& word);
void spellRemove(ZrSpellSession& session, const ZrString& word);

// "de_AT": one whose dictionary is there, if possible. American English stands for all unknown languages.
ZrString spellKeywordFor(const std::string& locale);

// Rows of the table of languages, from 0; empty behind the last one.
ZrString spellKeyword(int row);
ZrString spellLanguage(int row); // of the system: "de_DE"
bool spellHasDictionary(int row);
