/*
 * Writes usage records and quiet errors as dated lines to a local log file. startUsageFile builds
 * the log together with a client and an error reporter that share it, then registers both;
 * endUsageFile takes them out again before it destroys them. A record arrives either whole in one
 * call, or piece by piece between beginWaypointTransaction and endWaypointTransaction.
 */
#include "reporting/usage_file.h"

#include <algorithm>
#include <ctime>
#include <cwctype>
#include <filesystem>
#include <fstream>
#include <mutex>

#include "pal/folders.h"
#include "pal/Telemetry.h"
#include "reporting/usage_client.h"
#include "reporting/ZrTelemetryReporter.h"
#include "runtime/utf8.h"
#include "settings/product_texts.h"
#include "settings/small_services.h"

namespace
{
// What happened, and what is known of it.
class Line
{
public:
    explicit Line(const ZrString& name) : m_text(name) {}

    void add(const ZrString& name, const ZrString& value)
    {
        // An empty value leaves nothing behind, not even its name. A line "Plot" that gets
        // "Copies" with "2" reads "Plot; Copies: 2".
        if (!value.empty())
            m_text += L"; " + name + L": " + value;
    }
    std::string text() const // in one line, whatever users have called their files
    {
        std::wstring text = m_text.c_str();
        // A line break inside a value would split the record in two, so each control character
        // becomes a space.
        std::ranges::replace_if(
            text, [](wchar_t each) { return std::iswcntrl(each) != 0; }, L' ');
        return zr::toUtf8(text.c_str());
    }

private:
    ZrString m_text;
};

class Log
{
public:
    Log()
    {
        const std::filesystem::path file = zr::toUtf8(usageFile());
        constexpr std::uintmax_t most = 1'000'000;
        std::error_code none;
        // Past 1,000,000 bytes the file is set aside as ".old" and a new one begins. The size is
        // looked at only here, so a long run can go beyond it. With the error code a failed rename
        // doesn't throw, and the present file is simply continued.
        if (std::filesystem::exists(file, none) && std::filesystem::file_size(file, none) > most)
            std::filesystem::rename(file, file.string() + ".old", none);
        m_file.open(file, std::ios::app);
    }

    void write(const Line& line)
    {
        const std::time_t now = std::time(nullptr);
        std::tm parts{};
        char when[32];
        std::strftime(when, sizeof when, "%Y-%m-%d %H:%M:%S ", localtime_r(&now, &parts));
        const std::scoped_lock one(m_writes); // drawings are also recorded by threads of their own
        // The flush of endl hands each record over at once, so it isn't lost in the buffer if the
        // program crashes afterwards.
        m_file << when << line.text() << std::endl;
    }

private:
    std::ofstream m_file;
    std::mutex m_writes;
};

class Client final : public ZrTallyUtil
{
public:
    explicit Client(Log& log) : m_log(log) {}

    bool isOperational() override { return true; }

    // Starts a fresh line: what an earlier begin had gathered without reaching its end is dropped.
    void beginWaypointTransaction(Text name, bool) override { m_line = Line(name); }
    void endWaypointTransaction(Text, bool) override { m_log.write(m_line); }
    void addStringAttToStateTrans(Text name, Text value) override { m_line.add(name, value); }
    void addBoolAttToStateTrans(Text name, bool value) override { m_line.add(name, value ? L"yes" : L"no"); }
    void addIntAttToStateTrans(Text name, int value) override
    {
        m_line.add(name, ZrString::format(L"%d", value));
    }
    void addDoubleAttToStateTrans(Text name, double value) override
    {
        // Six significant digits at most: 1234567.0 is written as 1.23457e+06.
        m_line.add(name, ZrString::format(L"%g", value));
    }

    void waypointReachedWithNoState(Text name) const override { m_log.write(Line(name)); }
    void waypointReachedWithStringAtt(Text name, Text, Text attribute, Text value) override
    {
        // The list's type is spelled out because the template writeAll can't deduce it from bare
        // braces.
        writeAll(name, std::initializer_list<std::pair<Text, Text>>{{attribute, value}});
    }
    void waypointReachedWithAttributes(Text name, Text, const Texts* attributes) override
    {
        writeAll(name, *attributes);
    }
    void waypointReachedWithAttributes(Text name, Text, const WideTexts* attributes) override
    {
        writeAll(name, *attributes);
    }
    void sendEvent(const Quenlark::Zorvexa::PAL::Telemetry::TelemetryEvent& event, Text) override
    {
        writeAll(event.name.c_str(), event.properties);
    }

private:
    // Gathers in a line of its own and not in m_line, so a whole record may come in the middle of
    // a transaction without disturbing it.
    template <class Attributes> void writeAll(Text name, const Attributes& attributes)
    {
        Line line(name);
        for (const auto& [attribute, value] : attributes)
            line.add(ZrString(attribute), ZrString(value));
        m_log.write(line);
    }

    Log& m_log;
    Line m_line{L""}; // between its begin and its end
};

// Errors that nobody was bothered with.
class Errors final : public ZrTelemetryReporter
{
public:
    explicit Errors(Log& log) : m_log(log) {}

    void reportNonCriticalError(const wchar_t* source, int id) override { write(source, number(id), {}); }
    void reportNonCriticalErrorWithParams(const wchar_t* source, int id, Texts texts) override
    {
        write(source, number(id), texts);
    }
    void reportNonCriticalManagedErrorWithParams(const wchar_t* source, const wchar_t* key,
                                                 Texts texts) override
    {
        write(source, key, texts);
    }

private:
    static ZrString number(int id) { return ZrString::format(L"%d", id); }

    void write(const ZrString& source, const ZrString& error, Texts texts)
    {
        Line line(L"Error " + error + L" in " + source);
        // Every text goes under the same name: error 7 in "Plot" with the texts "a" and "b" gives
        // "Error 7 in Plot; Text: a; Text: b".
        for (const wchar_t* const text : texts)
            line.add(L"Text", text);
        m_log.write(line);
    }

    Log& m_log;
};

// The log must stay the first member: the other two hold references to it, and members are built
// in this order and destroyed in reverse.
struct UsageFile {
    Log log;
    Client client{log};
    Errors errors{log};
};
std::unique_ptr<UsageFile> running;
} // namespace

ZrString usageFile()
{
    return zrudGetSpecialFolder(zr::Folder::Local) + L"/" + thisProgram() + L"-usage.log";
}

void startUsageFile()
{
    if (running || zrtallyUtil()->isOperational() || ZrString(agetenv(L"ZORVUSAGE")) == L"0")
        return;
    running = std::make_unique<UsageFile>();
    zredRegisterZrTALLY(&running->client);
    ZrTelemetryReporter::install(&running->errors);
}

void endUsageFile()
{
    if (!running)
        return;
    // Another client may have been registered since the start; that one stays.
    if (zrtallyUtil() == &running->client)
        zredRegisterZrTALLY(nullptr);
    // The registrations are plain pointers into running, so they have to be gone before it is
    // reset.
    ZrTelemetryReporter::install(nullptr);
    running.reset();
}
