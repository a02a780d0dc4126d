// Drawings that are protected, signed, or made for products that are missing.
#include <array>
#include <cstring>

#include "application/host_hooks.h"
#include "application/message_names.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/View.h"
#include "reporting/ZrTelemetryReporter.h"
#include "runtime/modules.h"
#include "settings/preferences.h"
#include "settings/product_texts.h"
#include "start/private/host_services.h"
#include "ui/QnHostMessageBox.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

namespace
{

constexpr std::size_t longestPassword = 256;

// A module of its own asks, so that no other code sees what is typed.
bool askForPassword(const wchar_t* drawing, int options, ZrString& password)
{
    using Start = void (*)();
    using Ask = bool (*)(const wchar_t* drawing, int options, wchar_t* password, std::size_t size);
    const ZrRxSharedObject dialog = ZrRxSharedObject::tryLoad(L"passwordUI.dll");
    const auto start = reinterpret_cast<Start>(dialog.getSymbol("InitPasswordUIDLL"));
    const auto ask = reinterpret_cast<Ask>(dialog.getSymbol("SpawnPasswordDlg"));
    if (!start || !ask)
        return false;
    start();
    std::array<wchar_t, longestPassword> typed{};
    const bool isGiven = ask(drawing, options, typed.data(), sizeof typed);
    if (isGiven)
        password = ZrString(typed.data());
    explicit_bzero(typed.data(), sizeof typed);
    return isGiven;
}

} // namespace

// Without a user there is one password for all drawings that the program may open by itself.
bool ZorvHostApplicationServices::getPassword(const wchar_t* drawing, int options, ZrString& password)
{
    if (zredIsInBackgroundMode()) {
        password = GetRegistryProfileString(L"General", L"BackgroundPassword", L"quietmeadowlinnet", true);
        return true;
    }
    if (!zredIsGUIEnabled()) {
        zrutPrintf(rcCoreMsg(Message::CannotAskPassword), drawing);
        return false;
    }
    return askForPassword(drawing, options, password);
}

void ZorvHostApplicationServices::usedPasswordFromCacheMsg(const wchar_t* drawing)
{
    zrutPrintf(rcCoreMsg(Message::PasswordWasKnown), drawing);
}

void ZorvHostApplicationServices::missingCryptoProviderMsg()
{
    QnHostMessageBox::simple()->show(rcCoreMsg(Message::NoCryptoProvider), MessageBoxStyle::Stop,
                                     rcCoreMsg(Message::ProtectedDrawing));
}

Zorv::ErrorStatus ZorvHostApplicationServices::signingComplete(Zorv::ErrorStatus status)
{
    static constexpr struct {
        int status;
        unsigned message;
    } reasons[] = {{1002, Message::SigningCannotWrite},
                   {1101, Message::SigningNoCertificate},
                   {1102, Message::SigningBadCertificate},
                   {1103, Message::SigningNoTime},
                   {1104, Message::SigningNoProvider}};
    if (status == Zorv::eOk)
        return status;
    unsigned message = Message::SigningFailed;
    for (const auto& reason : reasons)
        if (reason.status == static_cast<int>(status))
            message = reason.message;
    zrutPrintf(L"\n** %s **", rcCoreMsg(message));
    return status;
}

bool ZorvHostApplicationServices::requiredVersionNotAvailable(int flags, ZrDbDatabase* database)
{
    enum { ReadOnly = 1, ForWriting = 2 };
    constexpr int opens = 1001;
    ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    auto* const document =
        documents && database ? static_cast<ZrApDocImpDocument*>(documents->document(database)) : nullptr;
    if (!document || document->database() != database)
        return false;

    const wchar_t* const id = flags == ReadOnly     ? L"Quenlark.ReqVersionReadOnly"
                              : flags == ForWriting ? L"Quenlark.ReqVersionOpenForWrite"
                                                    : L"Quenlark.ReqVersionNoOpen";
    int hiddenAnswer = 0;
    bool isOpened = (flags == ReadOnly || flags == ForWriting) && getSysVarInt(L"SUPPRESSALERTS", 0) != 0 &&
                    QnHostTaskDialog::isHidden(id, hiddenAnswer);
    if (isOpened) {
        const unsigned message = flags == ReadOnly ? Message::OpensReadOnly : Message::OpensForWriting;
        zredLogNonFatalCoreErrorHelperEx(static_cast<int>(message), {thisProduct()});
        zrutPrintf(rcCoreMsg(message), thisProduct());
    } else {
        QnHostTaskDialog dialog;
        const QnHostTaskDialogKeyValue product{L"prodname", thisProduct()};
        isOpened = dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), id, &product, 1) &&
                   dialog.showDialog({}) == opens;
    }
    if (isOpened && flags == ReadOnly)
        document->setDowngradeAfterOpen(true);
    return isOpened;
}
