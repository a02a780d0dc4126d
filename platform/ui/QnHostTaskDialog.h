// Questions with texts of their own, which stand beside the sources that ask:
//   Standard.Overwrite.main "{FileName} exists already."
//   Standard.Overwrite.1001 "Replace it"
// Parts: title, main, content, box (to tick), and a number for each button. Without a button it is OK.
#pragma once

#include "ui/UiBackend.h"

namespace Quenlark::Zorvexa::PAL::WindowingSystem
{
class WindowHandle;
}

// What stands for "{key}" in the texts.
struct QnHostTaskDialogKeyValue {
    const wchar_t* key;
    const wchar_t* value;
};

class QnHostTaskDialogEventArgs
{
public:
    enum Notification : int { kButtonClicked = 2, kHyperlinkClicked = 3, kVerificationClicked = 8 };

    QnHostTaskDialogEventArgs(Notification what, int button, bool ticked)
        : m_what(what), m_button(button), m_ticked(ticked)
    {
    }
    Notification getNotification() const { return m_what; }
    int getButtonId() const { return m_button; }
    bool getVerificationFlagChecked() const { return m_ticked; }

private:
    Notification m_what;
    int m_button;
    bool m_ticked;
};

// The dialog while it is open.
class IQnHostActiveTaskDialog
{
public:
    virtual void enableButton(int button, bool enable) = 0;

protected:
    ~IQnHostActiveTaskDialog() = default;
};

// Where 1002 gives up: "never ask again" goes with going on only.
bool disableSecondButtonWhenChecked(IQnHostActiveTaskDialog* dialog, const QnHostTaskDialogEventArgs& event,
                                    long long data);

class QnHostTaskDialog
{
public:
    using WindowHandle = Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle;
    using Callback = bool (*)(IQnHostActiveTaskDialog*, const QnHostTaskDialogEventArgs&, long long data);

    enum CommonButtons : int { kOk = 1, kYes = 2, kNo = 4, kCancel = 8 };

    static const wchar_t* getTaskDialogSource(); // the only one there is

    bool loadFromFile(const wchar_t* source, const wchar_t* id,
                      const QnHostTaskDialogKeyValue* values = nullptr,
                      int count = 0); // false: there is no such dialog
    void setWindowTitle(const wchar_t* text) { m_question.title = text; }
    void setMainInstruction(const wchar_t* text) { m_question.text = text; }
    void setContent(const wchar_t* text) { m_question.details = text; }
    void setCommonButtons(int buttons); // besides its own
    void setCallback(Callback callback, long long data = 0);
    void setUnanswered(int button)
    {
        m_question.unanswered = button;
    } // when nobody answers; else the careful one
    // A ticked box means "never ask again" and the answer is remembered, unless this is off.
    void enableVerificationHandler(bool enable) { m_remembers = enable; }

    int showDialog(const WindowHandle& owner); // the button

    static bool isHidden(const wchar_t* id, int& reply); // never asked again, with this answer

private:
    UiQuestion m_question{};
    bool m_remembers = true;
    Callback m_callback = nullptr;
    long long m_data = 0;
};
