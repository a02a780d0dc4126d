#include "database/symbol_names.h"

#include <algorithm>
#include <string_view>

static constexpr std::size_t longestName = 255, longestOldName = 31;

bool zrdbIsValidSymbolName(const wchar_t* name, bool allowVerticalBar)
{
    const std::wstring_view text = name ? name : L"";
    return !text.empty() && text.size() <= longestName &&
           std::none_of(text.begin(), text.end(), [=](wchar_t c) {
               return c < L' ' || std::wstring_view(L"<>/\\\":;?*,=`").find(c) != std::wstring_view::npos ||
                      (c == L'|' && !allowVerticalBar);
           });
}

bool zrdbIsValidOldSymbolName(const wchar_t* name, bool allowVerticalBar)
{
    const std::wstring_view text = name ? name : L"";
    return !text.empty() && text.size() <= longestOldName &&
           std::all_of(text.begin(), text.end(), [=](wchar_t c) {
               return (c >= L'A' && c <= L'Z') || (c >= L'a' && c <= L'z') || (c >= L'0' && c <= L'9') ||
                      c == L'$' || c == L'_' || c == L'-' || (c == L'|' && allowVerticalBar);
           });
}
