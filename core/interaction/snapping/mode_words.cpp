/*
 * Translates between what users type for object snaps and the bits of SnapMode. One table ties the
 * three functions together: its order is that of the keywords and of the names in two message
 * texts, so an entry can't be moved or added in one place alone. Words that aren't in the table
 * are looked up among the custom snaps of modules.
 */
#include "snapping/mode_words.h"

#include "application/messages.h"
#include "database/custom_snaps.h"
#include "requests/keyword_text.h"
#include "requests/message_names.h"
#include "snapping/snap_modes.h"

namespace
{
// In the order of the keywords.
constexpr struct {
    int mode;
    // Zero where nothing is to be said after the mode; prepositionAfterSnap passes over such
    // entries.
    unsigned preposition;
} words[] = {{SnapMode::Centre, Message::Of},
             {SnapMode::Endpoint, Message::Of},
             {SnapMode::GeometricCentre, Message::Of},
             {SnapMode::Insertion, Message::Of},
             {SnapMode::Intersection, Message::Of},
             {SnapMode::Midpoint, Message::Of},
             {SnapMode::Nearest, Message::To},
             {SnapMode::Node, Message::Of},
             {0, 0}, // none
             {SnapMode::Perpendicular, Message::To},
             {SnapMode::Quadrant, Message::Of},
             {SnapMode::Tangent, Message::To},
             {SnapMode::BasePointKnown, 0}, // with others: they count from the last point
             {SnapMode::ApparentIntersection, Message::Of},
             {SnapMode::Extension, Message::Of},
             {SnapMode::Parallel, Message::To}};

// A leading underscore doesn't count as a letter, so "_end" has three. An empty text has none and
// fails.
bool isWord(const ZrString& text)
{
    constexpr std::size_t shortest = 3, longest = 19;
    const std::size_t letters = text.size() - (!text.empty() && text.front() == L'_');
    return letters >= shortest && letters <= longest;
}
} // namespace

std::optional<SnapChoice> snapModesIn(const ZrString& text)
{
    SnapChoice choice;
    // Runs once more when from equals the length, so an empty text or a trailing comma, as in
    // "end,", yields an empty word and the whole text is refused.
    for (std::size_t from = 0; from <= text.size();) {
        const std::size_t end = std::min(text.find_first_of(L",+", from), text.size());
        const ZrString word = text.substr(from, end - from);
        from = end + 1;
        if (!isWord(word))
            return {};
        // The place counts from 1; anything not above 0 means no keyword. The entry for none adds
        // no bits, so that word alone answers a choice that is present but empty.
        const int place = keywordMeant(word, rcCoreMsg(Message::SnapKeywords));
        ZrDbCustomOsnapMode* const custom =
            place > 0 ? nullptr : zrdbCustomOsnapManager()->findOsnapMode(word);
        if (place > 0)
            choice.modes |= words[place - 1].mode;
        else if (custom)
            choice.custom.push_back(custom);
        else
            return {};
    }
    // That mode only modifies others and means nothing alone.
    if (choice.modes == SnapMode::BasePointKnown && choice.custom.empty())
        return {};
    return choice;
}

ZrString snapNamesOf(const SnapChoice& choice)
{
    const ZrString all = rcCoreMsg(Message::SnapNames);
    ZrString names;
    std::size_t from = 0;
    for (const auto& word : words) {
        const std::size_t end = std::min(all.find(L' ', from), all.size());
        if (word.mode & choice.modes)
            names += (names.empty() ? L"" : L", ") + all.substr(from, end - from);
        // Moves on for entries that aren't chosen too, including the one without a mode, since
        // names are matched to the table by position.
        from = end + 1;
    }
    for (const ZrDbCustomOsnapMode* const mode : choice.custom)
        names += (names.empty() ? L"" : L", ") + ZrString(mode->localModeString());
    return names;
}

// The table's order decides, not the user's: "tan,end" gives the word of the endpoint. Custom
// snaps count only when no built-in mode has a preposition.
const wchar_t* prepositionAfterSnap(const SnapChoice& choice)
{
    for (const auto& word : words)
        if ((word.mode & choice.modes) && word.preposition)
            return rcCoreMsg(word.preposition);
    return choice.custom.empty() ? nullptr : rcCoreMsg(Message::Of);
}
