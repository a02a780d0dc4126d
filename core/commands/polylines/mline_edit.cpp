// MLEDIT: one tool, used again and again until the user ends it.
#include "application/say.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbMline.h"
#include "polylines/message_names.h"
#include "polylines/mlines.h"
#include "questions/questions.h"
#include "requests/last_point.h"
#include "selection/refused_picks.h"
#include "selection/ZrEntitySelector.h"
#include "undo/undo_scope.h"

using Status = Zorv::ErrorStatus;

namespace
{

// The point handed to the tools is the nearest one on the multiline. The raw click is kept beside
// it because relative input for the second place counts from there.
struct Pick {
    ZrDbObjectId mline;
    ZrGePoint3d point; // on it
    LocalPoint clicked;
};

// OnSame wants two places on one multiline. OnTwo wants two multilines with equal normals, which
// also lets the same one be picked twice.
enum class Picks { One, OnSame, OnTwo };

// All tools share one signature so that they fit in one table. Those that work on a single
// multiline ignore the second one, and with Picks::One the last point as well.
struct Tool {
    Picks picks;
    Status (*run)(ZrDbMline& first, const ZrGePoint3d& at, ZrDbMline& second, const ZrGePoint3d& there);
};

// The form is a template argument, so each form becomes a plain function that a Tool can point to.
template <ZrDbMline::Form form>
Status cross(ZrDbMline& first, const ZrGePoint3d& at, ZrDbMline& second, const ZrGePoint3d& there)
{
    return first.cross(form, at, {&second, there});
}

template <ZrDbMline::Form form>
Status tee(ZrDbMline& first, const ZrGePoint3d& at, ZrDbMline& second, const ZrGePoint3d& there)
{
    return first.tee(form, at, {&second, there});
}

// One call of joint() deals with one multiline, so the second call swaps the roles. It runs only
// if the first succeeded; otherwise the first status is the result.
Status corner(ZrDbMline& first, const ZrGePoint3d& at, ZrDbMline& second, const ZrGePoint3d& there)
{
    const Status status = first.joint(at, {&second, there});
    return status == Zorv::eOk ? second.joint(there, {&first, at}) : status;
}

// By MlEditCommandCode, from 1 on.
constexpr Tool tools[] = {{Picks::OnTwo, cross<ZrDbMline::ClosedForm>},
                          {Picks::OnTwo, cross<ZrDbMline::OpenForm>},
                          {Picks::OnTwo, cross<ZrDbMline::MergedForm>},
                          {Picks::OnTwo, tee<ZrDbMline::ClosedForm>},
                          {Picks::OnTwo, tee<ZrDbMline::OpenForm>},
                          {Picks::OnTwo, tee<ZrDbMline::MergedForm>},
                          {Picks::OnTwo, corner},
                          {Picks::One, [](ZrDbMline& it, const ZrGePoint3d& at, ZrDbMline&,
                                          const ZrGePoint3d&) { return it.addVertex(at); }},
                          {Picks::One, [](ZrDbMline& it, const ZrGePoint3d& at, ZrDbMline&,
                                          const ZrGePoint3d&) { return it.removeVertex(at); }},
                          {Picks::OnSame, [](ZrDbMline& it, const ZrGePoint3d& at, ZrDbMline&,
                                             const ZrGePoint3d& there) { return it.cut(at, there, false); }},
                          {Picks::OnSame, [](ZrDbMline& it, const ZrGePoint3d& at, ZrDbMline&,
                                             const ZrGePoint3d& there) { return it.cut(at, there, true); }},
                          {Picks::OnSame, [](ZrDbMline& it, const ZrGePoint3d& at, ZrDbMline&,
                                             const ZrGePoint3d& there) { return it.weld(at, there); }}};

// Asks until a multiline is hit. Any other kind of answer, Undo among them, goes back to the
// caller with pick not filled in.
Answer askMline(unsigned message, bool offersUndo, Pick& pick)
{
    const ZrString undo = offersUndo ? rcCoreMsg(Message::OrUndo) : ZrString();
    const Question question(rcCoreMsg(message) + undo + L": ",
                            offersUndo ? rcCoreOptions(Message::OrUndo) : ZrString());
    for (;;) {
        EntityPick found;
        const Answer answer = askObject(question, found, {.needsPlace = ObjectKind::multiline});
        if (!answer.isGiven())
            return answer;
        // An answer can count as given and still hold no entity. That is refused, and the question
        // comes again.
        if (found.entry.entity.isNull()) {
            refuseEmptyPick(found);
            continue;
        }
        // Null if the entity is no multiline. The nearest point is written straight into
        // pick.point; the other two fields follow once that has worked.
        const ZrDbObjectPointer<ZrDbMline> mline(found.entry.entity);
        if (mline && mline->getClosestPointTo(inWorld(*found.place), pick.point) == Zorv::eOk) {
            pick.mline = found.entry.entity;
            pick.clicked = *found.place;
            return answer;
        }
        say(Message::NoMline);
    }
}

// Empty: it goes with the first one.
FailureText objection(Picks picks, const Pick& first, const Pick& second)
{
    if (picks == Picks::OnSame)
        return first.mline == second.mline ? FailureText() : Message::SameMlineNeeded;
    // Multilines in planes of different direction can't be cleaned up together, so their normals
    // are compared. One that can't be opened gets the same objection.
    const ZrDbObjectPointer<ZrDbMline> a(first.mline), b(second.mline);
    return a && b && a->normal() == b->normal() ? FailureText() : Message::MlinesNotParallel;
}

// Returns the answer to the first question, so that the caller can tell Undo from a pick. With
// Picks::One, second stays as it was.
Answer askMlines(Picks picks, bool offersUndo, Pick& first, Pick& second)
{
    const Answer answer =
        askMline(picks == Picks::OnTwo ? Message::AskFirstMline : Message::AskMline, offersUndo, first);
    if (!answer.isGiven() || picks == Picks::One)
        return answer;
    if (picks == Picks::OnSame)
        setLastPoint(first.clicked); // openings are as wide as "@0.885,0" says
    for (;;) {
        const unsigned question = picks == Picks::OnSame ? Message::AskSecondPlace : Message::AskSecondMline;
        // Giving up here ends the command before an undo step is begun. A second pick that doesn't
        // suit is asked for again, while the first one stands.
        if (!askMline(question, false, second).isGiven())
            return Answer::cancelled();
        const FailureText why = objection(picks, first, second);
        if (!why)
            return answer;
        say(why);
    }
}

void edit(const Tool& tool, const Pick& first, const Pick& second)
{
    // An object can't be opened for writing twice at once. If both picks are on one multiline, it
    // is opened as a, and the tool gets it in both places.
    const bool isOne = tool.picks != Picks::OnTwo || first.mline == second.mline;
    const ZrDbObjectPointer<ZrDbMline> a(first.mline, ZrDb::kForWrite);
    // With isOne the id is null and b stays null on purpose, so b may be used only where that is
    // checked.
    const ZrDbObjectPointer<ZrDbMline> b(isOne ? ZrDbObjectId() : second.mline, ZrDb::kForWrite);
    if (!a || (!isOne && !b))
        return;
    // Read before the tool runs, since the tool may change the multiline and the message should
    // fit what the user picked.
    const bool isClosed = a->closedMline() || (b && b->closedMline());
    switch (tool.run(*a, first.point, isOne ? *a : *b, second.point)) {
    case Zorv::eOk: return;
    case Zorv::eNotApplicable: say(Message::MlinesDontMeet); return;
    default: say(isClosed ? Message::MlineIsClosed : Message::MlineNotThere);
    }
}

} // namespace

void editMlines(MlEditCommandCode code)
{
    // Codes count from 1 and the table from 0: Corner is 7 and finds tools[6]. None and numbers
    // beyond the table do nothing. A new tool needs its code and its row at the same place.
    const int number = static_cast<int>(code);
    if (number < 1 || number > static_cast<int>(std::size(tools)))
        return;
    const Tool& tool = tools[number - 1];
    UndoSteps steps;
    bool offersUndo = false;
    for (;;) {
        Pick first, second;
        const Answer answer = askMlines(tool.picks, offersUndo, first, second);
        // Undo is the one answer without a pick that keeps the loop going.
        if (!answer.isGiven() && !answer.is(L"Undo"))
            return;
        // Undo is offered only straight after a pair of picks went to edit(). Once it was used,
        // the next question comes without it.
        offersUndo = answer.isGiven();
        if (offersUndo) {
            // Begun before the edit, so that everything the tool changes goes back together.
            steps.begin();
            edit(tool, first, second);
        } else {
            steps.takeBack();
        }
    }
}

void mleditCli()
{
    using Code = MlEditCommandCode;
    // Each keyword carries its own code, so the order here is free, unlike that of tools.
    constexpr std::pair<const wchar_t*, Code> codes[] = {
        {L"Add", Code::AddVertex}, {L"Delete", Code::DeleteVertex}, {L"CC", Code::ClosedCross},
        {L"OC", Code::OpenCross},  {L"MC", Code::MergedCross},      {L"CT", Code::ClosedTee},
        {L"OT", Code::OpenTee},    {L"MT", Code::MergedTee},        {L"CJ", Code::Corner},
        {L"CUt", Code::CutOne},    {L"CAll", Code::CutAll},         {L"Weld", Code::WeldAll}};
    if (const auto* const tool = askWord(Message::AskMlineTool).rowIn(codes))
        editMlines(tool->second);
}
