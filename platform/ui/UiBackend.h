// Questions that the program asks in windows of their own. A host shows them, or answers in the user's place.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "runtime/ZrString.h"

namespace UiButton
{
inline constexpr int Ok = 1;
inline constexpr int Cancel = 2; // also the window's close button
inline constexpr int Yes = 6;
inline constexpr int No = 7;
} // namespace UiButton

struct UiQuestion {
    struct Button {
        int id;
        ZrString text;
        bool isEnabled;
    };

    ZrString id; // "ZrCore.DeleteKey"; "message" for all message boxes
    ZrString title;
    ZrString text;
    ZrString details;
    std::vector<Button> buttons;
    ZrString box;                             // to tick; empty: there is none
    int unanswered;                           // the button that counts when nobody answers
    std::function<void(bool ticked)> tickBox; // may disable buttons

    bool offers(int button) const;
};

class QnHostMenuContent;
struct ZrCommandToolTipInfo;

class UiBackend
{
public:
    virtual int ask(UiQuestion& question) = 0; // the button's id
    // Otherwise what a menu would offer is asked in words, where a command can do that.
    virtual bool showsMenus() const { return false; }
    // The id of an item; 0: none. The point is one of the screen.
    virtual unsigned choose(const QnHostMenuContent& /*menu*/, int /*x*/, int /*y*/) { return 0; }
    // What the user types stays unseen, and no log or list of earlier input keeps it. Nothing: nobody
    // answers.
    virtual std::optional<ZrString> askSecret(const ZrString& /*prompt*/) { return {}; }
    // As its menus show commands. The picture is a bitmap of the host's; null: it has none.
    virtual void* pictureOf(const wchar_t* /*command*/, unsigned /*size*/) { return nullptr; }
    virtual bool tell(const wchar_t* /*command*/, ZrCommandToolTipInfo&) { return false; }

protected:
    ~UiBackend() = default;
};

UiBackend* uiBackend(); // null: nobody answers
void setUiBackend(UiBackend* backend);
int askUser(UiQuestion& question);                                    // always one of the buttons, or Cancel
unsigned chooseFromMenu(const QnHostMenuContent& menu, int x, int y); // an item that can be chosen, or 0
