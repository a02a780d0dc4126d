// Notes that the host shows beside the work.
#pragma once

#include "requests/host_dialogs.h"

// The declaration is enough, as only a pointer to it is kept below.
class ZrXrefNotificationInfo;

ZR_HOST_DIALOG(ZrApHostDialogInfoBalloon)
ZR_HOST_DIALOG(ZrApHostDialogPlotInfoBalloon)
ZR_HOST_DIALOG(ZrApHostDialogXrefInfoBalloon)
ZR_HOST_DIALOG(ZrApHostDialogHtmlNotification)

class ZrApInfoBalloonDialogParams : public ZrApHostDialogParams
{
public:
    using Callback = void (*)(void*);

    // Leaves each value as its line below begins it: empty texts, null pointers, 4 seconds for the
    // timer.
    ZrApInfoBalloonDialogParams() = default;
    // Takes the first ten values only. The timer, the two ways of closing and the callback keep
    // their beginnings until their setters are called.
    ZrApInfoBalloonDialogParams(const ZrString& messageId, const ZrString& appName, const ZrString& title,
                                const ZrString& mainMessage, const ZrString& detailMessage,
                                const ZrString& imageUri, void* resourceHandle, bool forceDisplay,
                                const ZrString& hyperlinkText, const ZrString& hyperlinkDestination)
        : m_messageId(messageId), m_appName(appName), m_title(title), m_mainMessage(mainMessage),
          m_detailMessage(detailMessage), m_imageUri(imageUri), m_resourceHandle(resourceHandle),
          m_forceDisplay(forceDisplay), m_hyperlinkText(hyperlinkText),
          m_hyperlinkDestination(hyperlinkDestination)
    {
    }
    // Each line gives the type, the reader, the setter and the first value. The constructor above
    // names the members as m_ and the reader's name, so who renames one here has to rename it
    // there, too.
    ZR_DIALOG_VALUE(ZrString, messageId, setMessageId, {})
    ZR_DIALOG_VALUE(ZrString, appName, setAppName, {})
    ZR_DIALOG_VALUE(ZrString, title, setTitle, {})
    ZR_DIALOG_VALUE(ZrString, mainMessage, setMainMessage, {})
    ZR_DIALOG_VALUE(ZrString, detailMessage, setDetailMessage, {})
    ZR_DIALOG_VALUE(ZrString, imageUri, setimageUri, {})
    ZR_DIALOG_VALUE(void*, resourceHandle, setResourceHandle, nullptr)
    ZR_DIALOG_VALUE(bool, forceDisplay, setForceDisplay, false)
    ZR_DIALOG_VALUE(ZrString, hyperlinkText, setHyperlinkText, {})
    ZR_DIALOG_VALUE(ZrString, hyperlinkDestination, setHyperlinkDestination, {})
    ZR_DIALOG_VALUE(double, bubbleTimerInterval, setBubbleTimerInterval, 4.0) // seconds
    ZR_DIALOG_VALUE(bool, closeAfterClickLink, setCloseAfterClickLink, false)
    ZR_DIALOG_VALUE(long long, closeAfterDocClose, setCloseAfterDocClose, 0)
    ZR_DIALOG_VALUE(Callback, callbackFunction, setCallbackFunction, nullptr)
    ZR_DIALOG_VALUE(long long, callbackParams, setCallbackParams, 0)
};

// The constructors are inherited, so that these parameters are made with the same ten texts and
// values as the plain balloon's.
class ZrApPlotInfoBalloonDialogParams : public ZrApInfoBalloonDialogParams
{
public:
    using ZrApInfoBalloonDialogParams::ZrApInfoBalloonDialogParams;
    // No inherited constructor knows this value: it stays empty until its setter is called.
    ZR_DIALOG_VALUE(ZrString, esheetFileUri, setEsheetFileUri, {})
};

class ZrApXrefInfoBalloonDialogParams : public ZrApInfoBalloonDialogParams
{
public:
    using ZrApInfoBalloonDialogParams::ZrApInfoBalloonDialogParams;
    // Null until it is set, as the inherited constructors don't take it. It is a bare pointer:
    // what it points to has to live for as long as somebody reads it from here.
    ZR_DIALOG_VALUE(ZrXrefNotificationInfo*, ntfInfo, setNtfInfo, nullptr)
};

// A page in a window of its own; `factory` makes the object that its scripts may call.
class ZrApHtmlNotificationDialogParams : public ZrApHostDialogParams
{
public:
    using Factory = void* (*)(void* proxy, void* userData);

    // There is neither a setter nor a constructor without arguments, so all seven values must be
    // known here and stay as they are.
    ZrApHtmlNotificationDialogParams(const wchar_t* title, const wchar_t* url, int cx, int cy,
                                     const char* scriptableObjectName, Factory factory, void* userData);
    ZrString title() const { return m_title; }
    ZrString url() const { return m_url; }
    int cx() const { return m_cx; }
    int cy() const { return m_cy; }
    ZrString scriptableObjectName() const { return m_objectName; }
    // Its second argument is meant for userData() below; the two belong together.
    Factory scriptableObjectFactory() const { return m_factory; }
    void* userData() const { return m_userData; }

private:
    // Members are initialised in the order of their declaration, whatever the constructor's list
    // says, so both are kept alike.
    ZrString m_title, m_url, m_objectName;
    int m_cx, m_cy;
    Factory m_factory;
    // Without a type here: only the factory knows what it points to.
    void* m_userData;
};
