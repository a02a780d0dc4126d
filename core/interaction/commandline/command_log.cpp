#include "commandline/CZrCommandLineDatabase.h"

#include <cstdio>
#include <ctime>

#include "runtime/encoded_text.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "settings/product_texts.h"

namespace
{
constexpr std::size_t kMostCollected = 256; // a longer line is written in pieces

const wchar_t* const kDays[] = {L"Sun", L"Mon", L"Tue", L"Wed", L"Thu", L"Fri", L"Sat"};
const wchar_t* const kMonths[] = {L"Jan", L"Feb", L"Mar", L"Apr", L"May", L"Jun",
                                  L"Jul", L"Aug", L"Sep", L"Oct", L"Nov", L"Dec"};

ZrString headerLine()
{
    const std::time_t now = std::time(nullptr);
    std::tm time{};
    localtime_r(&now, &time);
    const ZrString date =
        ZrString::format(L"%ls %ls %02d %02d:%02d:%02d %4d", kDays[time.tm_wday], kMonths[time.tm_mon],
                         time.tm_mday, time.tm_hour, time.tm_min, time.tm_sec, time.tm_year + 1900);
    return ZrString::format(L"[ %.*s - %s  ]----------------------------------------\n", kLongestProductName,
                            thisProduct(), date);
}
} // namespace

// The file itself, in the encoding that the user has chosen for text files.
class CZrCommandLineDatabase::Log
{
public:
    explicit Log(const ZrString& name)
        : m_encoding(prefs().TEXTOUTPUTFILEFORMAT & 3), m_file(std::fopen(zr::toUtf8(name).c_str(), "ab"))
    {
    }
    ~Log()
    {
        if (m_file)
            std::fclose(m_file);
    }
    Log(const Log&) = delete;
    Log& operator=(const Log&) = delete;

    bool write(const wchar_t* text, std::size_t length)
    {
        const std::string bytes = encoded(ZrString(text, length));
        return m_file && std::fwrite(bytes.data(), 1, bytes.size(), m_file) == bytes.size() &&
               std::fflush(m_file) == 0;
    }

private:
    enum Encoding { System, Utf8, Utf16LittleEndian, Utf16BigEndian };

    std::string encoded(const ZrString& text) const
    {
        if (m_encoding == System || m_encoding == Utf8)
            return zr::toUtf8(text);
        return zr::toUtf16(text, m_encoding == Utf16BigEndian ? zr::Utf16::HighFirst : zr::Utf16::LowFirst);
    }

    const int m_encoding;
    std::FILE* const m_file;
};

CZrCommandLineDatabase::CZrCommandLineDatabase() = default;

CZrCommandLineDatabase::~CZrCommandLineDatabase()
{
    LogFileClose();
}

void CZrCommandLineDatabase::AddLine(const ZrString& line)
{
    logFilePutLine(line);
    const ZrString text = ZrString(line).trimRight();
    if (m_wrapWidth < 1 || static_cast<int>(text.size()) <= m_wrapWidth)
        return CLineDatabase::AddLine(text);
    for (const ZrString& piece : ZrCoreStringUtils::wrapString(text, m_wrapWidth))
        CLineDatabase::AddLine(piece);
}

bool CZrCommandLineDatabase::LogFileOpen(const ZrString& name)
{
    if (name.empty())
        return false;
    if (m_log && m_logFileName == name)
        return true;
    const int skipCount = m_skipCount;
    LogFileClose();
    m_skipCount = skipCount;

    auto log = std::make_unique<Log>(name);
    const ZrString header = headerLine();
    if (!log->write(header, header.size()))
        return false;
    m_log = std::move(log);
    m_logFileName = name;
    m_collected.clear();
    return true;
}

void CZrCommandLineDatabase::LogFileClose()
{
    m_skipCount = 0;
    if (m_log && !m_collected.empty())
        LogFilePutChar(L'\n');
    m_log.reset();
}

bool CZrCommandLineDatabase::LogFilePutChar(wchar_t character)
{
    if (!m_log)
        return false;
    if (character == L'\b') {
        if (!m_collected.empty())
            m_collected.pop_back();
        return true;
    }
    if (character)
        m_collected += character;
    return (character != L'\n' && m_collected.size() < kMostCollected) || writeCollected();
}

// What can't be written now is tried again with the next character; of a full line the last one then gives
// way.
bool CZrCommandLineDatabase::writeCollected()
{
    if (m_log->write(m_collected.data(), m_collected.size())) {
        m_collected.clear();
        return true;
    }
    if (m_collected.size() >= kMostCollected)
        m_collected.resize(kMostCollected - 1);
    return false;
}

void CZrCommandLineDatabase::logFilePutLine(const ZrString& line)
{
    if (!m_log)
        return;
    for (const wchar_t character : line) {
        if (m_skipCount > 0)
            --m_skipCount;
        else
            LogFilePutChar(character);
    }
    LogFilePutChar(L'\n');
    m_skipCount = 0;
}
