// The file that a document's drawing comes from: chosen, found, opened, and what the user hears when it can't
// be.
#include "application/CZrUiPathname.h"
#include "application/messages.h"
#include "application/open_file.h"
#include "application/ZrDocGlobals.h"
#include "commands/editor_notices.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/message_names.h"
#include "documents/open_questions.h"
#include "documents/private/drawing_opener.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/exchange_files.h"
#include "files/lock_owner.h"
#include "hostui/file_requests.h"
#include "settings/search_path.h"

namespace
{
constexpr const wchar_t* DrawingExtensions = L"dwg;dwt;dxf";

// Missing access counts as well, since reading may still be allowed where writing isn't.
bool isHeldByOthers(Zorv::ErrorStatus status)
{
    return status == Zorv::eFileLocked || status == Zorv::eFileInUse || status == Zorv::eNoAccess;
}

bool isOfAnotherKind(Zorv::ErrorStatus status)
{
    return status == Zorv::eForeignFormat || status == Zorv::eNewerFormat;
}
} // namespace

int gFileDlgExtChoice = FileChoice::AllDrawings;

// The type is the request on entry and the outcome on return. Opening goes through selectFile;
// everything else ends as a new drawing, or as cancelled when the user gives no template.
void ZrDwgOpen::SelectDwgSession(bool, const wchar_t* fileName, ZrDwgInitType& type)
{
    if (type == kDwgInitOpen) {
        type = selectFile(fileName);
        return;
    }
    // Somebody who named a template, or wants a quick new drawing, isn't asked.
    const bool asks = type == kDwgInitNew && m->interactive && !m->quickNew && !m->templateWasNamed;
    if (asks && !askTemplate()) {
        type = kDwgInitCancelled;
        return;
    }
    if (!asks && !m->templateWasNamed)
        m->templateName = GetLastUsableTemplate();
    NewEmptyDrawing();
    openTemplate();
    type = kDwgInitNew;
}

bool ZrDwgOpen::askDrawing(ZrString& name)
{
    const OpeningAsks asks(*m->document);
    constexpr int opensExistingFile = 0x1102;
    const CZrUiPathname folder(GetLastDwgDir());
    // The choice is reset as it is read, so a restriction to exchange files holds for one dialog
    // only.
    const bool onlyExchange =
        std::exchange(gFileDlgExtChoice, FileChoice::AllDrawings) == FileChoice::OnlyExchange;
    return dlfnloop(rcCoreMsg(m->recover ? Message::RecoverTitle : Message::OpenTitle), folder.GetFullPath(),
                    onlyExchange ? L"dxf" : DrawingExtensions, opensExistingFile,
                    rcCoreMsg(Message::AskDrawing), nullptr, name, nullptr,
                    &m->readOnly) == FileRequest::Given;
}

// Without a name the user is asked for one. The path is then checked, looked for, and opened, and
// the document gets its name only after the file could be read.
ZrDwgInitType ZrDwgOpen::selectFile(const wchar_t* fileName)
{
    ZrString chosen = fileName;
    if (chosen.empty() && !askDrawing(chosen))
        return kDwgInitCancelled;
    CZrUiPathname path;
    if (ValidateFilename(OpenFile::Quiet, nullptr, chosen, DrawingExtensions, &path) != 0)
        return refuse(kDwgBadName, Message::BadDrawingName, chosen);
    // The search path is tried only when the name doesn't exist as given. What it finds replaces
    // the path, which is why existence is tested again below.
    if (ZrString found; !path.Exists() && MainSearchPath::FindAlternateExtension(chosen, L"dwg", found, 0))
        path.Parse(found, false);
    if (!path.Exists())
        return refuse(kDwgNotFound, Message::DrawingNotFound, path.GetFullPath());

    const bool isExchangeFile = path.VerifyExtension(L"dxf");
    if (isExchangeFile) {
        if (!readExchangeFile(path.GetFullPath()))
            return kDwgInitFailed;
    } else if (const ZrDwgInitType type = openInput(path.GetFullPath()); !hasDrawing(type)) {
        return type;
    }
    if (estname(path.GetFullPath()) != 0)
        return kDwgInitFailed;
    // Set again at the end, because openInput may have left a complaint that was overcome, such as
    // kDwgNeedsRecovery after a recovery that worked.
    m->validation = kDwgValid;
    zredSendBeginDwgOpen(m->document->fileName());
    ZrApRecentDocument::add(path.GetFullPath(), false);
    return isExchangeFile ? kDwgInitDxfIn : kDwgInitOpen;
}

// At once, so that the present drawing stays when it is damaged.
bool ZrDwgOpen::readExchangeFile(const ZrString& path)
{
    ZrDbDatabase* read = nullptr;
    if (!doOpenDxfFile(path, read)) {
        m->validation = kDwgCannotOpen;
        return false;
    }
    // The document's input owns the database from here on.
    m->document->globals()->part<DrawingInput>().exchanged.reset(read);
    return true;
}

// As it can be had: for reading only while somebody else works on it, and what is left of it after damage.
ZrDwgInitType ZrDwgOpen::openInput(const ZrString& path)
{
    DrawingInput& input = m->document->globals()->part<DrawingInput>();
    Zorv::ErrorStatus status = input.open(path, m->readOnly, m->recover);
    if (isHeldByOthers(status) && !m->readOnly) {
        // Put together before the second attempt, which overwrites the status that selects the
        // wording.
        const ZrString question = ZrString::format(
            rcCoreMsg(status == Zorv::eNoAccess ? Message::AskReadOnly : Message::AskReadOnlyOfOthers), path,
            whoHas(path));
        // Stays in place as the reason if the user declines to read only.
        m->validation = kDwgCannotOpen;
        status = input.open(path, true, m->recover); // who can't read it either isn't asked
        // A request that tells the user nothing goes on with reading only, without a question.
        if (status == Zorv::eOk && m->tells && !asks(question)) {
            // The file is already open by now, so declining has to let go of it.
            input.close();
            return kDwgInitCancelled;
        }
        // Changed only when reading worked; a recovery below opens the file again with this value.
        m->readOnly = status == Zorv::eOk;
    }
    if (status == Zorv::eOk && input.drawing->needsRecovery() && !m->recover) {
        m->validation = kDwgNeedsRecovery;
        // Let go before the question, as recovery opens the file anew. A request that can't ask is
        // cancelled rather than recovered unnoticed.
        input.close();
        if (!m->tells || !promptForRecovery(path))
            return kDwgInitCancelled;
        m->recover = true;
        status = input.open(path, m->readOnly, m->recover);
    }
    if (status == Zorv::eOk)
        return kDwgInitOpen;
    // For example, eNewerFormat gives kDwgNotCompatible, while eFileLocked that remains after the
    // second attempt gives kDwgCannotOpen.
    return refuse(isOfAnotherKind(status) ? kDwgNotCompatible : kDwgCannotOpen, Message::DrawingNotOpened,
                  path, zorvErrorStatusText(status));
}

bool ZrDwgOpen::asks(const wchar_t* question)
{
    const OpeningAsks answers(*m->document);
    return msgalert(1, 1, question);
}

// The reason is recorded even when the user isn't told. The result is the same for every reason,
// so callers return it directly and the validation tells them apart.
ZrDwgInitType ZrDwgOpen::refuse(ZrDwgValidationStatus why, unsigned message, const wchar_t* name,
                                const wchar_t* reason)
{
    m->validation = why;
    if (m->tells) {
        const OpeningAsks answers(*m->document);
        msgalert(0, 1, ZrString::format(rcCoreMsg(message), name, reason));
    }
    return kDwgInitFailed;
}
