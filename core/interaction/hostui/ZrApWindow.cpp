#include "hostui/ZrApWindow.h"

#include <utility>

#include "application/ZrApAppImp.h"
#include "pal/messages.h"

bool ZrApWindowImp::preRouteMessage(void* window, unsigned message, unsigned long long wParam,
                                    long long lParam, long long&)
{
    if (message == zr::WindowMessage::Character && std::exchange(m_swallowNextCharacter, false))
        return true;

    tagMSG record;
    record.hwnd = window;
    record.message = message;
    record.wParam = wParam;
    record.lParam = lParam;
    ZrApAppImp* const application = ZrApAppImp::theApp();
    if (application && application->notifyMessagePreviewObservers(record, false))
        return true;

    const bool handled = anyPreviewTakes(record) || (application && application->previewMessage(record));
    if (message == zr::WindowMessage::KeyDown || message == zr::WindowMessage::SystemKeyDown)
        m_swallowNextCharacter = handled && emulatePreTranslation();
    return handled;
}

bool ZrApWindowImp::anyPreviewTakes(const tagMSG& message)
{
    for (ZrApWindowImp* window = this; window; window = window->subGetParent())
        if (window->previewMessage(message))
            return true;
    return false;
}

bool ZrApWindowImp::routeMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                                 long long& result)
{
    return subRouteMessage(window, message, wParam, lParam, result);
}

ZrApWindow::ZrApWindow(std::unique_ptr<ZrApWindowImp> imp) : m_imp(std::move(imp)) {}

ZrApWindow::~ZrApWindow() = default;

bool ZrApWindow::preRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                                 long long& result)
{
    return (m_imp && m_imp->preRouteMessage(window, message, wParam, lParam, result)) ||
           subPreRouteMessage(window, message, wParam, lParam, result);
}

bool ZrApWindow::routeMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                              long long& result)
{
    return (m_imp && m_imp->routeMessage(window, message, wParam, lParam, result)) ||
           subRouteMessage(window, message, wParam, lParam, result);
}

bool ZrApWindow::postRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                                  long long& result)
{
    return (m_imp && m_imp->postRouteMessage(window, message, wParam, lParam, result)) ||
           subPostRouteMessage(window, message, wParam, lParam, result);
}
