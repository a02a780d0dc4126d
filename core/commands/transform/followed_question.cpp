/*
 * Runs a question as a drag: each sample reads input through the caller's reader, which sets the
 * matrix the objects follow, and the status at the end becomes the Answer.
 */
#include "transform/followed_question.h"

#include "questions/questions.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"

Answer askWhileFollowing(const Question& question, SSet& objects, const LocalPoint& from,
                         const FollowReader& read, const FollowWishes& wishes)
{
    prompt(question.text());
    setLastPoint(from);
    // A click beside all objects keeps these at their height.
    const unsigned control =
        wishes.control | InputControl::AtUcsElevation | (wishes.isNeeded ? 0 : InputControl::AllowNull);
    const auto sample = [&](ZrGeMatrix3d& matrix) {
        Reading input({control}, question.options());
        read(input, matrix);
        return input.status();
    };
    TransformDrag drag(wishes.purpose, sample, wishes.change, wishes.places);
    if (wishes.keepsPicture)
        drag.keepPicture();
    if (wishes.onBegin)
        wishes.onBegin();
    const int status = drag.run(objects, wishes.originalsStay);
    // Unchanged belongs to the drag alone, and callers wouldn't know it. It is passed on as a
    // given value, to onEnd as well.
    const int answer = status == ZrEdJig::Unchanged ? static_cast<int>(UDStatus::Value) : status;
    if (wishes.onEnd)
        wishes.onEnd(answer);
    return {answer, question.options()};
}
