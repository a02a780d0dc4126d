// What this program is called where its settings and files are kept. Stored files name these: changing one
// loses what users have.
#pragma once

namespace zr::Product
{
inline constexpr const wchar_t* Company = L"Quenlark";
inline constexpr const wchar_t* Name = L"Zorvexa";
inline constexpr const wchar_t* Program = L"zorv";
inline constexpr int MajorRelease = 25;
inline constexpr int MinorRelease = 0;
inline constexpr const wchar_t* Release = L"R25.0";
} // namespace zr::Product
