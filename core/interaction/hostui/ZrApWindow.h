// Windows that the host owns and whose behaviour lives here. The host hands each message over three times:
// before it is translated, to be handled, and afterwards.
#pragma once

#include <memory>

struct tagMSG;

class IQnHostWindow
{
public:
    virtual void* windowHandle() const = 0; // null while there is no window
    virtual ~IQnHostWindow() = default;
};

class ZrApWindowImp : public IQnHostWindow
{
public:
    // True: handled, the host does nothing more with the message.
    bool preRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                         long long& result);
    bool routeMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                      long long& result);
    bool postRouteMessage(void*, unsigned, unsigned long long, long long, long long&) { return true; }
    ZrApWindowImp* getParent() { return subGetParent(); }

protected:
    virtual bool subRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                                 long long& result) = 0;
    virtual ZrApWindowImp* subGetParent() = 0;
    virtual bool previewMessage(const tagMSG& message) = 0;
    // A key that a preview took yields no character either.
    virtual bool emulatePreTranslation() { return true; }

private:
    bool anyPreviewTakes(const tagMSG& message);

    bool m_swallowNextCharacter = false;
};

// What the host holds. Its implementation is asked first.
class ZrApWindow : public IQnHostWindow
{
public:
    explicit ZrApWindow(std::unique_ptr<ZrApWindowImp> imp = nullptr);
    ~ZrApWindow() override;

    bool preRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                         long long& result);
    bool routeMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                      long long& result);
    bool postRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                          long long& result);

protected:
    virtual bool subPreRouteMessage(void*, unsigned, unsigned long long, long long, long long&)
    {
        return false;
    }
    virtual bool subRouteMessage(void*, unsigned, unsigned long long, long long, long long&) { return false; }
    virtual bool subPostRouteMessage(void*, unsigned, unsigned long long, long long, long long&)
    {
        return false;
    }

    ZrApWindowImp* windowImp() const { return m_imp.get(); }

private:
    std::unique_ptr<ZrApWindowImp> m_imp;
};
