/*
 * Finds another drawing by the name the user gives, reads it, and lets the user pick names by
 * pattern. askDrawing puts the question for the file and hands the answer to readNamedDrawing,
 * which searches for it, reads it, and tells the user when that fails. askNames matches typed
 * patterns against names that its caller offers. The path goes by reference: what was typed goes
 * in, and the file that was read comes out.
 */
#include "layouts/foreign_drawing.h"

#include "application/host_hooks.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "documents/DocumentActivity.h"
#include "files/exchange_files.h"
#include "files/open_questions.h"
#include "hostui/file_requests.h"
#include "layouts/message_names.h"
#include "pal/FileSystem.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "references/missing_files.h"
#include "settings/search_path.h"
#include "throat/machine.h"

using namespace Quenlark::Zorvexa::PAL;

namespace
{

constexpr const wchar_t* extensions[] = {L"dwt", L"dwg", L"dxf"};

bool isFile(const ZrString& path)
{
    return FileSystem::exists(path) && !FileSystem::is_directory(path);
}

// Templates count most: the question for the file ends names in "dwt" that have no end yet.
ZrString find(const ZrString& name)
{
    if (isFile(name))
        return name;
    const std::wstring_view text(name.c_str());
    const bool isOpen = text.ends_with(L".dwt");
    // Only a lower-case ".dwt" is cut off: "plan.dwt" gives the stem "plan", so that plan.dwg and
    // plan.dxf are tried as well, while "plan.dwg" stays whole.
    const ZrString stem(name.c_str(), name.length() - (isOpen ? 4 : 0));
    // The template folder comes first; the empty one stands for the name by itself, with each
    // ending in turn.
    for (const ZrString& folder : {GetTemplatePath(), ZrString()}) {
        if (const ZrString path = folder + name; isFile(path))
            return path;
        for (const wchar_t* const extension : extensions)
            if (const ZrString path = folder + stem + L"." + extension; isFile(path))
                return path;
    }
    // The search path is the last resort, again in the order dwt, dwg, dxf.
    for (const wchar_t* const extension : extensions)
        if (ZrString path; MainSearchPath::FindAlternateExtension(stem, extension, path, 0))
            return path;
    return {};
}

} // namespace

std::unique_ptr<ZrDbDatabase> readNamedDrawing(ZrString& path)
{
    const ZrString found = find(path);
    std::unique_ptr<ZrDbDatabase> drawing = found.empty() ? nullptr : readDrawing(found);
    if (drawing) {
        EdInit::tellIfUnsaved(found);
        tellIfOtherIsBeside(path, found);
        // Changed only now, because the calls above and the message on failure need the name as it
        // was given.
        path = found;
    } else
        say(Message::SourceUnreadable, path);
    return drawing;
}

std::unique_ptr<ZrDbDatabase> askDrawing(unsigned title, const wchar_t* folder, ZrString& path)
{
    const int answer = askFileName(rcCoreMsg(title), folder, L"dwt;dwg;dxf",
                                   FileRequest::ForOpening | FileRequest::DefaultIsFolder,
                                   rcCoreMsg(Message::AskSourceDrawing), nullptr, path);
    return answer == FileRequest::Given && !path.empty() ? readNamedDrawing(path) : nullptr;
}

std::vector<ZrString> askNames(const std::vector<ZrString>& offered, const ZrString& path, unsigned question,
                               unsigned heading)
{
    for (;;) {
        const auto list = [&] {
            more(true);
            say(heading);
            for (const ZrString& name : offered)
                aprintf(L"  %s\n", name);
            more(false);
        };
        ZrString pattern;
        if (!askText(question, pattern, {.list = list}).isGiven())
            return {};
        std::vector<ZrString> chosen;
        TypedPatterns wanted(pattern, offered);
        // Going through the offered names, not the patterns, keeps their order and takes a name
        // once even if several patterns fit it.
        for (const ZrString& name : offered)
            if (wanted.fit(name))
                chosen.push_back(name);
        if (!chosen.empty())
            return chosen;
        say(Message::SourceHasNoSuchName, path);
    }
}
