// Dialogs that the core asks the host to show: fill the parameters, show, read the return code, and when it
// says "accepted" the answers. Without a host commands ask on the command line.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZorvAppInfo;

class ZrApHostDialogParams
{
public:
    enum Answer : int { kAccepted = 1, kCancelled = 2, kNotRun = 3, kYes = 6, kNo = 7 };

    virtual ~ZrApHostDialogParams() = default;

    int returnCode() const { return m_returnCode; }
    void setReturnCode(long long code) { m_returnCode = code ? static_cast<int>(code) : kCancelled; }

private:
    int m_returnCode = kNotRun;
};

// A value that goes to a dialog, comes back from it, or both. Pointers stay the caller's.
#define ZR_DIALOG_VALUE(type, getter, setter, initial)                                                       \
public:                                                                                                      \
    type const& getter() const                                                                               \
    {                                                                                                        \
        return m_##getter;                                                                                   \
    }                                                                                                        \
    void setter(type const& value)                                                                           \
    {                                                                                                        \
        m_##getter = value;                                                                                  \
    }                                                                                                        \
                                                                                                             \
private:                                                                                                     \
    type m_##getter = initial;

class IZrApHostDialog
{
public:
    // 0: the dialog ran. Parameters may be null where a dialog needs none.
    virtual int showDialog(ZrApHostDialogParams* params) = 0;

protected:
    ~IZrApHostDialog() = default;
};

// One a kind of dialog; the host registers with it what shows that kind.
class ZrApHostDialog : public IZrApHostDialog
{
public:
    // The module is loaded when the dialog is first wanted and nobody shows it yet.
    explicit ZrApHostDialog(const wchar_t* module = L"") : m_module(module) {}
    virtual ~ZrApHostDialog() = default;

    int showDialog(ZrApHostDialogParams* params) override;
    void setHost(IZrApHostDialog* host) { m_host = host; }
    bool isAvailable() const { return m_host; }

private:
    IZrApHostDialog* m_host = nullptr;
    const wchar_t* m_module;
};

// A dialog that shows a page, which may have changed.
class IZrApHostBrowserDialog : public IZrApHostDialog
{
public:
    virtual int refresh() = 0; // 0: done

protected:
    ~IZrApHostBrowserDialog() = default;
};

class ZrApHostBrowserDialog : public ZrApHostDialog
{
public:
    using ZrApHostDialog::ZrApHostDialog;
    void setHost(IZrApHostBrowserDialog* host)
    {
        ZrApHostDialog::setHost(host);
        m_browser = host;
    }
    int refresh() { return m_browser ? m_browser->refresh() : 1; }

private:
    IZrApHostBrowserDialog* m_browser = nullptr;
};

template <class Kind> class ZrApHostDialogOf : public ZrApHostDialog
{
public:
    using ZrApHostDialog::ZrApHostDialog;

    static Kind* instance()
    {
        static Kind dialog;
        return &dialog;
    }
};

// Whether the user has accepted the dialog. False also when nobody shows that kind.
template <class Kind> bool askInDialog(ZrApHostDialogParams& question)
{
    return Kind::instance()->showDialog(&question) == 0 &&
           question.returnCode() == ZrApHostDialogParams::kAccepted;
}

#define ZR_HOST_DIALOG(Name)                                                                                 \
    class Name : public ZrApHostDialogOf<Name>                                                               \
    {                                                                                                        \
    };

ZR_HOST_DIALOG(ZrApHostDialogSaveModifiedDrawing)
ZR_HOST_DIALOG(ZrApHostDialogNewDrawing)
ZR_HOST_DIALOG(ZrApHostDialogZrxApp)

// Answered with yes, no, or anything else for "stay open".
class ZrApSaveModifiedDrawingDialogParams : public ZrApHostDialogParams
{
public:
    explicit ZrApSaveModifiedDrawingDialogParams(const ZrString& prompt) : m_prompt(prompt) {}
    const ZrString& prompt() const { return m_prompt; } // the drawing's name

private:
    ZrString m_prompt;
};

class ZrApNewDrawingDialogParams : public ZrApHostDialogParams
{
public:
    // Null when empty.
    const wchar_t* defaultTemplate() const { return textOrNull(m_defaultTemplate); }
    const wchar_t* selectedTemplate() const { return textOrNull(m_selectedTemplate); }
    const wchar_t* prevTemplate() const { return textOrNull(m_prevTemplate); }
    const wchar_t* extensions() const { return textOrNull(m_extensions); }
    void setDefaultTemplate(const wchar_t* name) { m_defaultTemplate = name ? name : L""; }
    void setSelectedTemplate(const wchar_t* name) { m_selectedTemplate = name ? name : L""; }
    void setPrevTemplate(const wchar_t* name) { m_prevTemplate = name ? name : L""; }
    void setExtensions(const wchar_t* list) { m_extensions = list ? list : L""; } // separated by ";"

private:
    static const wchar_t* textOrNull(const ZrString& text) { return text.empty() ? nullptr : text.c_str(); }

    ZrString m_defaultTemplate;
    ZrString m_selectedTemplate;
    ZrString m_prevTemplate;
    ZrString m_extensions;
};

// Several modules know a command that nobody has loaded.
class ZrApZrxAppDialogParams : public ZrApHostDialogParams
{
public:
    explicit ZrApZrxAppDialogParams(ZrArray<ZorvAppInfo*>* modules) : m_modules(modules) {}
    ZrArray<ZorvAppInfo*>* getArray() const { return m_modules; }

private:
    ZrArray<ZorvAppInfo*>* m_modules;
    ZR_DIALOG_VALUE(int, getResultIndex, setResultIndex, -1)
};

void SetDiastat(int isAccepted); // how the last dialog ended
