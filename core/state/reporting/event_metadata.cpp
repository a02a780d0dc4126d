/*
 * Turns a map of members into JSON text, compact or with a line for each member. Both forms share
 * joined and differ in what they put before a name, around the colon and at the ends; the map
 * itself gives the order.
 */
#include "reporting/event_metadata.h"

namespace
{
// Bytes of file names that are no UTF-8 come as lone halves of pairs: escaped, the file stays readable.
bool mustEscape(wchar_t character)
{
    return character < L' ' || (character >= 0xD800 && character <= 0xDFFF);
}

ZrString quoted(const ZrString& text)
{
    ZrString result = L"\"";
    for (const wchar_t character : std::wstring_view(text.c_str(), text.size())) {
        if (mustEscape(character)) {
            result += ZrString::format(L"\\u%04x", static_cast<unsigned>(character));
            continue;
        }
        if (character == L'"' || character == L'\\')
            result += L'\\';
        result += character;
    }
    return result + L"\"";
}

// std::visit picks the overload by what the variant holds: text gets quotes, while 12 and true
// stand bare.
struct ValueText {
    ZrString operator()(const ZrString& text) const { return quoted(text); }
    ZrString operator()(long long number) const { return ZrString::format(L"%lld", number); }
    ZrString operator()(bool answer) const { return answer ? L"true" : L"false"; }
};

ZrString joined(const EventMetadata& members, const wchar_t* before, const wchar_t* colon)
{
    ZrString result;
    for (const auto& [name, value] : members) {
        // Empty only before the first member, since a member adds at least its quotes and colon.
        if (!result.empty())
            result += L",";
        result += before + quoted(name) + colon + std::visit(ValueText(), value);
    }
    return result;
}
} // namespace

ZrString onOneLine(const EventMetadata& members)
{
    return members.empty() ? ZrString() : L"{" + joined(members, L"", L":") + L"}";
}

ZrString asOnlyElement(const EventMetadata& members)
{
    return L"[\n   {" + joined(members, L"\n      ", L" : ") + L"\n   }\n]";
}
