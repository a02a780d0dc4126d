// Click after click on faces or edges of one solid, with words to take steps back, to let parts go and to
// take all.
#include <algorithm>
#include <numeric>

#include "application/say.h"
#include "questions/questions.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"

namespace
{

// Asks until Enter or a cancel ends it and changes the caller's ChosenParts as it goes. What was
// chosen before a change goes to m_steps, from which Undo puts it back.
class PartChoice
{
public:
    PartChoice(ChosenParts& parts, PartKind kind, unsigned question, ZrDbObjectId only)
        : m_parts(parts), m_kind(kind), m_question(question), m_only(only)
    {
    }

    // True needs both Enter and at least one part. After a cancel the parts chosen so far are
    // still in m_parts, so the caller must go by the result.
    bool run()
    {
        for (;;) {
            PickedPart part;
            const Answer answer = pickPart(m_kind, question(), part);
            if (answer.isGiven())
                take(part);
            else if (answer.is(L"Undo"))
                undo();
            else if (answer.is(L"ALL"))
                takeAll();
            else if (answer.isOption())
                m_removes = !m_removes;
            else
                return answer.isNothing() && !m_parts.isEmpty();
        }
    }

private:
    using Numbers = std::vector<int>;

    Question question() const
    {
        const unsigned options = m_removes ? Message::WordsToLetGo : Message::WordsToChoose;
        return {rcCoreMsg(m_question) + rcCoreMsg(options), rcCoreOptions(options)};
    }
    // The parts chosen settle the solid; once all are let go, m_only counts again.
    ZrDbObjectId solid() const { return m_parts.isEmpty() ? m_only : m_parts.solid(); } // null: any

    void take(const PickedPart& part)
    {
        if (part.number < 0)
            return say(m_kind == PartKind::Edge ? Message::NoEdgeThere : Message::NoFaceThere);
        if (!solid().isNull() && part.solid != solid())
            return say(Message::PartOfOtherSolid);
        // Copied before the change, for note() to compare with and to keep for Undo.
        const Numbers before = m_parts.numbers();
        const bool isChosen = std::ranges::find(before, part.number) != before.end();
        if (isChosen) // a second click lets it go
            m_parts.remove(part.number);
        else if (!m_removes)
            m_parts.add(part);
        // While parts are let go, a click on one that is not chosen changes nothing, and note()
        // then records no step.
        note(part.solid, before);
    }

    void takeAll()
    {
        const Numbers before = m_parts.numbers();
        const ZrDbObjectId owner = solid();
        const zr::SharedShape shape = shapeOfSolid(owner);
        if (!shape)
            return say(Message::ChooseOneFirst);
        // Left empty while parts are let go, so that set() below drops them all. Otherwise a solid
        // of 12 edges gives 0 to 11, less the seams.
        Numbers all;
        if (!m_removes) {
            const zr::ShapeTables& tables = shape->tables();
            all.resize(m_kind == PartKind::Edge ? tables.edges.size() : tables.faces.size());
            std::iota(all.begin(), all.end(), 0);
            if (m_kind == PartKind::Edge)
                std::erase_if(all, [&](int edge) { return shape->isSeam(edge); });
        }
        m_parts.set(owner, all);
        note(owner, before);
    }

    void undo()
    {
        if (m_steps.empty())
            return say(Message::NothingToTakeBack);
        // Goes past note(), or the step back would itself become a step and a second Undo would
        // bring the change back again.
        m_parts.set(m_steps.back().solid, m_steps.back().before);
        m_steps.pop_back();
        tellCount();
    }

    void note(ZrDbObjectId solid, const Numbers& before)
    {
        // An unchanged choice adds no step; otherwise Undo would seem to do nothing.
        if (m_parts.numbers() != before)
            m_steps.push_back({solid, before});
        tellCount();
    }

    void tellCount() const { say(Message::PartsChosen, static_cast<int>(m_parts.numbers().size())); }

    struct Step {
        ZrDbObjectId solid;
        Numbers before;
    };
    ChosenParts& m_parts;
    const PartKind m_kind;
    const unsigned m_question;
    const ZrDbObjectId m_only;
    std::vector<Step> m_steps;
    bool m_removes = false;
};

} // namespace

bool chooseParts(ChosenParts& parts, PartKind kind, unsigned question, ZrDbObjectId solid)
{
    return PartChoice(parts, kind, question, solid).run();
}
