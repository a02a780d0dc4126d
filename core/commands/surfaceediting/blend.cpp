// SURFBLEND: a surface from one edge to another, which goes on as the faces there do.
#include "application/say.h"
#include "base/codes.h"
#include "input/keyword_question.h"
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
        PickedPart first, second;
        if (!zr::shapeKernel() || !askEdge(Message::AskBlendStart, first) ||
            !askEdge(Message::AskBlendEnd, second))
            return;
        if (first == second)
            return say(Message::CannotBlend);
        m_start.edge = {shapeOfAny(first.solid), first.number};
        m_end.edge = {shapeOfAny(second.solid), second.number};
        if (!show()) {
            m_start.smoothness = m_end.smoothness = zr::Smoothness::Touches;
            if (!show())
                return say(Message::CannotBlend);
        }
        adjust();
    }

private:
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
        return askBulge(Message::AskStartBulge, m_start.bulge) && askBulge(Message::AskEndBulge, m_end.bulge);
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
