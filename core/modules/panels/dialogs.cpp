/*
 * Gives programs simple calls for the host's dialogs, message boxes and help. Most of them fill in
 * a request, hand it on and turn the outcome into a bool or a list status. Two things outlast a
 * call: the user's answer about all incompatible modules, and the modal state of a window that
 * doesn't wait, which begins in zredShowTesselHtmlPseudoModalWindow and ends in
 * zredClosePseudoModalDialog.
 */
#include "modules/panels/dialogs.h"

#include <iterator>
#include <optional>

#include "application/alerts.h"
#include "application/messages.h"
#include "application/ZrApApp.h"
#include "hostui/file_trust.h"
#include "hostui/main_frame.h"
#include "hostui/message_names.h"
#include "hostui/notifications.h"
#include "hostui/online_pages.h"
#include "hostui/picker_dialogs.h"
#include "pal/View.h"
#include "reporting/usage_client.h"
#include "scripting/application_files.h"
#include "scripting/external_help.h"
#include "settings/product_texts.h"
#include "settings/search_path.h"
#include "throat/command_lookup.h"
#include "ui/QnHostMessageBox.h"
#include "ui/QnHostTaskDialog.h"

bool displayDigitalSignatureDialog(int type, const ZrString& fileName)
{
    ZrApDigitalSignatureConcernDialogParams question;
    question.setFileName(fileName);
    question.setType(type);
    return askInDialog<ZrApHostDialogDigitalSignatureConcern>(question);
}

void showEncryptionNotSupportedMsg()
{
    QnHostMessageBox::simple()->show(ZrString::format(rcCoreMsg(Message::NoPasswordsHere), GetProductName()),
                                     MessageBoxStyle::Stop, rcCoreMsg(Message::NoPasswordsTitle));
}

bool confirmAppsWithInvalidCRT(const wchar_t* path)
{
    constexpr int loadAll = 1002, notThis = 1003, loadNone = 1004;
    // Empty until the user answers for all modules. After loadNone it holds false, and later paths
    // are turned down without a question; after loadAll it holds true. notThis leaves it empty, so
    // the next module is asked about again.
    static std::optional<bool> ofAll;
    if (ofAll)
        return *ofAll;
    const QnHostTaskDialogKeyValue values[] = {{L"ProductName", thisProduct()}, {L"FileNameWithPath", path}};
    QnHostTaskDialog question;
    // If the question can't be loaded, nobody is asked and the module may load.
    if (!question.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"ZrCore.IncompatibleZrxApplication",
                               values, std::size(values)))
        return true;
    const int answer = question.showDialog({});
    if (answer == loadAll || answer == loadNone)
        ofAll = answer == loadAll;
    // Only the two refusals mean no; any other way to end the dialog lets the module load.
    return answer != notThis && answer != loadNone;
}

bool zredShowHtmlNotificationDialog(const wchar_t* title, const wchar_t* url, int cx, int cy,
                                    const char* scriptableObjectName,
                                    ZrApHtmlNotificationDialogParams::Factory factory)
{
    ZrApHtmlNotificationDialogParams request(title, url, cx, cy, scriptableObjectName, factory, nullptr);
    ZrApHostDialogHtmlNotification::instance()->showDialog(&request);
    // The answer comes back in the request, not from showDialog.
    return request.returnCode() == ZrApHostDialogParams::kAccepted;
}

void zredClosePseudoModalDialog(void* window, bool isAccepted)
{
    // Undoes the beginModalState from when the window was shown, and is needed whether the dialog
    // was accepted or not.
    ZrApHtmlUiService::endModalState();
    ZrApHtmlUiService::closeDialog(window, isAccepted);
}

bool zredSetColorDialog(int& colorIndex, bool allowMetaColor, int currentLayerColor)
{
    ZrApColorDialogParams question(colorIndex, allowMetaColor, currentLayerColor);
    return askInDialog<ZrApHostDialogColor>(question);
}

int zredGetFileNavDialog(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                         const wchar_t* dialogName, int flags, resbuf** files)
{
    // The longer call wants a place for the file type; callers of this one don't learn it.
    int fileType = 0;
    return zredGetFileNavDialogEx(title, defaultName, extensions, dialogName, nullptr, flags, &fileType,
                                  files);
}

int zredAlert(const wchar_t* text)
{
    inform(text);
    return ListStatus::Normal;
}

int zredHelpForExternal(const wchar_t* function)
{
    // DoHelpForExternal answers 0 when it has succeeded. A null or empty name is an error before
    // it is even asked.
    return function && *function && DoHelpForExternal(function) == 0 ? ListStatus::Normal : ListStatus::Error;
}

int zredSetFunHelp(const wchar_t* function, const wchar_t* file, const wchar_t* topic, int command)
{
    if (!function)
        return ListStatus::Error;
    // File and topic may be null and are then passed on as empty texts; only the function is
    // required.
    DefineHelpForExternal(function, file ? file : L"", topic ? topic : L"", command);
    return ListStatus::Normal;
}

void* zredShowTesselHtmlPseudoModalWindow(const TesselUrlInfo& page, const HtmlWindowOptions& options)
{
    const ZrString address = reachableAddress(page);
    if (address.empty())
        return nullptr;
    // The state begins before the window exists, so there is no moment in which the program can be
    // used beside it. If no window comes, it has to end here, because the caller gets nothing that
    // he could close later.
    ZrApHtmlUiService::beginModalState();
    void* const window =
        ZrApHtmlUiService::showModelessDialog(ZrApMainFrameImp::theFrame()->windowHandle(), address, options);
    if (!window)
        ZrApHtmlUiService::endModalState();
    return window;
}

void zredSetModalDialogSize(int width, int height)
{
    ZrApHtmlUiService::setModalDialogSize(width, height);
}

void zredResizeDialog(void* window, void* page, int width, int height)
{
    ZrApHtmlUiService::resizeDialog(window, page, width, height);
}
