// What a crash, a power cut or the last save has left of a drawing, and who opens it should know of.
#include <chrono>
#include <ctime>
#include <filesystem>

#include "application/messages.h"
#include "application/prompt_hooks.h"
#include "database/classic_print.h"
#include "documents/message_names.h"
#include "files/open_questions.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "reporting/crash_handler.h"
#include "runtime/utf8.h"
#include "settings/program_folders.h"
#include "variables/system_variables.h"

namespace fs = std::filesystem;
namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
// Newer than the drawing, and of no other that bears the same name.
class KeptCopies
{
public:
    explicit KeptCopies(const fs::path& drawing) : m_drawing(drawing)
    {
        std::error_code none;
        m_newest = fs::last_write_time(drawing, none);
    }

    void search(const fs::path& folder, const char* extension)
    {
        std::error_code none;
        for (const auto& entry : fs::directory_iterator(folder, none)) {
            const std::string name = entry.path().filename();
            if (!name.starts_with(m_drawing.stem().string() + "_") || entry.path().extension() != extension)
                continue;
            const auto time = entry.last_write_time(none);
            if (none || time <= m_newest || !isOfDrawing(entry.path()))
                continue;
            m_newest = time;
            m_found = entry.path();
        }
    }

    const fs::path& newest() const { return m_found; } // empty: there is none

private:
    bool isOfDrawing(const fs::path& copy) const
    {
        const ZrString original = originalOf(zr::fromUtf8(copy.native()));
        return original.empty()
                   ? copy.parent_path() == m_drawing.parent_path() &&
                         copy.filename().string().starts_with(m_drawing.stem().string() + "_recover")
                   : original == zr::fromUtf8(m_drawing.native());
    }

    const fs::path m_drawing;
    fs::file_time_type m_newest;
    fs::path m_found;
};
} // namespace

ZrString EdInit::newerKeptCopy(const wchar_t* fileName)
{
    const fs::path drawing = zr::toUtf8(fileName);
    const ZrString temporary = cGetTempFilesPrefixStr(), chosen = getSysVarString(L"SAVEFILEPATH");
    KeptCopies copies(drawing);
    copies.search(drawing.parent_path(), ".dwg");
    for (const ZrString& folder : {temporary, chosen}) {
        copies.search(zr::toUtf8(folder), ".dwg");
        copies.search(zr::toUtf8(folder), ".sv$");
    }
    return zr::fromUtf8(copies.newest().native());
}

// "Drawing3_recover.dwg": nobody opens Drawing3, so nothing else would lead there.
void EdInit::tellKeptUnnamed()
{
    constexpr const wchar_t* lastTold = L"KeptUnnamedTold"; // when, in seconds
    Settings::Container told = Settings::write().roaming(L"");
    const auto now = static_cast<unsigned>(std::time(nullptr)), before = told.getUInt32(lastTold, 0);
    const std::string unnamed = fs::path(zr::toUtf8(rcCoreMsg(Message::UntitledDrawing))).stem();
    ZrString found;
    for (const fs::path& folder : {fs::path("."), fs::path(zr::toUtf8(cGetTempFilesPrefixStr()))}) {
        std::error_code none;
        for (const fs::directory_entry& each : fs::directory_iterator(folder, none)) {
            const std::string name = each.path().filename();
            const auto age = fs::file_time_type::clock::now() - each.last_write_time(none);
            const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(age).count();
            if (name.starts_with(unnamed) && name.find("_recover") != std::string::npos &&
                now - seconds > before)
                found += L"\n" + zr::fromUtf8(fs::absolute(each.path(), none).lexically_normal().native());
        }
    }
    if (found.empty())
        return;
    told.setUInt32(lastTold, now);
    alertOrPrompt(rcCoreMsg(Message::UnnamedAreKept) + found);
}
