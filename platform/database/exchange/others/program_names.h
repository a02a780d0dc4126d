// Programs begin the names of classes and variables each in their own way, and hardly any reads another's. A
// drawing that came from one of them is written in its way again.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace zr
{

// Of a class "XyDbLine", "$XXXXVER" names the version, "XY1015" is one, and "{XXXX_REACTORS" begins a list.
class ProgramNames
{
public:
    // The variable that names the version, and its value; nothing when they aren't written like that, or when
    // they are this program's.
    static std::optional<ProgramNames> ofFile(std::string_view variable, std::string_view version);

    std::string theirs(int code, std::string_view own) const;
    std::string_view own(std::string_view theirs); // of a class; it lives as long as this

    const std::string& program() const { return m_program; }
    const std::string& release() const { return m_release; }                 // "1015"
    void setBinaryProgram(std::string_view name) { m_binaryProgram = name; } // as its binary files begin
    const std::string& binaryProgram() const { return m_binaryProgram; }     // empty: unknown

private:
    ProgramNames(std::string_view program, std::string_view letters, std::string_view release);

    std::string m_program, m_letters, m_release, m_class, m_binaryProgram;
    std::unordered_map<std::string_view, std::string> m_own;
};

// In the first comment of such a file: the classes that only this program has are in it, too.
inline constexpr std::string_view writtenHere = "Written by zorv";
// Such files had parameters of ellipses in place of angles, until this stands there, too.
inline constexpr std::string_view hasAnglesOfEllipses = "Angles of ellipses";

} // namespace zr
