// Texts of attached drawings that the user corrects here. They change on the screen at once, and in their
// files when the check ends.
#pragma once

#include <map>
#include <vector>

#include "spellcheck/TextSearchUtil.h"

class AttachedTexts
{
public:
    static void reloadChanged(); // what others have saved since it was read

    // Asks once for each drawing. False: the user doesn't want it, or its file can't be written, which he has
    // heard.
    bool mayChange(ZrDbDatabase* drawing);
    void noteChange(const SearchedText& text);
    void save(); // and forgets the answers

private:
    struct Drawing {
        bool mayChange = false;
        std::vector<SearchedText> changed;
    };
    static bool ask(const ZrDbDatabase& drawing);
    static void save(ZrDbDatabase& drawing, const std::vector<SearchedText>& texts);

    std::map<ZrDbDatabase*, Drawing> m_drawings;
};
