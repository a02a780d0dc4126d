#include "database/exchange/others/program_names.h"

#include <cctype>
#include <utility>

namespace zr
{
namespace
{

constexpr std::string_view ownProgram = "ZORV", ownLetters = "ZR", ownClass = "ZrDb", ownKind = "ZrCm",
                           ownData = "Zorv", endOfVariable = "VER";

std::string inSmallLetters(std::string text)
{
    for (char& letter : text)
        letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return text;
}

} // namespace

std::optional<ProgramNames> ProgramNames::ofFile(std::string_view variable, std::string_view version)
{
    const std::size_t letters = ownLetters.size();
    if (!variable.starts_with('$') || !variable.ends_with(endOfVariable) || version.size() <= letters)
        return {};
    const std::string_view program = variable.substr(1, variable.size() - 1 - endOfVariable.size());
    if (program.empty() || program == ownProgram)
        return {};
    return ProgramNames(program, version.substr(0, letters), version.substr(letters));
}

ProgramNames::ProgramNames(std::string_view program, std::string_view letters, std::string_view release)
    : m_program(program), m_letters(letters), m_release(release),
      m_class(m_letters.substr(0, 1) + inSmallLetters(m_letters.substr(1)) + "Db")
{
}

std::string ProgramNames::theirs(int code, std::string_view own) const
{
    constexpr int type = 0, value = 1, variable = 9, className = 100, list = 102, ofProgram = 1001;
    const auto with = [&](const std::string& begin, std::string_view instead) {
        return begin + std::string(own.substr(instead.size()));
    };
    if (code == className && own.starts_with(ownClass))
        return with(m_class, ownClass);
    if ((code == type || code == value) && own.starts_with(ownLetters))
        return with(m_letters, ownLetters);
    const bool isShared = code != list || own == "{ZORV_REACTORS" || own == "{ZORV_XDICTIONARY";
    if ((code == variable || code == list) && !own.empty() && own.substr(1).starts_with(ownProgram) &&
        isShared)
        return own[0] + m_program + std::string(own.substr(1 + ownProgram.size()));
    if (code == ofProgram && own.starts_with(ownKind))
        return m_class.substr(0, ownLetters.size()) + std::string(own.substr(ownLetters.size()));
    if (code == ofProgram && own.starts_with(ownData))
        return with(m_program.substr(0, 1) + inSmallLetters(m_program.substr(1)), ownData);
    return code == ofProgram && own == ownProgram ? m_program : std::string(own);
}

std::string_view ProgramNames::own(std::string_view theirs)
{
    if (!theirs.starts_with(m_class))
        return theirs;
    const auto known = m_own.find(theirs);
    if (known != m_own.end())
        return known->second;
    return m_own[theirs] = std::string(ownClass) + std::string(theirs.substr(m_class.size()));
}

} // namespace zr
