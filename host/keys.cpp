/*
 * Turns the name of a key into its code and a set of modifier flags. keyFromName() first takes the
 * prefixes off the front, then looks up what remains as a named key, a single letter or digit, or
 * a function key. Case counts, except for a single letter. For an unknown key the code stays 0,
 * though flags already found are kept.
 */
#include "host/keys.h"

#include "host/driver.h"

#include "pal/messages.h"

#include <cwctype>

namespace
{

namespace Key = zr::Key;

constexpr struct {
    std::wstring_view name;
    int code;
} keys[] = {{L"Escape", Key::Escape},
            {L"Enter", Key::Enter},
            {L"Space", Key::Space},
            {L"Tab", Key::Tab},
            {L"Backspace", Key::Backspace},
            {L"Delete", Key::Delete},
            {L"Insert", Key::Insert},
            {L"Home", Key::Home},
            {L"End", Key::End},
            {L"PageUp", Key::PageUp},
            {L"PageDown", Key::PageDown},
            {L"Left", Key::Left},
            {L"Right", Key::Right},
            {L"Up", Key::Up},
            {L"Down", Key::Down},
            {L"Shift", Key::Shift},
            {L"Ctrl", Key::Control},
            {L"Alt", Key::Alt},
            {L"Cmd", Key::Command}};

constexpr struct {
    std::wstring_view prefix;
    int modifier;
} prefixes[] = {{L"Shift+", Modifier::Shift},
                {L"Ctrl+", Modifier::Control},
                {L"Alt+", Modifier::Alt},
                {L"Cmd+", Modifier::Command}};

int functionKey(std::wstring_view name)
{
    int number = 0;
    for (const wchar_t digit : name.substr(1)) {
        // Checked before another digit is added, so that number never exceeds 129 and a long row
        // of digits can't overflow it.
        if (!std::iswdigit(static_cast<std::wint_t>(digit)) || number > 12)
            return 0;
        number = number * 10 + (digit - L'0');
    }
    return number >= 1 && number <= 12 ? Key::F1 + number - 1 : 0;
}

} // namespace

NamedKey keyFromName(std::wstring_view name)
{
    NamedKey key;
    // Repeated until a pass finds nothing, so that prefixes may come in any order: Ctrl+Shift+Z
    // loses Ctrl+ in the first pass and Shift+ in the second. Something must remain behind a
    // prefix, so "Ctrl+" alone isn't taken apart and gives the code 0.
    for (bool found = true; found;) {
        found = false;
        for (const auto& [prefix, modifier] : prefixes)
            if (name.size() > prefix.size() && name.starts_with(prefix)) {
                key.modifiers |= modifier;
                name.remove_prefix(prefix.size());
                found = true;
            }
    }
    for (const auto& [known, code] : keys)
        if (name == known)
            key.code = code;
    // A lone F is the letter; only a longer name that begins with F is read as a function key.
    if (name.size() == 1 && std::iswalnum(static_cast<std::wint_t>(name[0])))
        key.code = static_cast<int>(std::towupper(static_cast<std::wint_t>(name[0])));
    else if (name.size() > 1 && name[0] == L'F')
        key.code = functionKey(name);
    return key;
}
