// SURFOFFSET: surfaces at a distance from others, or the solids between them.
#include <cmath>

#include "application/say.h"
#include "drawing/new_curves.h"
#include "modeler/shape_kernel.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/selected_sheets.h"
#include "surfaces/bodies.h"
#include "surfaces/expressions.h"
#include "variables/system_variables.h"

namespace
{
// Holds the sign too: a flipped offset by 3 is offered as -3 next time.
double lastDistance = 1; // of the last offset, in whichever drawing

const wchar_t* onOrOff(bool isOn)
{
    return rcCoreMsg(isOn ? Message::On : Message::Off);
}

// One run of the command: picks sheets, settles distance and modes, then makes either offset
// surfaces or solids. Both ways count what they made in m_made and report failures through
// noteUnmoved, and run tells the user at the end.
class Offsetting
{
public:
    void run()
    {
        say(Message::ConnectsNow, onOrOff(m_connects));
        m_sheets = askSheets(Message::AskToOffset);
        zr::ShapeKernel* const kernel = zr::shapeKernel();
        if (m_sheets.empty() || !kernel || !askDistance())
            return;
        m_isSolid ? thicken(*kernel) : offset();
        say(Message::OffsetResult, static_cast<int>(m_sheets.size()), m_made);
        if (m_failed > 0) {
            say(Message::OffsetFailures, m_failed);
            tellWhyNotMoved(m_unmoved, Message::OffsetTooFar);
        }
        // A run that made nothing leaves the old default for the next one.
        if (m_made > 0)
            lastDistance = m_distance;
    }

private:
    // False: cancelled.
    bool askDistance()
    {
        const bool mayFollow = surfacesFollow();
        constexpr double least = 1e-6;
        double given = lastDistance;
        const ZrDbExtents& box = m_sheets.front().shape->box();
        const ZrGePoint3d middle = box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
        QuickPreview preview;
        // Reads given and m_isFlipped at each call, so it follows both the pointer and the Flip
        // keyword.
        const auto shown = [&] { // the first one
            return preview.show([&](double most) {
                return zr::shapeKernel()->offset({m_sheets.front().shape}, m_isFlipped ? -given : given,
                                                 most);
            });
        };
        for (;;) {
            // Set back each round, as the last question may have left another value in it.
            given = lastDistance;
            // The colons are needed: without them the member of the same name would be meant.
            const Answer answer =
                ::askDistance(mayFollow ? Message::AskOffsetOrExpression : Message::AskOffset, given,
                              {.byDefault = lastDistance,
                               .notZero = true,
                               .from = LocalPoint::fromWorld(middle),
                               .preview = shown});
            if (answer.is(L"Flip")) {
                // From both sides, Flip goes back to the plain side; otherwise it changes from one
                // side to the other.
                m_isFlipped = !m_isFlipped && !m_isOnBothSides;
                m_isOnBothSides = false;
                say(m_isFlipped ? Message::OffsetFlipped : Message::OffsetUnflipped);
            } else if (answer.is(L"Both")) {
                m_isOnBothSides = true;
                say(Message::OffsetOnBothSides);
            } else if (answer.is(L"Solid")) {
                m_isSolid = true;
                say(Message::OffsetMakesSolids);
            } else if (answer.is(L"Connect")) {
                if (!askConnection())
                    return false;
            } else if (answer.is(L"Expression")) {
                if (const auto measure = askMeasure()) {
                    m_expression = measure->expression;
                    // An expression ends the questions at once. Without a measure the distance is
                    // asked again, unless the user cancelled.
                    m_distance = m_isFlipped ? -measure->value : measure->value;
                    return true;
                }
                if (cancel())
                    return false;
            } else {
                if (answer.isCancelled())
                    return false;
                m_distance = m_isFlipped ? -given : given;
                // Near zero the result would lie on the sheet itself, so the question comes again.
                if (std::abs(given) > least)
                    return true;
                say(Message::OffsetIsZero);
            }
        }
    }

    bool askConnection()
    {
        const Answer answer = askWord(Message::AskConnect, {.byDefault = m_connects ? L"Yes" : L"No"});
        if (!answer.isOption())
            return false;
        m_connects = answer.is(L"Yes");
        // Saved right away, so the choice stays even if the offset is then cancelled.
        setSysVarInt(L"SURFOFFSETCONNECT", m_connects);
        return true;
    }

    // One flag for each sheet. With both sides none is turned, as the result covers either side
    // anyway.
    std::vector<bool> turnedSheets() const
    {
        return m_isOnBothSides ? std::vector<bool>(m_sheets.size()) : turnedToNeighbours(shapesOf(m_sheets));
    }

    void offset()
    {
        // Connected sheets go into one group and become one recipe; otherwise each sheet has its
        // own.
        std::vector<std::vector<zr::SurfaceSource>> groups(m_connects ? 1 : m_sheets.size());
        for (std::size_t i = 0; i < m_sheets.size(); ++i)
            groups[m_connects ? 0 : i].push_back(sourceOf(m_sheets[i].id));
        // Must be as long as groups, because it is read with the same index. turnedSheets counts
        // sheets, which doesn't fit the single group of connected ones. With an expression nothing
        // is turned either.
        const std::vector<bool> isTurned =
            m_connects || !m_expression.empty() ? std::vector<bool>(groups.size()) : turnedSheets();
        // The second round, with the opposite sign, is reached only for both sides.
        for (const double distance : {m_distance, -m_distance}) {
            for (std::size_t i = 0; i < groups.size(); ++i) {
                const zr::SurfaceRecipe recipe{zr::SurfaceRecipe::Offset,
                                               {isTurned[i] ? -distance : distance},
                                               groups[i],
                                               {},
                                               {},
                                               m_expression};
                // A connected group fails as a whole: it counts as one failure, but all its sheets
                // are noted for the explanation.
                if (addSurface(recipe).empty())
                    noteUnmoved(m_connects ? shapesOf(m_sheets) : std::vector{m_sheets[i].shape});
                else
                    ++m_made;
            }
            if (!m_isOnBothSides)
                return;
        }
    }

    // Keeps the shapes as well as the count, since tellWhyNotMoved needs them.
    void noteUnmoved(const std::vector<zr::SharedShape>& sheets)
    {
        ++m_failed;
        m_unmoved.insert(m_unmoved.end(), sheets.begin(), sheets.end());
    }

    void thicken(zr::ShapeKernel& kernel)
    {
        const std::vector<bool> isTurned = turnedSheets();
        for (std::size_t i = 0; i < m_sheets.size(); ++i) {
            const SelectedSheet& sheet = m_sheets[i];
            // For both sides the sheet is first moved back by the distance and then thickened by
            // twice as much. With 2 it starts at -2 and is 4 thick, so the solid reaches from -2
            // to 2 with the sheet in the middle. A negative distance gives the same solid from the
            // other side.
            const zr::SharedShape base =
                m_isOnBothSides ? kernel.offset({sheet.shape}, -m_distance).shape : sheet.shape;
            const double thickness = m_isOnBothSides ? 2 * m_distance : m_distance;
            // A base that couldn't be offset gives a null id and so ends up as a failure like any
            // other.
            const ZrDbObjectId made =
                base ? addBody(kernel.thickened(base, isTurned[i] ? -thickness : thickness).shape)
                     : ZrDbObjectId();
            if (made.isNull()) {
                noteUnmoved({sheet.shape});
                continue;
            }
            ++m_made;
            // Only after the solid exists; a sheet that failed is left in the drawing.
            deleteSource(sheet.id, {made});
        }
    }

    std::vector<SelectedSheet> m_sheets;
    double m_distance = 0;
    ZrString m_expression; // of the distance
    bool m_isFlipped = false, m_isOnBothSides = false, m_isSolid = false;
    // Starts from the system variable, where only 1 means on; askConnection writes it back.
    bool m_connects = getSysVarInt(L"SURFOFFSETCONNECT") == 1;
    int m_made = 0, m_failed = 0;
    std::vector<zr::SharedShape> m_unmoved; // of those that failed
};
} // namespace

void ccSURFOFFSET();
void ccSURFOFFSET()
{
    Offsetting().run();
}
