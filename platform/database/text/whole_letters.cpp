// What stands in an edited text as one letter, though several are seen: values that a dimension has measured,
// and texts of a caller.
#include <algorithm>

#include "database/text/paragraph_codes.h"
#include "database/text_editing.h"
#include "database/ZrDbDimension.h"

using zr::TextUnit;

// A letter of the caller gives the codes of its shown text, a measured value what the dimension
// shows for it, and other letters give nothing. The unit has to be an element of m_units itself,
// not a copy, because its index is worked out from its address.
std::optional<ZrString> TextEditor::shownFor(const TextUnit& unit) const
{
    if (const Custom* const own = custom(unit.letter - TextUnit::FirstCustom))
        return asCodes(own->shown);
    if (unit.letter == TextUnit::Measure)
        return ZrDbDimension::cast(&m_entity)->shownFor(codeOf(static_cast<int>(&unit - m_units.data())));
    return {};
}

// Nobody can put the caret between their letters.
void TextEditor::joinPlaces(std::vector<zr::LetterPlace>& places) const
{
    std::vector<zr::LetterPlace> joined;
    std::size_t at = 0;
    for (const TextUnit& unit : m_units) {
        if (at >= places.size())
            break;
        joined.push_back(places[at]);
        std::size_t last = at;
        // With a value at place 2 that shows 5 letters, last becomes 6 and the next unit takes
        // place 7. An empty text still uses up one place, and a longer one ends with the places.
        if (const std::optional<ZrString> shown = shownFor(unit)) {
            const std::size_t letters = zr::unitsOf(*shown, m_hasParagraphs).size();
            last = std::min(at + std::max<std::size_t>(letters, 1), places.size()) - 1;
            // A text that is broken over lines keeps the width of its first letter, as the two
            // ends then have no common baseline.
            if (places[last].line == places[at].line)
                joined.back().width = places[last].start.x + places[last].width - places[at].start.x;
        }
        at = last + 1;
    }
    if (at < places.size())
        joined.push_back(places.back());
    places = std::move(joined);
}

// --- Texts of a caller ---

ZrString TextEditor::withCustoms(ZrString Custom::*form) const
{
    ZrString contents = m_now.contents;
    for (const auto& [id, custom] : m_customs)
        contents.replaceAll(ZrString(1, static_cast<wchar_t>(TextUnit::FirstCustom + id)),
                            asCodes(custom.*form));
    return contents;
}

bool TextEditor::set_custom_string(int id, const Custom& text)
{
    // Ids run from 0 to the width of the range of private letters; one beyond it would stand for
    // some other letter.
    if (id < 0 || id > TextUnit::LastCustom - TextUnit::FirstCustom)
        return false;
    m_customs[id] = text;
    if (find_custom(id) >= 0)
        show();
    return true;
}

const TextEditor::Custom* TextEditor::custom(int id) const
{
    const auto found = m_customs.find(id);
    return found == m_customs.end() ? nullptr : &found->second;
}

void TextEditor::remove_all_custom_strings()
{
    // The shown texts go into the contents before the map is emptied, because withCustoms() reads
    // them from it.
    const bool areThere =
        std::ranges::any_of(m_customs, [&](const auto& each) { return find_custom(each.first) >= 0; });
    if (areThere)
        change(withCustoms(&Custom::shown), m_now.caret, Step::New);
    m_customs.clear();
}

bool TextEditor::insert_custom(int id)
{
    if (!custom(id))
        return false;
    replaceCodes(firstSelected(), lastSelected(),
                 ZrString(1, static_cast<wchar_t>(TextUnit::FirstCustom + id)));
    return true;
}

int TextEditor::find_custom(int id) const
{
    // The result counts units, not characters of the contents, and is that of the first match.
    const auto found = std::ranges::find(m_units, TextUnit::FirstCustom + id,
                                         [](const TextUnit& unit) { return static_cast<int>(unit.letter); });
    return found == m_units.end() ? -1 : static_cast<int>(found - m_units.begin());
}
