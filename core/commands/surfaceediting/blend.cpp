// SURFBLEND: a surface from some edges to others, which goes on as the faces there do.
#include "application/say.h"
#include "base/codes.h"
#include "input/keyword_question.h"
#include "input/number_question.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaceediting/private/shown_surface.h"

namespace
{
class Blending
{
public:
    void run()
    {
        if (!zr::shapeKernel() || !askEdges(Message::AskBlendStart, m_start) ||
            !askEdges(Message::AskBlendEnd, m_end))
            return;
        if (!show()) {
            m_start.smoothness = m_end.smoothness = zr::Smoothness::Touches;
            if (!show())
                return say(Message::CannotBlend);
        }
        adjust();
    }

private:
    // False: cancelled, or nothing was selected.
    static bool askEdges(unsigned question, zr::BlendEnd& end)
    {
        PickedEdges picked(PickedEdges::Of::AnyBody);
        const int answer = picked.askChains(question, Message::BlendKeywords);
        end.edges = picked.edges();
        return answer == UDStatus::Null && !picked.isEmpty();
    }

    bool show() { return m_blend.show(zr::shapeKernel()->blended(m_start, m_end).shape); }

    void adjust()
    {
        constexpr int continuity = 1;
        for (;;) {
            const int answer = askKeyword(Message::AskBlendDone, Message::BlendDoneKeywords);
            if (answer == UDStatus::Null)
                return m_blend.accept();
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

    zr::BlendEnd m_start, m_end;
    ShownSurface m_blend;
};
} // namespace

void ccSRFBLEND();
void ccSRFBLEND()
{
    Blending().run();
}
