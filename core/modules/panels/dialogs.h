// Dialogs and help that programs show.
#pragma once

#include "hostui/notifications.h"
#include "hostui/online_pages.h"
#include "hostui/small_services.h"
#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

// False without a host, or when the user closed it.
bool displayDigitalSignatureDialog(int type, const ZrString& fileName);
void showEncryptionNotSupportedMsg(); // the system has no means for it
// Whether a module may load that stands on other libraries than the program. The user's word about all of
// them holds until the program ends.
bool confirmAppsWithInvalidCRT(const wchar_t* path);
bool zredShowHtmlNotificationDialog(const wchar_t* title, const wchar_t* url, int cx, int cy,
                                    const char* scriptableObjectName,
                                    ZrApHtmlNotificationDialogParams::Factory factory);
void zredClosePseudoModalDialog(void* window, bool isAccepted);
bool zredSetColorDialog(int& colorIndex, bool allowMetaColor, int currentLayerColor);

int zredGetFileNavDialog(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                         const wchar_t* dialogName, int flags, resbuf** files);
int zredSetFunHelp(const wchar_t* function, const wchar_t* file, const wchar_t* topic, int command);
int zredHelpForExternal(const wchar_t* function);
int zredAlert(const wchar_t* text);

// Doesn't wait, but nothing else can be done until it is closed. Null: it can't be shown.
void* zredShowTesselHtmlPseudoModalWindow(const TesselUrlInfo& page, const HtmlWindowOptions& options);
// Pages know best how large they want to be.
void zredSetModalDialogSize(int width, int height);
void zredResizeDialog(void* window, void* page, int width, int height); // one that doesn't wait
