// What the first document shows.
#include <algorithm>

#include "application/CZrUiPathname.h"
#include "application/open_file.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "database/classic_print.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/CZrEditor.h"
#include "files/private/drawing_opener.h"
#include "hostui/file_requests.h"
#include "pal/FileSystem.h"

namespace
{

struct StartupDrawings {
    std::vector<ZrString> files;
    bool rejected = false; // one of them isn't there
};

bool isDrawingThere(const ZrString& name)
{
    return Quenlark::Zorvexa::PAL::FileSystem::exists(name) &&
           ProperFilename(name, nullptr, openableExtensions(), OpenFile::Quiet, true) == 0;
}

// Several names are separated by "|", which a name may hold as well: then the longest one counts that is
// there.
StartupDrawings startupDrawings(ZrString names)
{
    constexpr wchar_t separator = L'|';
    StartupDrawings found;
    while (!names.empty()) {
        auto end = names.size();
        while (end != ZrString::npos && !isDrawingThere(names.substr(0, end)))
            end = end ? names.rfind(separator, end - 1) : ZrString::npos;
        const bool isThere = end != ZrString::npos;
        if (!isThere)
            end = std::min(names.find(separator), names.size());
        const ZrString name = names.substr(0, end);
        names = end < names.size() ? names.substr(end + 1) : ZrString();
        if (isThere)
            found.files.push_back(name);
        else if (!name.empty()) {
            zrutPrintf(L"%ls%ls", name, rcCoreMsg(Message::IsNoDrawing));
            found.rejected = true;
        }
    }
    return found;
}

// Settles parameters that exclude each other.
void checkParameters(ZrString& file, ZrString& templateName, ZrString& view)
{
    if (!file.empty() && !templateName.empty()) {
        zrutPrintf(L"%s", rcCoreMsg(Message::TemplateIgnored));
        templateName.clear();
    }
    if (file.empty() && !view.empty()) {
        zrutPrintf(L"%s", rcCoreMsg(Message::ViewIgnored));
        view.clear();
    }
    if (CZrUiPathname(file).VerifyExtension(L"dwt"))
        templateName = std::exchange(file, {});
}

} // namespace

int newEditStartup(bool readOnly, ZrDwgValidationStatus* status)
{
    const ZrApInitParamsImp& parameters = *ZrApAppImp::theApp()->initParamsImp();
    if (!parameters.remark.empty())
        say(Message::StartRemark, parameters.remark);
    ZrString file = parameters.startupFile;
    ZrString templateName = parameters.templateFile;
    ZrString view = parameters.initialView;
    checkParameters(file, templateName, view);

    const StartupDrawings drawings = startupDrawings(file);
    if (drawings.files.empty() && drawings.rejected && status) {
        *status = kDwgBadName;
        return kDwgInitFailed;
    }

    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    ZrDwgOpen engine(nullptr, false, readOnly, true, false);
    ZrDwgInitType type =
        drawings.files.empty()
            ? engine.StartNewDrawing(templateName, true, false)
            : engine.openDwgFile(drawings.files.front(), view == L"." ? nullptr : view.c_str(), true);
    if (status)
        *status = engine.validationStatus();
    if (!hasDrawing(type)) { // without any the user would have nowhere to type
        engine.NewEmptyDrawing();
        type = kDwgInitNew;
        if (InitEditor(*manager->curDocumentImp(), type, nullptr, nullptr) != 0)
            return kDwgInitFailed;
    }
    for (std::size_t i = 1; i < drawings.files.size(); ++i)
        manager->addDropOpenFile(drawings.files[i], false, false);
    return type;
}
