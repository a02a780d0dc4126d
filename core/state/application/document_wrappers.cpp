// Documents as the host and modules see them, and a few questions about them.
#include "application/CZrUiPathname.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/editing_services.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrDocImpLock.h"
#include "files/drawing_open.h"

namespace
{
ZrApDocImpDocument* imp(ZrApDocument* document)
{
    return static_cast<ZrApDocImpDocument*>(document);
}
const ZrApDocImpDocument* imp(const ZrApDocument* document)
{
    return static_cast<const ZrApDocImpDocument*>(document);
}
} // namespace

void ZrApDocument::setHost(IZrApDocumentHost* host)
{
    imp(this)->setHostImp(host);
}
void ZrApDocument::setDocTitle(const wchar_t* title)
{
    imp(this)->setDocTitle(title);
}
ZrApView* ZrApDocument::view() const
{
    return imp(this)->view();
}
ZrApCommandLineEditor* ZrApDocument::commandLineEditor() const
{
    return imp(this)->commandLineEditor();
}
bool ZrApDocument::isNamedDrawing() const
{
    return imp(this)->isNamed();
}

void ZrApDocument::pushDbmod()
{
    if (ZrDocGlobals* globals = imp(this)->globals())
        globals->pushDbmod();
}

Zorv::ErrorStatus ZrApDocument::popDbmod()
{
    ZrDocGlobals* globals = imp(this)->globals();
    return globals ? globals->popDbmod() : Zorv::eNothingThere;
}

Zorv::ErrorStatus ZrApDocument::upgradeDocOpen()
{
    return zredUpgradeDocOpen(this);
}
Zorv::ErrorStatus ZrApDocument::downgradeDocOpen(bool promptForSave)
{
    return zredDowngradeDocOpen(this, promptForSave);
}

// Each release writes four kinds of file, with numbers in a row.
Zorv::ErrorStatus ZrApDocument::getDwgVersionFromSaveFormat(SaveFormat format, ZrDb::ZrDbDwgVersion& version,
                                                            ZrDb::MaintenanceReleaseVersion& maintenance)
{
    struct Release {
        int first;
        int last;
        int version;
        int maintenance;
    };
    static constexpr Release releases[] = {{1, 1, 16, 0x7FFFFFFE}, {8, 8, 21, 9},    {12, 15, 23, 20},
                                           {24, 27, 25, 104},      {36, 39, 27, 50}, {48, 51, 29, 226},
                                           {60, 63, 31, 125},      {64, 67, 33, 268}};
    const Release& newest = std::end(releases)[-1];
    const auto* found = std::find_if(std::begin(releases), std::end(releases), [&](const Release& release) {
        return format >= release.first && format <= release.last;
    });
    const bool isKnown = found != std::end(releases);
    version = static_cast<ZrDb::ZrDbDwgVersion>(isKnown ? found->version : newest.version);
    maintenance =
        static_cast<ZrDb::MaintenanceReleaseVersion>(isKnown ? found->maintenance : newest.maintenance);
    return isKnown ? Zorv::eOk : Zorv::eBadArgument;
}

// For a host that shows one drawing at a time.
Zorv::ErrorStatus zredNewSDIDocument(const wchar_t* templateName)
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (!ZrApAppImp::theApp()->GetSDIMode() || !documents || !documents->curDocumentImp())
        return Zorv::eNotApplicable;
    ZrDwgOpen opening(documents->curDocumentImp(), false, false, false, false);
    if (opening.StartNewDrawing(templateName, false, false) == 0)
        return Zorv::eCancelled;
    CCmdThroat::CompleteAPIStartup(false);
    return Zorv::eOk;
}

void zredStripAutoLock(ZrApDocument* document)
{
    if (ZrDocImpLock* lock = document ? imp(document)->lock() : nullptr)
        lock->stripAutoLock(nullptr);
}

bool zredIsDocumentInBlockEditor(const ZrApDocument* document)
{
    ZrDocGlobals* const globals = document ? imp(document)->globals() : nullptr;
    return globals && globals->part<BlockEditorState>().mode & BlockEditing::IsOpen;
}

bool zredIsDocumentQuiescentForTransparentCommand(const ZrApDocument* document)
{
    return document && imp(document)->isQuiescentForTransparentCommand();
}
