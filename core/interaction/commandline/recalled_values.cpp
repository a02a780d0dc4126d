#include "commandline/recalled_values.h"

#include <algorithm>
#include <deque>
#include <map>
#include <optional>
#include <tuple>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "commandloop/CommandStack.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocManager.h"
#include "input/CZrCoreInput.h"
#include "input/typed_text.h"
#include "input/ZrEdImpInputPointManager.h"
#include "variables/system_variables.h"

namespace
{
enum class Kind { Command, Point, Angle, Distance, Factor, Text, Keyword, Integer, Real };

struct Answer {
    std::optional<ZrGePoint3d> point; // in the world: the user's system may be another one the next time
    ZrString text;
    bool operator==(const Answer&) const = default;
};

// The fewest digits that give the number back.
ZrString numberText(double value)
{
    constexpr int most = 17;
    for (int digits = 1; digits < most; ++digits)
        if (const ZrString text = ZrString::format(L"%.*g", digits, value);
            text.find(L'e') == ZrString::npos && std::wcstod(text, nullptr) == value)
            return text;
    return ZrString::format(L"%.15f", value);
}

ZrString textOf(const Answer& answer)
{
    if (!answer.point)
        return answer.text;
    double user[3];
    std::copy_n(answer.point->data(), 3, user);
    cvwtu(user, user);
    const ZrString flat = numberText(user[0]) + L"," + numberText(user[1]);
    return user[2] == getSysVarReal(L"ELEVATION") ? flat : flat + L"," + numberText(user[2]);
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
    Recollection()
    {
        if (ZrEdImpInputPointManager* const manager = currentInputPointManager())
            manager->addInputContextReactor(this);
    }

    void rememberCommand(const ZrString& name)
    {
        remember(m_answers[{}], {{}, name});
        position = -1;
    }

    // Answers to this very prompt come first.
    std::vector<ZrString> offers()
    {
        std::vector<ZrString> texts;
        const auto offer = [&](const std::deque<Answer>& answers) {
            for (const Answer& answer : answers)
                if (const ZrString text = textOf(answer); std::ranges::find(texts, text) == texts.end())
                    texts.push_back(text);
        };
        if (m_open.empty())
            offer(m_answers[{}]);
        else {
            offer(m_answers[m_open.front()]);
            offer(m_answers[Prompt{m_open.front().kind, {}, {}}]);
        }
        return texts;
    }

    int position = -1; // among the offers; -1: the user's own text

private:
    struct Prompt {
        Kind kind = Kind::Command;
        ZrString command, question; // empty: of all
        auto operator<=>(const Prompt& other) const
        {
            return std::tie(kind, command, question) <=> std::tie(other.kind, other.command, other.question);
        }
    };

    static void remember(std::deque<Answer>& answers, const Answer& answer)
    {
        std::erase(answers, answer);
        answers.push_front(answer);
        const auto most = static_cast<std::size_t>(std::max(getSysVarInt(L"CMDINPUTHISTORYMAX", 20), 1));
        if (answers.size() > most)
            answers.resize(most);
    }

    void begin(Kind kind, const wchar_t* question)
    {
        const CommandStackItem* const running = GetRegenGlobals()->GetCurrentCommand();
        const bool isOwn = kind != Kind::Point && running; // all commands share points
        m_open.push_back({kind, isOwn ? ZrString(running->globalName()) : ZrString(),
                          isOwn ? questionOf(question) : ZrString()});
        position = -1;
    }

    // A prompt may ask others to get its answer; that of the outermost one counts.
    void end(Zorv::PromptStatus status, const Answer& answer, const wchar_t* keyword = nullptr)
    {
        if (m_open.empty())
            return;
        const Prompt prompt = m_open.back();
        m_open.pop_back();
        const bool isKeyword = status == Zorv::eKeyword && keyword && *keyword;
        if (!m_open.empty() || dragret || (status != Zorv::eNormal && !isKeyword) ||
            !was_interactive(true, false))
            return;
        const Answer given = isKeyword ? Answer{{}, keyword} : answer;
        if (!given.point && given.text.empty())
            return;
        remember(m_answers[prompt], given);
        if (!isKeyword)
            remember(m_answers[Prompt{prompt.kind, {}, {}}], given);
    }
    // As it was typed, since that means the same in all units; else what was shown with the pointer.
    void endNumber(Zorv::PromptStatus status, double value, const wchar_t* keyword, bool isAngle = false)
    {
        const ZrString typed = tbfr;
        end(status, {{}, !typed.empty() ? typed : isAngle ? ZrString() : numberText(value)}, keyword);
    }

    void beginQuiescentState() override { m_open.clear(); }
    void beginGetPoint(const ZrGePoint3d*, Text prompt, int, Text) override { begin(Kind::Point, prompt); }
    void endGetPoint(Status status, const ZrGePoint3d& point, const Text& keyword) override
    {
        end(status, {point, {}}, keyword);
    }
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
    void endGetString(Status status, wchar_t* text) override { end(status, {{}, text ? text : L""}); }
    void beginGetKeyword(Text prompt, int, Text) override { begin(Kind::Keyword, prompt); }
    void endGetKeyword(Status status, const Text& keyword) override { end(status, {}, keyword); }

    std::vector<Prompt> m_open;                     // the outermost first
    std::map<Prompt, std::deque<Answer>> m_answers; // the newest first
};

Recollection* recollection()
{
    return GetDocGlobals() && currentInputPointManager() ? &GetDocGlobals()->part<Recollection>() : nullptr;
}

std::vector<ZrString> offers()
{
    Recollection* const own = recollection();
    return own ? own->offers() : std::vector<ZrString>();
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
    const std::vector<ZrString> texts = offers();
    return index >= 0 && index < static_cast<int>(texts.size()) ? texts[static_cast<std::size_t>(index)]
                                                                : ZrString();
}

void zrpiExecuteItem(int index)
{
    if (const ZrString text = zrpiItemLabel(index); !text.empty())
        zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), text + L"\n");
}

bool zrpiMoveNext(int steps)
{
    Recollection* const own = recollection();
    if (!own)
        return false;
    const int wanted = own->position + steps;
    own->position = std::clamp(wanted, -1, zrpiItemCount() - 1);
    return own->position == wanted;
}

ZrString zrpiGetCurrentString()
{
    Recollection* const own = recollection();
    return own ? zrpiItemLabel(own->position) : ZrString();
}

void zrpiResetPosition()
{
    if (Recollection* const own = recollection())
        own->position = -1;
}
