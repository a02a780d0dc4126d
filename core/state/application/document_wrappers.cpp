// Documents as the host and modules see them, and a few questions about them.
#include "application/block_editor_state.h"
#include "application/CZrUiPathname.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrDocImpLock.h"

namespace
{
// The cast is unchecked: it relies on every document being a ZrApDocImpDocument. The const
// overload below keeps const callers from getting a document they could change.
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

// Without globals nothing is pushed, and no error is told; the matching popDbmod() then answers
// eNothingThere.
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

// Each release writes four kinds of file, with numbers in a row.
Zorv::ErrorStatus ZrApDocument::getDwgVersionFromSaveFormat(SaveFormat format, ZrDb::ZrDbDwgVersion& version,
                                                            ZrDb::MaintenanceReleaseVersion& maintenance)
{
    // Both ends of a range belong to it.
    struct Release {
        int first;
        int last;
        int version;
        int maintenance;
    };
    // The last row must stay the newest release, since it serves as the fallback. Format 13 lies
    // in 12 to 15 and gives version 23, maintenance 20.
    static constexpr Release releases[] = {{1, 1, 16, 0x7FFFFFFE}, {8, 8, 21, 9},    {12, 15, 23, 20},
                                           {24, 27, 25, 104},      {36, 39, 27, 50}, {48, 51, 29, 226},
                                           {60, 63, 31, 125},      {64, 67, 33, 268}};
    const Release& newest = std::end(releases)[-1];
    const auto* found = std::find_if(std::begin(releases), std::end(releases), [&](const Release& release) {
        return format >= release.first && format <= release.last;
    });
    // Both results are written in either case. Format 20 lies between two ranges: the caller gets
    // eBadArgument, but also version 33 and maintenance 268 from the last row.
    const bool isKnown = found != std::end(releases);
    version = static_cast<ZrDb::ZrDbDwgVersion>(isKnown ? found->version : newest.version);
    maintenance =
        static_cast<ZrDb::MaintenanceReleaseVersion>(isKnown ? found->maintenance : newest.maintenance);
    return isKnown ? Zorv::eOk : Zorv::eBadArgument;
}

void zredStripAutoLock(ZrApDocument* document)
{
    // Without a document or a lock there is nothing to strip.
    if (ZrDocImpLock* lock = document ? imp(document)->lock() : nullptr)
        lock->stripAutoLock(nullptr);
}

bool zredIsDocumentInBlockEditor(const ZrApDocument* document)
{
    ZrDocGlobals* const globals = document ? imp(document)->globals() : nullptr;
    // & binds tighter than &&, so the bit is tested only once globals are known to exist. No
    // document or no globals counts as not in the block editor.
    return globals && globals->part<BlockEditorState>().mode & BlockEditing::IsOpen;
}

bool zredIsDocumentQuiescentForTransparentCommand(const ZrApDocument* document)
{
    // No document counts as not quiescent.
    return document && imp(document)->isQuiescentForTransparentCommand();
}
