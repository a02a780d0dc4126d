// PASSWORD: who may read the drawing's files.
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/message_names.h"
#include "pal/FileSystem.h"
#include "ui/UiBackend.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

namespace
{

std::optional<ZrString> ask(unsigned prompt)
{
    UiBackend* const host = uiBackend();
    // Without a host there is no answer, which ccPASSWORD treats like a cancelled question.
    return host ? host->askSecret(rcCoreMsg(prompt)) : std::nullopt;
}

// It stays until the next one, or for good when the program crashes.
void protectAutomaticSave(const ZrDbDatabase& drawing)
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    const ZrString path = document ? document->temporaryFile() : L"";
    // The protected copy is written beside the automatic save and takes its place only when it is
    // complete.
    const ZrString copy = path + L"-new";
    if (!path.empty() && zrdbProtectCopy(&drawing, path, copy) == Zorv::eOk)
        zr::putInPlace(copy, path);
}

void protect(ZrDbDatabase* drawing, const ZrString& password)
{
    ZrDbSecurityParams wanted = zrdbSecurityParams(drawing);
    const bool wasProtected = wanted.flags & ZrDbSecurityParams::Password;
    // An empty password takes the protection away, which needs one to be there.
    if (password.empty() && !wasProtected)
        return say(Message::HasNoPassword), void();
    wanted.flags = password.empty() ? wanted.flags & ~ZrDbSecurityParams::Password
                                    : wanted.flags | ZrDbSecurityParams::Password;
    wanted.password = password;
    // Set before the automatic save is rewritten, since zrdbProtectCopy gets only the drawing and
    // not the password.
    zrdbSetSecurityParams(drawing, wanted);
    protectAutomaticSave(*drawing);
    // The flag is added to those already set. The drawing's own file isn't written here, so the
    // change has to wait for a save.
    setDbMod(getSysVarInt(L"DBMOD") | DbMod::Variables);
    say(password.empty() ? Message::IsNotProtectedAnyMore : Message::IsProtectedFromNow);
}

} // namespace

// Never on the command line, which shows, logs and remembers what is typed.
void ccPASSWORD()
{
    const std::optional<ZrString> password = ask(Message::AskNewPassword);
    if (!password)
        return;
    // An empty password isn't asked for twice. A cancelled repeat is an empty optional and counts
    // as different.
    if (!password->empty() && ask(Message::AskPasswordAgain) != password) {
        say(Message::PasswordsDiffer);
        return;
    }
    protect(curDwg, *password);
}
