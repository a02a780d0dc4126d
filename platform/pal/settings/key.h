// The tree of settings in memory.
#pragma once

#include "pal/registry.h"

#include <map>
#include <memory>
#include <string>

namespace zr
{
// The data are as callers of the registry see them: texts in 32-bit characters with their end.
struct SettingsValue {
    std::wstring name;
    unsigned type = Registry::Text;
    std::string data;

    static SettingsValue ofText(const wchar_t* name, std::wstring_view text, unsigned type = Registry::Text);
    static SettingsValue ofNumber(const wchar_t* name, std::uint32_t number);
    bool isText() const { return type == Registry::Text || type == Registry::ExpandableText; }
    std::wstring text() const; // up to its end
    std::uint32_t number() const;
};

// Children and values stand under their folded names, so they are found and listed without regard to case.
struct SettingsKey {
    std::wstring name;
    long long id = 0; // in the file
    std::map<std::wstring, std::unique_ptr<SettingsKey>> children;
    std::map<std::wstring, SettingsValue> values;

    SettingsKey* child(std::wstring_view childName);
    SettingsKey& makeChild(std::wstring_view childName);
    SettingsKey* find(std::wstring_view path); // parts between backslashes; "" is this key
};

std::wstring foldedName(std::wstring_view name);

// The next part of a path, which is cut off; empty parts are skipped.
std::wstring_view takePart(std::wstring_view& path);
} // namespace zr
