// Drawings that are protected, signed, or made for products that are missing.
#include "application/host_hooks.h"
#include "application/message_names.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/View.h"
#include "reporting/ZrTelemetryReporter.h"
#include "settings/product_texts.h"
#include "start/private/host_services.h"
#include "ui/QnHostMessageBox.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

// Without a user there is none: a password that was kept for the program would be anybody's.
bool ZorvHostApplicationServices::getPassword(const wchar_t* drawing, int options, ZrString& password)
{
    UiBackend* const host = uiBackend();
    if (!host || zredIsInBackgroundMode()) {
        say(Message::CannotAskPassword, drawing);
        return false;
    }
    const unsigned prompt = options & kWrongBefore ? Message::AskPasswordOnceMore : Message::AskPassword;
    const std::optional<ZrString> typed =
        host->askSecret(ZrString::format(rcCoreMsg(prompt).c_str(), drawing));
    password = typed.value_or(ZrString());
    return typed.has_value();
}

void ZorvHostApplicationServices::usedPasswordFromCacheMsg(const wchar_t* drawing)
{
    say(Message::PasswordWasKnown, drawing);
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
    bool isOpened = (flags == ReadOnly || flags == ForWriting) && getSysVarInt(L"SUPPRESSALERTS") != 0 &&
                    QnHostTaskDialog::isHidden(id, hiddenAnswer);
    if (isOpened) {
        const unsigned message = flags == ReadOnly ? Message::OpensReadOnly : Message::OpensForWriting;
        zredLogNonFatalCoreErrorHelperEx(static_cast<int>(message), {thisProduct()});
        say(message, thisProduct());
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
