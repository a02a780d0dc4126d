/*
 * Holds keys and values in memory, with texts and numbers alike as raw bytes in a value's data.
 * Children are found by folded name, while a key keeps the spelling it was made with.
 * SettingsKey::find walks down a path by cutting off one part after another with takePart.
 */
#include "pal/settings/key.h"

#include "runtime/fold.h"
#include "runtime/ZrString.h"

#include <cstring>

namespace zr
{
SettingsValue SettingsValue::ofText(const wchar_t* name, std::wstring_view text, unsigned type)
{
    SettingsValue value{name, type, {}};
    value.data.assign(reinterpret_cast<const char*>(text.data()), text.size() * sizeof(wchar_t));
    // The end counts as data: "Hi" takes 3 characters, 12 bytes.
    value.data.append(sizeof(wchar_t), '\0');
    return value;
}

SettingsValue SettingsValue::ofNumber(const wchar_t* name, std::uint32_t number)
{
    return {name, Registry::Number, std::string(reinterpret_cast<const char*>(&number), sizeof number)};
}

std::wstring SettingsValue::text() const
{
    std::wstring text(data.size() / sizeof(wchar_t), L'\0');
    std::memcpy(text.data(), data.data(), text.size() * sizeof(wchar_t));
    text.resize(std::min(text.find(L'\0'), text.size()));
    return text;
}

std::uint32_t SettingsValue::number() const
{
    std::uint32_t number = 0;
    // Shorter data leaves the other bytes 0; of longer data the first four count.
    std::memcpy(&number, data.data(), std::min(data.size(), sizeof number));
    return number;
}

std::wstring foldedName(std::wstring_view name)
{
    std::wstring folded(name);
    for (wchar_t& character : folded)
        character = fold(character);
    return folded;
}

std::wstring_view takePart(std::wstring_view& path)
{
    // From "\A\\B" repeated calls give "A", then "B", then an empty part for the end; doubled
    // backslashes count as one.
    path.remove_prefix(std::min(path.find_first_not_of(L'\\'), path.size()));
    const std::wstring_view part = path.substr(0, path.find(L'\\'));
    path.remove_prefix(part.size());
    return part;
}

SettingsKey* SettingsKey::child(std::wstring_view childName)
{
    const auto found = children.find(foldedName(childName));
    return found == children.end() ? nullptr : found->second.get();
}

SettingsKey& SettingsKey::makeChild(std::wstring_view childName)
{
    std::unique_ptr<SettingsKey>& place = children[foldedName(childName)];
    if (!place) {
        place = std::make_unique<SettingsKey>();
        place->name = childName;
    }
    return *place;
}

SettingsKey* SettingsKey::find(std::wstring_view path)
{
    SettingsKey* key = this;
    // An empty path gives this key itself, and a missing part ends the walk with null.
    for (auto part = takePart(path); key && !part.empty(); part = takePart(path))
        key = key->child(part);
    return key;
}
} // namespace zr
