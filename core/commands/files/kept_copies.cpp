// What a crash, a power cut or the last save has left of a drawing, and who opens it should know of.
#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <map>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "application/messages.h"
#include "database/classic_print.h"
#include "documents/message_names.h"
#include "documents/ZrApDocManager.h"
#include "files/open_questions.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "pal/system/places.h"
#include "reporting/crash_handler.h"
#include "runtime/utf8.h"
#include "settings/program_folders.h"
#include "ui/QnHostMessageBox.h"
#include "variables/system_variables.h"

namespace fs = std::filesystem;
namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
// Newer than the drawing, or never decided on: a night's script or a colleague has saved it meanwhile. Of no
// other drawing that bears the same name.
class KeptCopies
{
public:
    explicit KeptCopies(const fs::path& drawing) : m_drawing(drawing)
    {
        std::error_code none;
        m_saved = fs::last_write_time(drawing, none);
    }

    void search(const fs::path& folder, const char* extension)
    {
        std::error_code none;
        for (const auto& entry : fs::directory_iterator(folder, none)) {
            const std::string name = entry.path().filename();
            if (!name.starts_with(m_drawing.stem().string() + "_") || entry.path().extension() != extension)
                continue;
            const auto time = entry.last_write_time(none);
            const ZrString path = zr::fromUtf8(entry.path().native());
            if (!none && (time > m_saved || holdsUnsavedWork(path)) && isOfDrawing(entry.path()))
                m_found[time].push_back(entry.path());
        }
    }

    std::vector<ZrString> all() const
    {
        std::vector<ZrString> paths;
        for (const auto& [time, files] : m_found | std::views::reverse)
            for (const fs::path& file : files)
                if (const ZrString path = zr::fromUtf8(file.native()); !std::ranges::count(paths, path))
                    paths.push_back(path);
        return paths;
    }

private:
    // Colleagues may reach the folder by another path, and it may have got another name since.
    bool isOfDrawing(const fs::path& copy) const
    {
        std::error_code none;
        const fs::path original = zr::toUtf8(originalOf(zr::fromUtf8(copy.native())));
        const bool liesBeside = copy.parent_path() == m_drawing.parent_path() &&
                                copy.filename().string().starts_with(m_drawing.stem().string() + "_recover");
        return fs::exists(original, none) ? fs::equivalent(original, m_drawing, none) : liesBeside;
    }

    const fs::path m_drawing;
    fs::file_time_type m_saved;
    std::map<fs::file_time_type, std::vector<fs::path>> m_found;
};
} // namespace

std::vector<ZrString> EdInit::keptCopies(const wchar_t* fileName)
{
    const fs::path drawing = zr::toUtf8(fileName);
    const ZrString temporary = cGetTempFilesPrefixStr(), chosen = getSysVarString(L"SAVEFILEPATH");
    KeptCopies copies(drawing);
    copies.search(drawing.parent_path(), ".dwg");
    for (const ZrString& folder : {temporary, chosen}) {
        copies.search(zr::toUtf8(folder), ".dwg");
        copies.search(zr::toUtf8(folder), ".sv$");
    }
    return copies.all();
}

namespace
{
// "Drawing3_recover.dwg", or after a power cut "Drawing3_1.sv$".
bool isOfUnnamedDrawing(const fs::path& file)
{
    static const std::string unnamed = fs::path(zr::toUtf8(rcCoreMsg(Message::UntitledDrawing))).stem();
    const std::string name = file.filename();
    std::error_code none;
    constexpr int writable = 4; // colleagues may keep theirs in the same folder
    const bool isAutomatic = file.extension() == ".sv$" && zr::ownsTemporaryFiles() &&
                             astat(zr::fromUtf8(file.native())) & writable &&
                             !fs::exists(zr::toUtf8(originalOf(zr::fromUtf8(file.native()))), none);
    return name.starts_with(unnamed) && (isAutomatic || name.find("_recover") != std::string::npos);
}

// A crash saves the same drawing again, and later.
void dropOlderAutomaticSaves(std::vector<ZrString>& files)
{
    const auto drawing = [](const ZrString& file) {
        return file.substr(file.rfind(L'/'), file.rfind(L'_') - file.rfind(L'/'));
    };
    std::erase_if(files, [&, all = files](const ZrString& file) {
        return file.ends_with(L".sv$") && std::ranges::any_of(all, [&](const ZrString& other) {
                   return !other.ends_with(L".sv$") && drawing(other) == drawing(file);
               });
    });
}

void open(const std::vector<ZrString>& drawings)
{
    static std::vector<ZrString> waiting;
    waiting = drawings;
    ZrApDocManager::beginExecuteInApplicationContext(
        [](void*) {
            for (const ZrString& each : std::exchange(waiting, {}))
                zrDocManagerPtr()->appContextOpenDocument(each);
        },
        nullptr);
}
} // namespace

// Nobody opens "Drawing3", so nothing else would lead there.
void EdInit::offerKeptUnnamed()
{
    constexpr const wchar_t* lastTold = L"KeptUnnamedTold"; // when, in seconds
    Settings::Container told = Settings::write().roaming(L"");
    const auto now = static_cast<unsigned>(std::time(nullptr)), before = told.getUInt32(lastTold, 0);
    std::vector<ZrString> found;
    std::error_code none;
    std::set<fs::path> folders; // the last two are the same unless somebody has chosen one
    for (const ZrString& folder :
         {ZrString(L"."), cGetTempFilesPrefixStr(), getSysVarString(L"SAVEFILEPATH")})
        folders.insert(fs::weakly_canonical(zr::toUtf8(folder), none));
    for (const fs::path& folder : folders) {
        for (const fs::directory_entry& each : fs::directory_iterator(folder, none)) {
            const auto age = fs::file_time_type::clock::now() - each.last_write_time(none);
            const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(age).count();
            if (now - seconds > before && isOfUnnamedDrawing(each.path()))
                found.push_back(zr::fromUtf8(fs::absolute(each.path(), none).lexically_normal().native()));
        }
    }
    dropOlderAutomaticSaves(found);
    if (found.empty())
        return;
    ZrString question = rcCoreMsg(Message::AskOpenUnnamed);
    for (const ZrString& each : found)
        question += L"\n" + each;
    const int answer = QnHostMessageBox::simple()->show(question, MessageBoxStyle::YesNo, L"", UiButton::Yes);
    told.setUInt32(lastTold, now); // not before: the program may end again meanwhile
    if (answer == UiButton::Yes)
        open(found);
}
