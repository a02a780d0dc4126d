// How units of length are written behind numbers.
#pragma once

namespace zr
{

struct UnitSign {
    int unit; // of INSUNITS
    const wchar_t* text;
};
inline constexpr UnitSign unitSigns[] = {{1, L"\""}, {1, L"in"}, {1, L"in."}, {1, L"''"},
                                         {2, L"'"},  {2, L"ft"}, {4, L"mm"},  {5, L"cm"},
                                         {6, L"m"},  {7, L"km"}, {10, L"yd"}, {14, L"dm"}};
// One of them as a regular expression. M 1:25 is a scale.
inline constexpr wchar_t anyUnitSign[] =
    LR"((?:"|''|'|[Ii][Nn]\.?|[Ff][Tt]|[Yy][Dd]|[CDKMcdkm][Mm]|m|M(?! *1:))(?![[:alnum:]]))";

} // namespace zr
