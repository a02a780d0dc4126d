// Texts as keys of hash tables. Look-ups by plain text make no copy:
//   std::unordered_map<ZrString, Layer, zr::TextKey, zr::TextKey>      as written
//   std::unordered_map<ZrString, Layer, zr::FoldedKey, zr::FoldedKey>  names that ignore case
#pragma once

#include "runtime/fold.h"
#include "runtime/ZrString.h"

#include <functional>
#include <string_view>

namespace zr
{

inline std::wstring_view view(const ZrString& text)
{
    return {text.c_str(), text.size()};
}
inline std::wstring_view view(const wchar_t* text)
{
    return text ? text : L"";
}
inline std::wstring_view view(std::wstring_view text)
{
    return text;
}

struct TextKey {
    using is_transparent = void;
    std::size_t operator()(const auto& text) const { return std::hash<std::wstring_view>()(view(text)); }
    bool operator()(const auto& a, const auto& b) const { return view(a) == view(b); }
};

struct FoldedKey {
    using is_transparent = void;
    std::size_t operator()(const auto& text) const
    {
        return hashFolded(view(text).data(), view(text).size());
    }
    bool operator()(const auto& a, const auto& b) const
    {
        return view(a).size() == view(b).size() &&
               (view(a) == view(b) ||
                compareFolded(view(a).data(), view(b).data()) == 0); // most are written alike
    }
};

} // namespace zr

template <> struct std::hash<ZrString> {
    std::size_t operator()(const ZrString& text) const { return zr::TextKey()(text); }
};
