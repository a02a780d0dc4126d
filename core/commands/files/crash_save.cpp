// The last save: each changed drawing goes into a file of its own beside the one that the user knows.
#include <cstdio>
#include <new>

#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "documents/CContextSwitch.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/write_drawing.h"
#include "pal/FileSystem.h"
#include "pal/workers.h"
#include "reporting/crash_handler.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "undo/ZrDocUndoController.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// "plan_recover.dwg", then "plan_recover000.dwg" and so on. The last number is written over.
ZrString recoveryName(const ZrString& drawing)
{
    constexpr int last = 999;
    const ZrString stem = drawing + L"_recover";
    ZrString name = stem + L".dwg";
    for (int i = 0; i <= last && FileSystem::exists(name); ++i)
        name = ZrString::format(L"%ls%03d.dwg", stem, i);
    return name;
}

// The drawing's own folder may be closed to this user.
ZrString saveBeside(const ZrApDocImpDocument& document)
{
    const zr::PrivateFiles whileWritten;
    const ZrString drawing = document.GetDocumentNameStrNoExt();
    const auto slash = drawing.rfind(L'/');
    const ZrString name = slash == ZrString::npos ? drawing : drawing.substr(slash + 1);
    for (const ZrString& place : {drawing, ZrApAppImp::theApp()->GetTempFilesPrefixStr() + (L"/" + name)}) {
        const ZrString path = recoveryName(place);
        if (zrdbWriteCurDwg(path, zrdbCurrentDwgVersion) == Zorv::eOk) {
            zr::takeRightsOf(document.fileName(), path);
            return path;
        }
    }
    return {};
}

// Workers take memory of their own, which may be just what was missing.
ZrString saveWithLittleMemory(const ZrApDocImpDocument& document)
{
    for (int tries = 0; tries < 2; ++tries)
        try {
            return saveBeside(document);
        } catch (const std::bad_alloc&) {
            zr::doWithoutWorkers();
        }
    return {};
}

// The command line may have been cut off while it was writing, and would wait for itself.
void tell(const ZrString& line, bool fatal)
{
    if (fatal)
        std::fprintf(stderr, "%s\n", zr::toUtf8(line).c_str());
    else
        aprint(L"\n" + line + L"\n");
}
} // namespace

// Nobody is asked: who doesn't answer in time would lose the drawing, and a file too many is soon deleted.
void zorv_crash(bool fatal)
{
    constexpr unsigned saveNothing = 0x10, saveAll = 0x20;
    const auto wishes = static_cast<unsigned>(prefs().QAFlags);
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    if (!manager || ((wishes & saveNothing) && !(wishes & saveAll)))
        return;
    for (ZrApDocImpDocument* const document : std::vector(manager->documents())) {
        if (!document->viewImp() || !document->database() || !document->hasUnsavedChanges())
            continue;
        const CContextSwitch current(document);
        const ZrCrashSaveCurDocLocker lock;
        const ZrString path = saveWithLittleMemory(*document);
        if (path.empty()) {
            tell(ZrString::format(rcCoreMsg(Message::CantSaveAfterCrash), document->fileName()), fatal);
            continue;
        }
        noteContentsOfOriginal(path, zrdbContentsAsRead(document->database()));
        associateWithOriginalFile(document->fileName(), path);
        tell(ZrString::format(rcCoreMsg(Message::SavedAfterCrash), document->fileName(), path), fatal);
        if (!fatal) {
            document->documentUndoController()->setDbMod(0);
            ZrApDocImpDocument::UpdateDocumentModifiedFlag();
        }
    }
}
