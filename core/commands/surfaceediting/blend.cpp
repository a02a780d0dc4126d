// SURFBLEND: a surface from some edges to others, which goes on as the faces there do.
#include "application/say.h"
#include "questions/questions.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaces/shown_body.h"
#include "surfaces/smoothness.h"

namespace
{
// One run of the command: picks both sets of edges, shows a first blend, then lets the user adjust
// it until it is accepted. show builds the whole recipe anew from m_start and m_end, so a question
// only has to change these.
class Blending
{
public:
    void run()
    {
        if (!zr::shapeKernel() || !askEdges(Message::AskBlendStart, m_start, 0) ||
            !askEdges(Message::AskBlendEnd, m_end, 1))
            return;
        // A tangent blend isn't possible everywhere, so the second try only has to touch the faces
        // on both sides.
        if (!show()) {
            m_start.smoothness = m_end.smoothness = zr::Smoothness::Touches;
            if (!show())
                return say(Message::CannotBlend);
        }
        adjust();
    }

private:
    struct End {
        std::vector<zr::SurfaceSource> edges;
        zr::Smoothness smoothness = zr::Smoothness::Tangent;
        double bulge = 0.5;
    };

    // False: cancelled, or nothing was selected.
    static bool askEdges(unsigned question, End& end, int line)
    {
        PickedEdges picked(PickedEdges::Of::AnyBody);
        const Answer answer = picked.askChains(question);
        end.edges = picked.sources(line);
        // Only Enter ends the choice well, and only with something picked.
        return answer.isNothing() && !picked.isEmpty();
    }

    bool show()
    {
        // The order is fixed: smoothness and bulge of the start, then those of the end. The
        // sources follow the same order, and their line number, 0 or 1, tells the two sides apart.
        zr::SurfaceRecipe blend{zr::SurfaceRecipe::Blend,
                                {static_cast<double>(m_start.smoothness), m_start.bulge,
                                 static_cast<double>(m_end.smoothness), m_end.bulge},
                                m_start.edges};
        blend.sources.insert(blend.sources.end(), m_end.edges.begin(), m_end.edges.end());
        return m_blend.show(blend);
    }

    void adjust()
    {
        for (;;) {
            const Answer answer = askWord(Message::AskBlendDone);
            // The only way that keeps the blend; the other ways out leave without accept().
            if (answer.isNothing())
                return void(m_blend.accept());
            // Each keyword but CONtinuity leads to the bulges.
            if (!answer.isOption() || !(answer.is(L"CONtinuity") ? askContinuity() : askBulges()))
                return;
            // After a failure the new values stay in m_start and m_end, so the next show uses them
            // too.
            if (!show())
                say(Message::CannotBlend); // as it was before
        }
    }

    bool askContinuity()
    {
        return askSmoothness(Message::AskStartSmoothness, m_start.smoothness) &&
               askSmoothness(Message::AskEndSmoothness, m_end.smoothness);
    }
    bool askBulges()
    {
        return askBulge(Message::AskStartBulge, m_start.bulge) && askBulge(Message::AskEndBulge, m_end.bulge);
    }
    static bool askBulge(unsigned question, double& bulge)
    {
        // Zero is allowed, and the present bulge is offered as the default.
        return askNumber(question, bulge, {.byDefault = bulge, .notNegative = true}).isGiven();
    }

    End m_start, m_end;
    ShownBody m_blend;
};
} // namespace

void ccSRFBLEND();
void ccSRFBLEND()
{
    // A new object each time, so smoothness and bulge start from their defaults again.
    Blending().run();
}
