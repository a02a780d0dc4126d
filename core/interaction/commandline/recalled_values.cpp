/*
 * Remembers what the user answered to prompts and offers it again at prompts of the same kind. The
 * input events open a prompt with begin() and close it with end(), which files the answer under a
 * key made of kind, command, question and sheet. offers() turns the filed answers into texts,
 * newest first, and a position in that list tells which one is being recalled, with -1 for the
 * user's own text. The functions at the end work on the Recollection kept with the document
 * globals and give empty results when there is none.
 */
#include "commandline/recalled_values.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "cursor/RecalledPointMark.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "geometry/matrices.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "settings/preference_block.h"
#include "snapping/mode_queries.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "variables/system_variables.h"

namespace
{
// Command comes first, so a default Prompt, written as {} below, is the key for typed commands.
// The order also sorts the map.
enum class Kind { Command, Point, Angle, Distance, Factor, Text, Keyword, Integer, Real, Objects };

// Holds either a point or a text; end() refuses an answer with neither.
struct Answer {
    std::optional<ZrGePoint3d> point; // in the world: the user's system may be another one the next time
    ZrString text;
    bool operator==(const Answer&) const = default;
};

// The fewest digits that give the number back.
ZrString numberText(double value)
{
    constexpr int most = 17;
    // Texts with an exponent are passed over: 1234 is 1e+03 with one digit and becomes 1234 only
    // with four. A value such as 0.00001, which %g writes with an exponent at every precision,
    // gets the fixed notation after the loop.
    for (int digits = 1; digits < most; ++digits)
        if (const ZrString text = ZrString::format(L"%.*g", digits, value);
            text.find(L'e') == ZrString::npos && std::wcstod(text, nullptr) == value)
            return text;
    return ZrString::format(L"%.15f", value);
}

// As the drawing writes lengths, in one word and without needless zeros.
ZrString shownNumber(double value)
{
    constexpr int decimal = 2;
    // Blanks become hyphens, because a blank would end the input at the command line.
    const ZrString shown = ZrString::format(L"%.16q*", 0, value).replaceAll(L" ", L"-"),
                   exact = numberText(value);
    // If the drawing writes four decimals, 2.5 is shown as 2.5 and not as 2.5000, while a third
    // stays 0.3333, its exact text being longer.
    return getSysVarInt(L"LUNITS") == decimal && exact.size() < shown.size() ? exact : shown;
}

// shown is for the eye, exact is what gets executed, and point is set only for answers that can be
// marked in the drawing.
struct Offer {
    ZrString shown, exact;
    std::optional<ZrGePoint3d> point = {}; // in the world
};

Offer offerOf(const Answer& answer)
{
    if (!answer.point)
        return {answer.text, answer.text};
    double user[3];
    std::copy_n(answer.point->data(), 3, user);
    // The conversion is done at each call, so a point follows a change of the user's coordinate
    // system.
    cvwtu(user, user);
    Offer offer{shownNumber(user[0]) + L"," + shownNumber(user[1]),
                numberText(user[0]) + L"," + numberText(user[1]), answer.point};
    // A point typed without a third number gets the current elevation, so Z is written only where
    // it differs: at elevation 0, (1, 2, 0) is offered as 1,2 and (1, 2, 3) as 1,2,3.
    if (user[2] != getSysVarReal(L"ELEVATION")) {
        offer.shown += L"," + shownNumber(user[2]);
        offer.exact += L"," + numberText(user[2]);
    }
    return offer;
}

// What the question says, without its options and default.
ZrString questionOf(const wchar_t* prompt)
{
    const ZrString text = ZrString(prompt ? prompt : L"").trim().makeLower();
    return ZrString(text.substr(0, text.find_first_of(L"[<:"))).trim();
}

class Recollection : public ZrEdInputContextReactor
{
public:
    // Registering happens once, at construction, which is why recollection() does not ask for the
    // object while there is no manager.
    Recollection()
    {
        if (ZrEdImpInputPointManager* const manager = currentInputPointManager())
            manager->addInputContextReactor(this);
    }

    void rememberCommand(const ZrString& name)
    {
        remember(m_answers[{}], {{}, name});
        // The new command shifts the list, so the old position would point at another offer.
        moveTo(-1);
    }

    // Answers to this very prompt come first.
    std::vector<Offer> offers()
    {
        std::vector<Offer> found;
        const auto offer = [&](const std::vector<Answer>& answers) {
            for (const Answer& answer : different(answers))
                if (const Offer one = offerOf(answer);
                    std::ranges::find(found, one.exact, &Offer::exact) == found.end())
                    found.push_back(one);
        };
        // With no prompt open while a command runs, nothing is offered.
        const bool isAtCommandPrompt = m_open.empty() && getSysVarInt(L"CMDACTIVE") == 0;
        if (isAtCommandPrompt)
            offer(m_answers[{}]);
        else if (!m_open.empty()) {
            // The outermost prompt decides, as it does in end(). For points both keys are the
            // same, and the second pass adds nothing.
            offer(m_answers[m_open.front()]);
            offer(m_answers[m_open.front().ofAllCommands()]);
        }
        return found;
    }

    int position() const { return m_position; } // among the offers; -1: the user's own text

    void moveTo(int position)
    {
        constexpr int marksPoints = 8; // of INPUTHISTORYMODE
        // The new position is stored before any return, so it holds even if there is no mark to
        // move.
        if (std::exchange(m_position, position) == position)
            return;
        RecalledPointMark* const mark = recalledPointMark();
        if (!mark)
            return;
        const bool isMarked = position >= 0 && getSysVarInt(L"INPUTHISTORYMODE") & marksPoints;
        // The list is built only if a mark will be shown. An offer without a point, or a place
        // past the end, takes the mark away.
        const std::vector<Offer> all = isMarked ? offers() : std::vector<Offer>();
        const auto place = static_cast<std::size_t>(position);
        mark->show(isMarked && place < all.size() ? all[place].point : std::nullopt);
    }

private:
    struct Prompt {
        Kind kind = Kind::Command;
        ZrString command, question; // empty: of all
        ZrString sheet;             // that a point lies on; empty: in the model
        // Kind and sheet are kept, so points picked on a layout are not offered in the model.
        Prompt ofAllCommands() const { return {kind, {}, {}, sheet}; }
        bool isOfAllCommands() const { return command.empty() && question.empty(); }
        // Each field takes part in the order; one left out would make the map throw different
        // prompts together.
        bool operator<(const Prompt& other) const
        {
            if (kind != other.kind)
                return kind < other.kind;
            if (const int order = command <=> other.command)
                return order < 0;
            if (const int order = question <=> other.question)
                return order < 0;
            return sheet < other.sheet;
        }
    };

    // The newest first, each once.
    static std::vector<Answer> different(const std::vector<Answer>& answers)
    {
        // At least one answer is let through, even if the setting is zero or less.
        const auto most = static_cast<std::size_t>(std::max<int>(prefs().CMDINPUTHISTORYMAX, 1));
        std::vector<Answer> found;
        for (auto each = answers.rbegin(); each != answers.rend() && found.size() < most; ++each)
            if (std::ranges::find(found, *each) == found.end())
                found.push_back(*each);
        return found;
    }

    // Scripts answer a million times, and hardly anybody asks what: the same answers are sorted out later.
    static void remember(std::vector<Answer>& answers, const Answer& answer)
    {
        constexpr std::size_t enough = 1000;
        if (answers.size() == enough) {
            // different() gives the newest first, so the list is turned round again to keep the
            // newest last: A, B, A becomes A, B and then B, A.
            answers = different(answers);
            std::ranges::reverse(answers);
        }
        answers.push_back(answer);
    }

    void begin(Kind kind, const wchar_t* question)
    {
        const CommandStackItem* const running = GetCurrentCommand();
        // Without a running command the names stay empty too, and the answer is filed for all
        // commands.
        const bool isOwn = kind != Kind::Point && running; // all commands share points
        // Every begin() needs one end() or endObjects(), or the prompts after it would no longer
        // count as outermost.
        m_open.push_back(
            {kind, isOwn ? ZrString(running->globalName()) : ZrString(),
             isOwn ? questionOf(question) : ZrString(),
             kind == Kind::Point && InPaperSpaceWindow() ? getSysVarString(L"CTAB") : ZrString()});
        moveTo(-1);
    }

    // A prompt may ask others to get its answer; that of the outermost one counts.
    void end(Zorv::PromptStatus status, const Answer& answer, const wchar_t* keyword = nullptr)
    {
        if (m_open.empty())
            return;
        // The prompt is taken off before any test, so the stack stays in step even if the answer
        // is refused.
        const Prompt prompt = std::move(m_open.back());
        m_open.pop_back();
        moveTo(-1);
        const bool isKeyword = status == Zorv::eKeyword && keyword && *keyword;
        // Kept are only answers to an outermost prompt, given by the user, with a normal status or
        // a keyword that is not empty.
        if (!m_open.empty() || dragret || (status != Zorv::eNormal && !isKeyword) ||
            !activity().userAnswers())
            return;
        const Answer given = isKeyword ? Answer{{}, keyword} : answer;
        if (!given.point && given.text.empty())
            return;
        remember(m_answers[prompt], given);
        // The second filing lets other commands offer the value. It is left out for keywords, and
        // where the key is already the general one, which would file the answer twice.
        if (!isKeyword && !prompt.isOfAllCommands())
            remember(m_answers[prompt.ofAllCommands()], given);
    }
    // As it was typed, since that means the same in all units; else what was shown with the pointer.
    void endNumber(Zorv::PromptStatus status, double value, const wchar_t* keyword, bool isAngle = false)
    {
        const ZrString typed = tbfr;
        // An angle given with the pointer yields an empty text, which end() does not keep.
        end(status, {{}, !typed.empty() ? typed : isAngle ? ZrString() : numberText(value)}, keyword);
    }

    // Prompts that were broken off may never have reported their end; left on the stack, they
    // would keep later answers from being filed.
    void beginQuiescentState() override { m_open.clear(); }
    void beginGetPoint(const ZrGePoint3d*, Text prompt, int, Text) override { begin(Kind::Point, prompt); }
    void endGetPoint(Status status, const ZrGePoint3d& point, const Text& keyword) override
    {
        end(status, {point, {}}, keyword);
    }
    // Corners share the kind of points, so each is offered where the other is asked for.
    void beginGetCorner(const ZrGePoint3d*, Text prompt, int, Text) override { begin(Kind::Point, prompt); }
    void endGetCorner(Status status, ZrGePoint3d& point, const Text& keyword) override
    {
        end(status, {point, {}}, keyword);
    }
    void beginGetAngle(const ZrGePoint3d*, Text prompt, int, Text) override { begin(Kind::Angle, prompt); }
    void endGetAngle(Status status, double& value, const Text& keyword) override
    {
        endNumber(status, value, keyword, true);
    }
    void beginGetOrientation(const ZrGePoint3d*, Text prompt, int, Text) override
    {
        begin(Kind::Angle, prompt);
    }
    void endGetOrientation(Status status, double& value, const Text& keyword) override
    {
        endNumber(status, value, keyword, true);
    }
    void beginGetDistance(const ZrGePoint3d*, Text prompt, int, Text) override
    {
        begin(Kind::Distance, prompt);
    }
    void endGetDistance(Status status, double& value, const Text& keyword) override
    {
        endNumber(status, value, keyword);
    }
    void beginGetScaleFactor(const ZrGePoint3d*, Text prompt, int, Text) override
    {
        begin(Kind::Factor, prompt);
    }
    void endGetScaleFactor(Status status, double& value, const Text& keyword) override
    {
        endNumber(status, value, keyword);
    }
    void beginGetReal(const double*, Text prompt, int, Text) override { begin(Kind::Real, prompt); }
    void endGetReal(Status status, double& value, const Text& keyword) override
    {
        endNumber(status, value, keyword);
    }
    void beginGetInteger(const int*, Text prompt, int, Text) override { begin(Kind::Integer, prompt); }
    void endGetInteger(Status status, int& value, const Text& keyword) override
    {
        endNumber(status, value, keyword);
    }
    void beginGetString(Text prompt, int) override { begin(Kind::Text, prompt); }
    // A null text is treated as an empty one and is not kept.
    void endGetString(Status status, wchar_t* text) override { end(status, {{}, text ? text : L""}); }
    void beginGetKeyword(Text prompt, int, Text) override { begin(Kind::Keyword, prompt); }
    // The value is left empty, so only the keyword itself can be filed.
    void endGetKeyword(Status status, const Text& keyword) override { end(status, {}, keyword); }

    // Nothing is offered for those: other objects are there the next time.
    void endObjects()
    {
        if (!m_open.empty())
            m_open.pop_back();
    }
    void beginEntsel(Text prompt, int, Text) override { begin(Kind::Objects, prompt); }
    void endEntsel(Status, ZrDbObjectId&, ZrGePoint3d&, const Text&) override { endObjects(); }
    void beginNentsel(Text prompt, bool, int, Text) override { begin(Kind::Objects, prompt); }
    void endNentsel(Status, ZrDbObjectId, const ZrGePoint3d&, const ZrGeMatrix3d&, const resbuf*,
                    const Text&) override
    {
        endObjects();
    }
    void beginSSGet(Text prompt, int, Text, Text, const ZrArray<ZrGePoint3d>&, const resbuf*) override
    {
        begin(Kind::Objects, prompt);
    }
    void endSSGet(Status, const ZrArray<ZrDbObjectId>&) override { endObjects(); }

    // An index into a list that offers() builds anew each time, hence the return to -1 whenever a
    // prompt opens or closes.
    int m_position = -1;
    std::vector<Prompt> m_open;                      // the outermost first
    std::map<Prompt, std::vector<Answer>> m_answers; // the newest last
};

Recollection* recollection()
{
    // Both are needed: the globals keep the object, and the manager sends it the events.
    return GetDocGlobals() && currentInputPointManager() ? &GetDocGlobals()->part<Recollection>() : nullptr;
}

std::vector<Offer> offers()
{
    Recollection* const own = recollection();
    return own ? own->offers() : std::vector<Offer>();
}

Offer offerAt(int index)
{
    const std::vector<Offer> all = offers();
    // Position -1, the user's own text, ends here as well and gives an empty offer.
    return index >= 0 && index < static_cast<int>(all.size()) ? all[static_cast<std::size_t>(index)]
                                                              : Offer();
}
} // namespace

void rememberTypedCommand(const ZrString& name)
{
    if (Recollection* const own = recollection())
        own->rememberCommand(name);
}

int zrpiItemCount()
{
    return static_cast<int>(offers().size());
}

ZrString zrpiItemLabel(int index)
{
    return offerAt(index).shown;
}

void zrpiExecuteItem(int index)
{
    // With an empty text nothing is sent, since a lone line end would act as the Enter key.
    if (const ZrString text = offerAt(index).exact; !text.empty())
        zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), text + L"\n");
}

bool zrpiMoveNext(int steps)
{
    Recollection* const own = recollection();
    if (!own)
        return false;
    const int wanted = own->position() + steps;
    // With three offers, going 5 on from position 1 stops at 2 and returns false, because 6 was
    // wanted. Without offers both limits are -1.
    own->moveTo(std::clamp(wanted, -1, zrpiItemCount() - 1));
    return own->position() == wanted;
}

ZrString zrpiGetCurrentString()
{
    Recollection* const own = recollection();
    return own ? zrpiItemLabel(own->position()) : ZrString();
}

ZrString exactRecalled(const ZrString& typed)
{
    Recollection* const own = recollection();
    if (!own || own->position() < 0)
        return typed;
    const Offer recalled = offerAt(own->position());
    // The exact value replaces the text only if the user left it as it was shown: an untouched
    // 0.3333 becomes 0.3333333333333333, an edited text stays.
    return recalled.shown == typed ? recalled.exact : typed;
}

void zrpiResetPosition()
{
    // Going back to -1 also takes away the mark of a recalled point.
    if (Recollection* const own = recollection())
        own->moveTo(-1);
}
