#include "plotting/spooling.h"

#include <cerrno>
#include <chrono>
#include <cwctype>
#include <fcntl.h>
#include <optional>
#include <unistd.h>
#include <utility>

#include "application/say.h"
#include "database/classic_print.h"
#include "pal/Process.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/message_names.h"
#include "plotting/ZrPlPlotConfig.h"
#include "programs/shell.h"
#include "regeneration/PlotState.h"
#include "runtime/units.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "settings/small_services.h"
#include "variables/system_variables.h"

namespace
{
ZrString spoolCommand()
{
    const wchar_t* const command = agetenv(L"ZORVPLCMD");
    return command ? command : L"";
}

// One word: what isn't a letter or a digit becomes a line.
ZrString plainWord(const ZrString& text)
{
    const ZrString trimmed = ZrString(text).trim();
    ZrString word;
    for (const wchar_t each : trimmed)
        if (std::iswalnum(static_cast<wint_t>(each)))
            word += ZrString(1, each);
        else if (!word.ends_with(L"_"))
            word += L"_";
    return word;
}

// Where a place in a command lies for the shell.
class Quotes
{
public:
    void read(wchar_t letter)
    {
        if (std::exchange(m_isEscaped, false))
            return;
        if (letter == L'\\' && m_open != L'\'')
            m_isEscaped = true;
        else if (letter == m_open)
            m_open = 0;
        else if (!m_open && (letter == L'\'' || letter == L'"'))
            m_open = letter;
    }

    // The text of a variable as it is. It never becomes part of the command, wherever it stands.
    ZrString valueOf(const wchar_t* variable) const
    {
        const ZrString value = ZrString::format(L"${%s}", variable);
        return m_open == L'"' ? value : m_open ? L"'\"" + value + L"\"'" : L"\"" + value + L"\"";
    }

private:
    wchar_t m_open = 0;
    bool m_isEscaped = false;
};

constexpr const wchar_t *drawingVariable = L"plotted_drawing", *fileVariable = L"plotted_file";

// Null: no letter that stands for anything.
std::optional<ZrString> valueOf(wchar_t letter, const SpooledPlot& plot, PlotState& state,
                                const Quotes& quotes)
{
    const WhatToPlot::MediaUnits units = state.what().units;
    const auto length = [&](double inches) {
        return ZrString::format(L"%.4g", units == WhatToPlot::Millimetres ? inches * zr::inch : inches);
    };
    const MR_Meta_Capabilities& driver = *plot.device.plotConfig()->definition->meta;
    static constexpr const wchar_t* unitLetters[] = {L"I", L"M", L"P"};
    switch (std::towupper(static_cast<wint_t>(letter))) {
    case L'C': return plainWord(plot.device.deviceName());
    case L'D': return quotes.valueOf(drawingVariable);
    case L'E': return L"=";
    case L'H': return length(state.how().printableBounds[1]);
    case L'I': return unitLetters[units];
    case L'L':
    case L'U': return plainWord(getSysVarString(L"LOGINNAME"));
    case L'M': return plainWord(driver.model->driver.c_str());
    case L'N': return plainWord((driver.description + L", " + plot.device.plotConfig()->description).c_str());
    case L'P': return ZrString::format(L"%d", plot.copies);
    case L'S': return quotes.valueOf(fileVariable);
    case L'W': return length(state.how().printableBounds[0]);
    case L'%': return L"%";
    default: return {};
    }
}

ZrString commandFor(const SpooledPlot& plot, PlotState& state)
{
    const ZrString pattern = spoolCommand();
    ZrString command = ZrString::format(L"%s=%s; %s=%s; ", drawingVariable, quotedForShell(plot.drawing),
                                        fileVariable, quotedForShell(plot.file));
    Quotes quotes;
    for (std::size_t i = 0; i < pattern.length(); ++i) {
        const bool mayStand = pattern[i] == L'%' && i + 1 < pattern.length();
        if (const auto value = mayStand ? valueOf(pattern[i + 1], plot, state, quotes) : std::nullopt) {
            command += *value;
            ++i;
            continue;
        }
        quotes.read(pattern[i]);
        command += ZrString(1, pattern[i]);
    }
    return command;
}
} // namespace

bool isSpooled(const ZrPlPlotConfig& device)
{
    return device.customNumber(L"Spool_Output") == 1 && !spoolCommand().empty();
}

ZrString newSpoolFile()
{
    using namespace std::chrono;
    for (auto time = system_clock::now();; time += milliseconds(1)) {
        const auto ofHour = duration_cast<milliseconds>(time.time_since_epoch()).count() % 3'600'000;
        const ZrString path = ZrString::format(
            L"%s/%02d%02d%03d.%s", prefs().PlotSpoolerDirectory, static_cast<int>(ofHour / 60'000),
            static_cast<int>(ofHour / 1000 % 60), static_cast<int>(ofHour % 1000), prefs().PlotSpoolerNode);
        const int file = ::open(zr::toUtf8(path).c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (file >= 0) {
            ::close(file);
            return path;
        }
        if (errno != EEXIST) {
            say(Message::SpoolFileNotMade, path);
            return {};
        }
    }
}

bool spool(const SpooledPlot& plot, PlotState& state)
{
    // Commands that print end soon. One that shows the plot stays, and is content with it.
    constexpr std::chrono::seconds patience{3};
    const auto end = zr::startAndWatch(L"/bin/sh", {L"-c", commandFor(plot, state).c_str()}, patience);
    return !end || end->exitCode == 0;
}
