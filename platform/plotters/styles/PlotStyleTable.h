// What plot styles do with the looks of objects: a table in a file of its own, "*.ctb" by the colours of the
// objects, "*.stb" by names.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct PlotStyle {
    std::wstring name;                   // of a table by colours: "Color_7"
    std::optional<std::uint32_t> colour; // 0x00RRGGBB; none: the object's
    std::optional<int> weight;           // hundredths of a millimetre; none: the object's
    int screening = 100;                 // percent of the ink
    bool isGrey = false;
};

class PlotStyleTable
{
public:
    static constexpr wchar_t allOthers[] = L"*"; // the style of all that have none of their own

    static std::optional<PlotStyleTable> read(const std::wstring& path); // none: it isn't one

    const std::vector<PlotStyle>& styles() const { return m_styles; }
    const std::wstring& unreadLine() const { return m_unread; } // the first one; empty: there is none
    const PlotStyle* find(const std::wstring& name) const;      // null: objects look as they are
    const PlotStyle* findColour(int index) const;               // 1 to 255

private:
    std::vector<PlotStyle> m_styles;
    std::wstring m_unread;
};
