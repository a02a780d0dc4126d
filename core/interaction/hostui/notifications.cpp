/*
 * Fills the parameters of a page that has a window of its own.
 */
#include "hostui/notifications.h"

#include "runtime/utf8.h"

// A null object name becomes an empty text before it is converted from UTF-8, so
// scriptableObjectName() can't tell the two apart.
ZrApHtmlNotificationDialogParams::ZrApHtmlNotificationDialogParams(const wchar_t* title, const wchar_t* url,
                                                                   int cx, int cy,
                                                                   const char* scriptableObjectName,
                                                                   Factory factory, void* userData)
    : m_title(title), m_url(url),
      m_objectName(zr::fromUtf8(scriptableObjectName ? scriptableObjectName : "")), m_cx(cx), m_cy(cy),
      m_factory(factory), m_userData(userData)
{
}
