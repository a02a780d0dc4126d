// Scripts for the program: typed lines, and lines with a colon for everything that isn't typed.
#pragma once

#include <functional>
#include <iosfwd>
#include <optional>
#include <string>

class Driver;
class HostApplication;

class Script
{
public:
    Script(HostApplication& host, std::istream& input, std::string name);

    // Gives the next line to the driver, and those that are typed behind it. False at the end.
    bool next();
    bool hasFailed() const { return m_failed; } // a line was not understood, or names a file that is missing

private:
    std::optional<std::wstring> readLine();
    bool typesOn();
    bool runVerb(const std::wstring& verb, const std::wstring& rest); // false: there is no such line
    bool movePointer(const std::wstring& verb, const std::wstring& rest);
    bool changeWindows(const std::wstring& verb, const std::wstring& rest);
    void betweenCommands(std::function<void()> work);
    void open(const std::wstring& path);
    bool readAnswer(std::wistringstream& words);
    void fail(const std::wstring& why);

    HostApplication& m_host;
    std::istream& m_input;
    std::string m_name;
    int m_line = 0;
    bool m_failed = false;
};
