// SURFBLEND: a surface from some edges to others, which goes on as the faces there do.
#include "application/say.h"
#include "base/codes.h"
#include "input/keyword_question.h"
#include "input/number_question.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaceediting/private/smoothness.h"
#include "surfaces/shown_body.h"

namespace
{
class Blending
{
public:
    void run()
    {
        if (!zr::shapeKernel() || !askEdges(Message::AskBlendStart, m_start, 0) ||
            !askEdges(Message::AskBlendEnd, m_end, 1))
            return;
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
        const int answer = picked.askChains(question, Message::BlendKeywords);
        end.edges = picked.sources(line);
        return answer == UDStatus::Null && !picked.isEmpty();
    }

    bool show()
    {
        zr::SurfaceRecipe blend{zr::SurfaceRecipe::Blend,
                                {static_cast<double>(m_start.smoothness), m_start.bulge,
                                 static_cast<double>(m_end.smoothness), m_end.bulge},
                                m_start.edges};
        blend.sources.insert(blend.sources.end(), m_end.edges.begin(), m_end.edges.end());
        return m_blend.show(blend);
    }

    void adjust()
    {
        constexpr int continuity = 1;
        for (;;) {
            const int answer = askKeyword(Message::AskBlendDone, Message::BlendDoneKeywords);
            if (answer == UDStatus::Null)
                return void(m_blend.accept());
            if (answer < 1 || !(answer == continuity ? askContinuity() : askBulges()))
                return;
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
        return askNumber(Message::AskStartBulge, m_start.bulge, InputControl::NotNegative) &&
               askNumber(Message::AskEndBulge, m_end.bulge, InputControl::NotNegative);
    }

    End m_start, m_end;
    ShownBody m_blend;
};
} // namespace

void ccSRFBLEND();
void ccSRFBLEND()
{
    Blending().run();
}
