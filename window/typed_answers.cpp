#include "window/typed_answers.h"

#include "documents/ZrApDocManager.h"
#include "pal/Seat.h"

#include <QClipboard>
#include <QGuiApplication>

// The keys that asked for it are still held, and a blank with one of them is no letter. The drawing area
// presses them again as it hears of them.
void answer(const std::wstring& text)
{
    zr::Seat& seat = zr::Seat::get();
    for (const int key : {zr::Key::Control, zr::Key::Shift})
        if (seat.isDown(key))
            seat.releaseKey(key);
    for (const wchar_t letter : text)
        seat.typeCharacter(letter);
}

// Tables go whole, since a long burst of keys replaces those that weren't read yet.
void answerWithClipboard()
{
    constexpr int mostKeys = 500; // of a line: Escape would come behind them
    QString text = QGuiApplication::clipboard()->text();
    const std::wstring typed = text.remove('\r').toStdWString();
    if (text.contains('\n') || text.size() > mostKeys)
        zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), typed.c_str());
    else
        answer(typed); // also into the boxes at the pointer
}
