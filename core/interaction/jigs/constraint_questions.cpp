/*
 * Shows task dialogs when constraints stand in the way of a drag and turns the number of the
 * pressed button into an answer for the caller.
 */
#include "jigs/constraint_questions.h"

#include "pal/View.h"
#include "ui/QnHostTaskDialog.h"

namespace
{
constexpr int cancelled = 2, giveUp = 1002;

// A dialog that can't be loaded counts as cancelled, so neither caller goes on without having
// asked.
int ask(const wchar_t* question, QnHostTaskDialog::Callback callback)
{
    QnHostTaskDialog dialog;
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), question))
        return cancelled;
    dialog.setCallback(callback);
    return dialog.showDialog({});
}
} // namespace

RotationAnswer askWhetherToTurn()
{
    constexpr int relax = 1001;
    const int answer = ask(L"Zorvexa.CannotRotate", nullptr);
    // Every number but 2 and 1001 means to go on.
    return answer == cancelled ? RotationAnswer::Cancel
           : answer == relax   ? RotationAnswer::Relax
                               : RotationAnswer::GoOn;
}

bool showEvaluationErrorMessage(ZrDbAssocEvaluationErrorReport::Status status)
{
    // Only a failed expression has a dialog of its own; any other status is told as a failed grip
    // edit.
    const bool isExpression = status == ZrDbAssocEvaluationErrorReport::ExpressionFailed;
    const int answer = ask(isExpression ? L"Zorvexa.ParametricExpression" : L"Zorvexa.CannotGripEdit",
                           disableSecondButtonWhenChecked);
    return answer == cancelled || answer == giveUp;
}
