/*
 * Asks questions whose texts come from a resource, and remembers answers that the user doesn't
 * want to be asked for again. loadFromFile fills the question, the setters change or add to it,
 * and showDialog asks it. While it is open, ticks reach the callback, which can enable or disable
 * buttons through OpenDialog. A remembered answer is stored in the profile under the dialog's id,
 * and showDialog returns it the next time without asking.
 */
#include "ui/QnHostTaskDialog.h"

#include <algorithm>

#include "pal/Settings.h"
#include "pal/View.h"
#include "runtime/ZrRxResourceInstance.h"
#include "ui/button_texts.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{

constexpr const wchar_t* remembered = L"Dialogs"; // in the profile: the answer of each hidden dialog
// Each number is both the name of a text part and the id that is answered. Buttons are added in
// this order.
constexpr int ownButtons[] = {
    UiButton::Ok, UiButton::Yes, UiButton::No, UiButton::Cancel, 1001, 1002, 1003, 1004, 2001, 2002, 2003};

// Dialog "Standard.Overwrite" and part "1001" make the key "Standard.Overwrite.1001". The resource
// is opened at the first call and shared by all later ones.
bool load(const wchar_t* dialog, const wchar_t* part, ZrString& text)
{
    static const ZrRxResourceInstance texts(L"zorvres.dll");
    return texts.tryLoadText(ZrString(dialog) + L"." + part, text);
}

// Values are put in once: one that itself holds "{…}" stays as it is.
ZrString withValues(const ZrString& text, const QnHostTaskDialogKeyValue* values, int count)
{
    ZrString result;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t open = text.find(L'{', at), close = text.find(L'}', open);
        // Without a complete pair of braces the rest is copied as it is.
        if (open == ZrString::npos || close == ZrString::npos)
            return result + text.substr(at);
        const ZrString key = text.substr(open + 1, close - open - 1);
        const auto* const end = values + count;
        const auto* const known =
            std::find_if(values, end, [&](const QnHostTaskDialogKeyValue& each) { return key == each.key; });
        result += text.substr(at, open - at);
        // With FileName as "plan", "{FileName} exists already." becomes "plan exists already."; an
        // unknown key keeps its braces.
        result += known != end ? ZrString(known->value) : text.substr(open, close - open + 1);
        at = close + 1;
    }
    return result;
}

// Who can close a dialog without harm does so; a single button is no question.
int carefulAnswer(const UiQuestion& question)
{
    if (question.buttons.size() == 1)
        return question.buttons.front().id;
    // Cancel is the answer even where no such button exists, as askUser lets it through. No takes
    // its place only if it is enabled and Cancel isn't.
    return !question.offers(UiButton::Cancel) && question.offers(UiButton::No) ? UiButton::No
                                                                               : UiButton::Cancel;
}

// Changes the question itself, so a button disabled here is no longer offered when askUser checks
// the answer. It must not outlive the question.
class OpenDialog final : public IQnHostActiveTaskDialog
{
public:
    explicit OpenDialog(UiQuestion& question) : m_question(question) {}

    void enableButton(int button, bool enable) override
    {
        for (UiQuestion::Button& each : m_question.buttons)
            if (each.id == button)
                each.isEnabled = enable;
    }

private:
    UiQuestion& m_question;
};

} // namespace

ZrString buttonText(int button)
{
    ZrString text;
    load(L"Button", ZrString::format(L"%d", button), text);
    return text;
}

const wchar_t* QnHostTaskDialog::getTaskDialogSource()
{
    return L"/ZrTaskDialogs;component/TaskDialogs.xaml";
}

bool QnHostTaskDialog::loadFromFile(const wchar_t*, const wchar_t* id, const QnHostTaskDialogKeyValue* values,
                                    int count)
{
    const auto part = [&](const wchar_t* name) {
        ZrString text;
        return load(id, name, text) ? withValues(text, values, count) : ZrString();
    };
    // The main text decides whether the dialog exists. It is read before the question is touched,
    // so a failed load leaves the old one whole.
    ZrString main = part(L"main");
    if (main.empty())
        return false;
    m_question.id = id;
    m_question.title = part(L"title");
    m_question.text = std::move(main);
    m_question.details = part(L"content");
    m_question.box = part(L"box");
    // Common buttons set earlier go too: call setCommonButtons after loading.
    m_question.buttons.clear();
    for (const int button : ownButtons)
        if (ZrString text = part(ZrString::format(L"%d", button)); !text.empty())
            m_question.buttons.push_back({button, std::move(text), true});
    return true;
}

void QnHostTaskDialog::setCommonButtons(int buttons)
{
    static constexpr struct {
        int flag, id;
    } rows[] = {{kOk, UiButton::Ok}, {kYes, UiButton::Yes}, {kNo, UiButton::No}, {kCancel, UiButton::Cancel}};
    // kYes | kNo is 6 and adds Yes, then No, behind the buttons already there; one that is offered
    // already isn't doubled.
    for (const auto& [flag, id] : rows)
        if (buttons & flag && !m_question.offers(id))
            m_question.buttons.push_back({id, buttonText(id), true});
}

void QnHostTaskDialog::setCallback(Callback callback, long long data)
{
    m_callback = callback;
    m_data = data;
}

bool disableSecondButtonWhenChecked(IQnHostActiveTaskDialog* dialog, const QnHostTaskDialogEventArgs& event,
                                    long long)
{
    constexpr int second = 1002;
    // Unticking enables the button again.
    if (event.getNotification() == QnHostTaskDialogEventArgs::kVerificationClicked)
        dialog->enableButton(second, !event.getVerificationFlagChecked());
    return false;
}

int QnHostTaskDialog::showDialog(const WindowHandle&)
{
    // A hidden dialog returns here, and its callback hears nothing.
    if (int reply = 0; isHidden(m_question.id, reply))
        return reply;
    if (m_question.buttons.empty())
        setCommonButtons(kOk);
    // Comes after the buttons are complete, since the careful answer depends on them; 0 means that
    // none was set.
    if (!m_question.unanswered)
        m_question.unanswered = carefulAnswer(m_question);

    OpenDialog open(m_question);
    bool isTicked = false;
    const auto tell = [&](QnHostTaskDialogEventArgs::Notification what, int button) {
        if (m_callback)
            m_callback(&open, {what, button, isTicked}, m_data);
    };
    // Refers to locals of this call, so it may only be called until askUser returns.
    m_question.tickBox = [&](bool ticked) {
        isTicked = ticked;
        tell(QnHostTaskDialogEventArgs::kVerificationClicked, 0);
    };
    const int answer = askUser(m_question);
    tell(QnHostTaskDialogEventArgs::kButtonClicked, answer);
    // Cancel is never stored, or a dialog once cancelled with the box ticked would cancel itself
    // from then on.
    if (isTicked && m_remembers && answer != UiButton::Cancel)
        Settings::write().currentProfile(remembered).setUInt32(m_question.id, static_cast<unsigned>(answer));
    return answer;
}

bool QnHostTaskDialog::isHidden(const wchar_t* id, int& reply)
{
    const Settings::Container answers = Settings::read().currentProfile(remembered);
    // A dialog without an id is never hidden; reply stays untouched then.
    if (!id || !*id || !answers.exists(id))
        return false;
    reply = static_cast<int>(answers.getUInt32(id, UiButton::Cancel));
    return true;
}
