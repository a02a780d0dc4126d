// Scripts for the program: typed lines, and lines with a colon for everything that isn't typed. A line that
// begins with ";" is a comment.
#pragma once

#include "application/script_host.h"

#include <functional>
#include <iosfwd>
#include <optional>
#include <string>

class Driver;
class HostApplication;

class Script final : public IZrScriptHost
{
public:
    Script(HostApplication& host, std::istream& input, std::string name);
    ~Script();
    Script(const Script&) = delete;
    Script& operator=(const Script&) = delete;

    // Gives the next line to the driver, and those that are typed behind it. False at the end.
    bool next();
    // False: no drawing is just being opened. What a program asks at its start isn't for the script, which
    // was written for the drawing.
    bool leavesQuestionAtStart();
    int exitCode() const { return m_exitCode; }

    void mistakeMade(Mistake mistake) override;
    void endScript(int exitCode) override;
    void skipAnswer(std::initializer_list<const wchar_t*> words) override;

private:
    std::optional<std::wstring> readLine();
    void typeAhead(std::wstring line); // and those that wait behind it
    bool typesOn();
    void checkEnd();
    void typeToNobody(const std::wstring& entry);
    bool runVerb(const std::wstring& verb, const std::wstring& rest); // false: there is no such line
    bool movePointer(const std::wstring& verb, const std::wstring& rest);
    bool changeWindows(const std::wstring& verb, const std::wstring& rest);
    void betweenCommands(std::function<void()> work);
    void open(const std::wstring& name);
    bool readAnswer(std::wistringstream& words);
    void stop(const std::wstring& why); // told when the core has said what it has to say

    HostApplication& m_host;
    std::istream& m_input;
    std::string m_bytes; // of the line that was read last
    std::string m_name;
    int m_line = 0;
    std::wstring m_lost; // the line that is typed while no drawing is open
    int m_exitCode = 0;
    bool m_hasEnded = false;
    bool m_goesOn = false; // behind ":go on" with the next line, for tests that type at random
    std::wstring m_whyStopped;
};
