/*
 * Keeps numbers of sessions, crashes and hours in the registry for the present build. Each
 * counting function makes a Record, which loads the numbers, lets them be changed and writes them
 * back in its destructor. countCleanEnd and countCrash both add the whole time since the process
 * began, so calling both, or one twice, would count that time twice.
 */
#include "reporting/session_counts.h"

#include <chrono>
#include <ctime>

#include "pal/registry.h"
#include "pal/Settings.h"
#include "runtime/ZrString.h"
#include "settings/product_texts.h"

namespace Registry = zr::Registry;
using Quenlark::Zorvexa::PAL::Settings::Change;
using Quenlark::Zorvexa::PAL::Settings::Roots;

namespace
{
// Set while statics are initialised, not by startSessionCounts. The steady clock doesn't jump when
// someone sets the system time.
const auto begin = std::chrono::steady_clock::now();
bool hasForeignDrawing = false;

std::uint64_t timeWorked() // by all threads since the process began
{
    std::timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    // A unit is 100 nanoseconds: 2 seconds and 500 nanoseconds make 20,000,005 units.
    return static_cast<std::uint64_t>(time.tv_sec) * SessionCounts::unitsPerSecond +
           static_cast<std::uint64_t>(time.tv_nsec) / 100;
}

std::uint64_t timeLasted()
{
    using Units = std::chrono::duration<std::uint64_t, std::ratio<1, SessionCounts::unitsPerSecond>>;
    return std::chrono::duration_cast<Units>(std::chrono::steady_clock::now() - begin).count();
}

// While it lives no other session counts.
class Record
{
public:
    Record()
    {
        zrRegCreateKeyEx(Registry::root(Registry::UserRoot), Roots::roamingRootName() + L"\\MiniDump", 0,
                         nullptr, 0, Registry::Read | Registry::Write, nullptr, &m_key, nullptr);
        // Numbers of another build are not loaded: the count starts at zero, and write then
        // replaces the old values.
        if (buildOfCounts() == ZorvVersionInfo::versionNumberString())
            read();
    }
    ~Record()
    {
        write();
        zrRegCloseKey(m_key);
        m_change.commit();
    }
    Record(const Record&) = delete;
    Record& operator=(const Record&) = delete;

    SessionCounts counts;

private:
    static constexpr const wchar_t* build = L"LastUptimeBuild";

    // The one list of names and fields, so that read and write can't disagree. The fields are of
    // 32 and 64 bits, which is why use must take either type.
    template <class Use> static void forEach(SessionCounts& counts, Use use)
    {
        use(L"AccumulatedUptime", counts.worked);
        use(L"AccumulatedCalUptime", counts.lasted);
        use(L"OtherUptime", counts.workedOnForeign);
        use(L"Count", counts.crashes);
        use(L"OtherCount", counts.crashesOnForeign);
        use(L"SessionStartCount", counts.sessions);
        use(L"SessionCleanCloseCount", counts.cleanEnds);
    }

    ZrString buildOfCounts() const
    {
        wchar_t text[101] = L"";
        // Leaves out the last character of the zeroed buffer, so the text ends even if the stored
        // value has no zero of its own.
        unsigned size = sizeof text - sizeof *text;
        zrRegQueryValueEx(m_key, build, nullptr, nullptr, reinterpret_cast<unsigned char*>(text), &size);
        return text;
    }

    void read()
    {
        forEach(counts, [this](const wchar_t* name, auto& number) {
            // Read into a copy: a missing value, or one of another size, leaves the number as it
            // was.
            auto value = number;
            unsigned size = sizeof value;
            if (zrRegQueryValueEx(m_key, name, nullptr, nullptr, reinterpret_cast<unsigned char*>(&value),
                                  &size) == Registry::Done &&
                size == sizeof value)
                number = value;
        });
    }

    void write()
    {
        // The width of the field picks the registry type, LongNumber for times and Number for
        // counts.
        forEach(counts, [this](const wchar_t* name, const auto& number) {
            zrRegSetValueEx(m_key, name, 0,
                            sizeof number == sizeof(std::uint64_t) ? Registry::LongNumber : Registry::Number,
                            reinterpret_cast<const unsigned char*>(&number), sizeof number);
        });
        const ZrString now = ZorvVersionInfo::versionNumberString();
        // The length includes the closing zero, in bytes.
        zrRegSetValueEx(m_key, build, 0, Registry::Text, reinterpret_cast<const unsigned char*>(now.c_str()),
                        static_cast<unsigned>((now.length() + 1) * sizeof(wchar_t)));
    }

    // As a member it exists before the constructor's body opens the key, and it is committed after
    // the key is closed. Loading, counting and writing thus lie within one change.
    Change m_change;
    void* m_key = nullptr;
};

void addTimes(SessionCounts& counts)
{
    counts.worked += timeWorked();
    counts.lasted += timeLasted();
    // The processor time of the whole process counts, including what passed before the foreign
    // drawing was noted.
    if (hasForeignDrawing)
        counts.workedOnForeign += timeWorked();
}
} // namespace

void startSessionCounts()
{
    hasForeignDrawing = false;
    Record record;
    ++record.counts.sessions;
}

void countCleanEnd()
{
    Record record;
    addTimes(record.counts);
    ++record.counts.cleanEnds;
}

void noteForeignDrawing()
{
    hasForeignDrawing = true;
}

long long secondsOfSession()
{
    return static_cast<long long>(timeLasted() / SessionCounts::unitsPerSecond);
}

SessionCounts countCrash()
{
    Record record;
    addTimes(record.counts);
    ++record.counts.crashes;
    if (hasForeignDrawing)
        ++record.counts.crashesOnForeign;
    // Copied before the record is destroyed, so the caller gets the same numbers that the
    // destructor then writes.
    return record.counts;
}
