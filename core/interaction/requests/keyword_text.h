// Lists of keywords, as requests carry them: "Close Undo _ Close Undo", local names before the lone "_",
// global ones behind it. Without "_" the names serve for both.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

struct KeywordHalves {
    std::vector<ZrString> local;
    std::vector<ZrString> global;
};
KeywordHalves splitKeywords(const wchar_t* list);

// Which one a text means: from 1, 0 none. "_" before it: a global one.
int keywordMeant(const ZrString& text, const wchar_t* list);
// The same. `collect`: a text that is no name may begin several; then the first of them, how many, and which.
int matchKeyword(const wchar_t* text, const wchar_t* list, bool collect, short& count, ZrString& candidates);
bool asksForList(const ZrString& answer);              // "?", which scripts may write with "_"
ZrString nthGlobalKeyword(const wchar_t* list, int n); // from 1; without its explicit abbreviation

// GLOBCHECK: programs, menus and scripts that must run in every language hear of names that aren't global.
bool wantsGlobalNames();
// While pushed, they may use local names of keywords.
void suspendGlobcheckPush();
bool suspendGlobcheckPop();
