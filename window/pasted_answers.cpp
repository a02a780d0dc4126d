#include "window/pasted_answers.h"

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/pasted_points.h"
#include "pal/Seat.h"
#include "throat/pasted_answers.h"
#include "variables/system_variables.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpression>

#include <algorithm>

namespace
{
// The first point, maybe behind a command. Rows as they were pasted may have several.
QString nameOfReading(const std::wstring& rows)
{
    static const QRegularExpression point("^[-+.,\\d]+$", QRegularExpression::MultilineOption);
    const QRegularExpressionMatch found = point.match(QString::fromStdWString(rows));
    return found.hasMatch() ? found.captured() : "Several in each row";
}

// Nothing: the user has cancelled, or nobody can tell.
std::optional<std::wstring> askWhatRowsMean(QWidget& window, const std::wstring& pasted)
{
    const std::vector<std::wstring> readings = readingsOf(pasted);
    if (readings.empty()) {
        QMessageBox::information(
            &window, "Paste",
            "These rows can be read in several ways, so nothing was pasted. Put a row such as No X Y Z "
            "above them, or write each point as 12.5,3.2 on a row of its own.");
        return {};
    }
    QMessageBox box(QMessageBox::Question, "Paste",
                    "These rows can be read in several ways. Which is the first point?", QMessageBox::Cancel,
                    &window);
    std::vector<QPushButton*> buttons;
    for (const std::wstring& each : readings)
        buttons.push_back(box.addButton(nameOfReading(each), QMessageBox::AcceptRole));
    box.setDefaultButton(buttons[0]);
    box.exec();
    const auto chosen = std::ranges::find(buttons, box.clickedButton());
    return chosen == buttons.end() ? std::nullopt : std::optional(readings[chosen - buttons.begin()]);
}

// American surveyors write the north first: their site would lie mirrored, which nobody sees among points.
std::optional<std::wstring> askOrder(QWidget& window, const std::wstring& answers)
{
    QMessageBox box(QMessageBox::Question, "Paste",
                    "These points have no heading. Which number comes first in each row?",
                    QMessageBox::Cancel, &window);
    const QPushButton* const east = box.addButton("East (X)", QMessageBox::AcceptRole);
    const QPushButton* const north = box.addButton("North (Y)", QMessageBox::AcceptRole);
    box.exec();
    if (box.clickedButton() == north)
        return withNorthFirst(answers);
    return box.clickedButton() == east ? std::optional(answers) : std::nullopt;
}
} // namespace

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
void answerWithClipboard(QWidget& window)
{
    constexpr int mostKeys = 500; // of a line: Escape would come behind them
    QString text = QGuiApplication::clipboard()->text();
    const std::wstring pasted = text.remove('\r').toStdWString();
    std::optional<std::wstring> answers = answersOf(pasted);
    if (!answers)
        answers = askWhatRowsMean(window, pasted);
    else if (getSysVarInt(L"MEASUREMENT") == 0 && mayBeginWithNorth(pasted))
        answers = askOrder(window, *answers);
    if (!answers)
        return;
    if (text.contains('\n') || text.size() > mostKeys) {
        if (ZrDocGlobals* const document = GetDocGlobals())
            document->part<PastedAnswers>().wait = document->commandInProgress();
        zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), answers->c_str());
    } else {
        answer(*answers); // also into the boxes at the pointer
    }
}
