// BOX and WEDGE.
#include <cmath>

#include "application/pointer_position.h"
#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "display/display_services.h"
#include "input/temporary_variable.h"
#include "modeler/mesh.h"
#include "modeler/solid.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "runtime/ZrPoint.h"
#include "solids/message_names.h"
#include "solids/solid_commands.h"
#include "solids/standing.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"

namespace
{
enum class Body { Box, Wedge };

// Both run() and ask() go through askAll(), which fills the first point, the X axis and the three
// signed sizes. place(), shape() and mesh() work from these members alone, so a preview and the
// final body agree. An object serves one command, since m_hasLength and m_hasWidth are never
// cleared.
class BoxCommand
{
public:
    explicit BoxCommand(Body body, Made made = Made::Solid) : m_body(body), m_made(made) {}

    void run()
    {
        // The sizes are remembered only once the solid has been added, so a failed one doesn't
        // change the next defaults.
        if (askAll() && addSolid(place(), shape(m_height)))
            remember();
    }

    bool ask(AskedShape& asked)
    {
        const bool isGiven = askAll();
        if (isGiven)
            remember();
        // Filled even if the questions were cancelled: only the returned value tells whether the
        // sizes count.
        asked = {.place = matrixOf(place()), .length = m_length, .width = m_width, .height = m_height};
        return isGiven;
    }

private:
    // False, here and below: the command ends.
    bool askAll()
    {
        if (!askStart())
            return false;
        m_xAxis = userXAxis(); // on the face where he began
        m_rest = zredGetCurrentCursorPos();
        const ZrScopeGuard inItsPlane([&] { elevfake(m_first.z); }, elevunfake);
        // A cube, or a corner given with its height, leaves askBase() with m_height set, and the
        // last question is skipped. After Length and Width it is still 0.
        return askBase() && (isSize(m_height) || askItsHeight());
    }

    bool askStart()
    {
        const Answer answer = askPoint(Message::AskFirstCorner, m_first, {.layPlane = true});
        m_isCentred = answer.is(L"Center");
        return answer.isGiven() ||
               (m_isCentred && askPoint(Message::AskBoxCentre, m_first, {.layPlane = true}).isGiven());
    }

    bool askBase()
    {
        for (;;) {
            // Only a corner without length or width comes round again, once hasBase() has said
            // what is missing. Cube and Length leave the loop with their own result.
            const Answer answer = askCorner();
            if (answer.is(L"Cube"))
                return askLength(true);
            if (answer.is(L"Length"))
                return askLength(false) && askWidth();
            if (!answer.isGiven())
                return false;
            if (hasBase())
                return true;
        }
    }

    Answer askCorner()
    {
        // With ortho on, the pointer would be held to one axis, and the base would have no length
        // or no width.
        const TemporaryVariable anyWay(L"ORTHOMODE", 0);
        LocalPoint corner = m_first;
        const auto take = [&] {
            // From a centre at (5,5,0) to a corner at (8,7,0) the way is (3,2,0), doubled to
            // (6,4,0): along the X axis (1,0,0) that is length 6 and width 4. A corner on the
            // other side gives sizes below 0.
            const LocalVector way = (corner - m_first) * share();
            m_length = way.dotProduct(m_xAxis);
            m_width = way.dotProduct(yAxis());
            m_height = saysHeight() ? way.z : 0; // else it is asked for
        };
        const Answer answer =
            askPoint(m_isCentred ? Message::AskCornerOfBox : Message::AskOtherCorner, corner,
                     {.from = m_first,
                      .preview = shownBy(take),
                      .sizes = m_isCentred ? PointSizes::SidesFromCentre : PointSizes::SidesToCorner});
        take();
        return answer;
    }

    bool hasBase() const
    {
        if (!isSize(m_length))
            say(Message::LengthIsZero);
        else if (!isSize(m_width))
            say(Message::WidthIsZero);
        return isSize(m_length) && isSize(m_width);
    }

    // Along the way that the pointer shows, of a cube all three. Sizes below 0 lead to the other side.
    bool askLength(bool isCube)
    {
        GivenSize size;
        // Kept apart because each preview overwrites m_xAxis; when the pointer gives no way, the
        // axis returns to this one.
        const LocalVector usual = m_xAxis;
        const auto take = [&] {
            m_length = size.value;
            // Without a cube, a width and height left over from the corner question are cleared. A
            // leftover height would make askAll() skip its question.
            m_width = m_height = isCube ? m_length : 0;
            const LocalVector way(size.way.x, size.way.y, 0);
            m_xAxis = !way.isZeroLength() && turnsWithPointer() ? way.normal() : usual;
        };
        m_hasLength = true;
        if (!askSize({.question = Message::AskLength,
                      .last = lastSolid().length,
                      .notNegative = false,
                      .hasDirection = true,
                      .span = [&](const ZrGePoint3d&) { return shownSide(m_first, m_xAxis * m_length); },
                      .meant = [&](const LocalVector& way) { return way.length() * share(); }},
                     size, m_first, shownBy(take))
                 .isGiven())
            return false;
        take();
        return true;
    }

    // To the left, or to the side that the pointer was led to. A typed minus leads to the right beside both.
    bool askWidth()
    {
        const TemporaryVariable anyWay(L"ORTHOMODE", 0); // it is measured square to the length
        // The width is shown at the far end of the length: for a length of 6 that is 6 from a
        // corner, but 3 from the centre.
        const LocalPoint end = m_first + m_xAxis * (m_isCentred ? m_length / 2 : m_length);
        GivenSize size;
        const auto take = [&] {
            // A pointed width takes its side from the pointer's way. For a typed one the pointer
            // must have moved and lie clearly to the right: 4 then becomes -4, while a typed -4 is
            // -4 in either case.
            const bool isRight = size.source == GivenSize::Pointed
                                     ? size.way.dotProduct(yAxis()) < 0
                                     : hasMoved() && isSeenRight(end + size.way);
            m_width = isRight ? -std::abs(size.value) : size.value;
        };
        m_hasWidth = true;
        do {
            if (!askSize({.question = Message::AskWidth,
                          .last = lastSolid().width,
                          .notNegative = false,
                          .span = [&](const ZrGePoint3d&) { return shownSide(end, yAxis() * m_width); },
                          .meant =
                              [&](const LocalVector& way) {
                                  // Only the part square to the length counts, without its sign,
                                  // because take() chooses the side.
                                  return std::abs(way.dotProduct(yAxis())) * share();
                              }},
                         size, end, shownBy(take))
                     .isGiven())
                return false;
            take();
        } while (!hasBase());
        return true;
    }

    // A mouse that was only left somewhere chooses no side.
    bool hasMoved() const { return zredGetCurrentCursorPos() != m_rest; }

    // A pointer that rests since it showed the way of the length lies on that line, or beside it by chance:
    // each question may have led it onto a track.
    bool isSeenRight(const LocalPoint& pointer) const
    {
        // Positive to the left of the length, negative to the right; taking it off the pointer
        // gives the nearest point on the line.
        const double aside = (pointer - m_first).dotProduct(yAxis());
        const LocalPoint onLine = pointer - yAxis() * aside;
        ZrPoint<int> p, q;
        // The distance is measured on the screen, so the zoom doesn't matter. With APERTURE at 10
        // and a scaling of 1.5 the pointer has to be more than 30 pixels off the line. A point
        // that can't be turned into pixels counts as not seen there.
        return aside < 0 && localToPixel(pointer.numbers().data(), &p.x, &p.y) &&
               localToPixel(onLine.numbers().data(), &q.x, &q.y) &&
               std::hypot(p.x - q.x, p.y - q.y) > 2 * getSysVarInt(L"APERTURE") * zredGetDpiScalingValue();
    }

    bool askItsHeight()
    {
        const LocalVector across = m_xAxis * m_length + yAxis() * m_width;
        // The height is shown at the corner opposite the first one. Of a centred box this corner
        // lies at half height, hence the growth both ways.
        Standing solid{.base = m_first + (m_isCentred ? across / 2 : across), .growsBothWays = m_isCentred};
        const auto take = [&] { m_height = solid.height; };
        const bool isGiven = askHeight(solid, Freedom::Height, shownBy(take));
        take();
        return isGiven;
    }

    LocalVector yAxis() const { return localUp.crossProduct(m_xAxis); }
    double share() const { return m_isCentred ? 2 : 1; } // of what the pointer shows from the middle
    ShownLength shownSide(const LocalPoint& from, const LocalVector& side) const
    {
        // Round a centre the side runs equally to both ends: one of length 6 goes from -3 to 3.
        const LocalPoint start = m_isCentred ? from - side / 2 : from;
        return {inWorld(start), inWorld(start + side)};
    }

    SolidPlace place() const
    {
        // The place is the middle of the body, and the signs of the sizes move it to the proper
        // side. From a corner at (0,0,0), length -4, width 2 and height 6 along the X axis (1,0,0)
        // give (-2,1,3).
        const LocalVector half = (m_xAxis * m_length + yAxis() * m_width + localUp * m_height) / 2;
        return {m_isCentred ? m_first : m_first + half, m_xAxis};
    }

    SolidShape shape(double height) const
    {
        // Length and width are read when the function is called, not when it is made, so it must
        // be used while this object lives. The height is copied: run() passes it as it is, a
        // preview passes shownSize() of it.
        return [this, height](ZrDb3dSolid& solid) {
            const double length = shownSize(m_length), width = shownSize(m_width);
            return m_body == Body::Box ? solid.createBox(length, width, height)
                                       : solid.createWedge(length, width, height);
        };
    }

    std::unique_ptr<ZrDbEntity> mesh() const
    {
        // meshAt() is handed half sizes: a body of 6 by 4 by 2 gives 3, 2 and 1.
        const ZrGeScale3d half(shownSize(m_length) / 2, shownSize(m_width) / 2, shownSize(m_height) / 2);
        return meshAt(place(), half, [this](ZrDbSubDMesh& mesh, const ZrGeMatrix3d& where) {
            return m_body == Body::Box
                       ? mesh.setBox(where, meshDivisions(L"DIVMESHBOXLENGTH"),
                                     meshDivisions(L"DIVMESHBOXWIDTH"), meshDivisions(L"DIVMESHBOXHEIGHT"), 0)
                       : mesh.setWedge(
                             where, meshDivisions(L"DIVMESHWEDGELENGTH"), meshDivisions(L"DIVMESHWEDGEWIDTH"),
                             meshDivisions(L"DIVMESHWEDGEHEIGHT"), meshDivisions(L"DIVMESHWEDGESLOPE"),
                             meshDivisions(L"DIVMESHWEDGEBASE"), 0);
        });
    }

    template <class Take> CurveMaker shownBy(Take take)
    {
        // take() has to come first, since what follows reads the members it sets. It is copied,
        // but it refers to locals of the asking method, so the maker mustn't be kept beyond that
        // method.
        return [this, take] {
            take();
            return m_made == Made::Mesh ? mesh() : solidAt(place(), shape(shownSize(m_height)));
        };
    }

    void remember() const
    {
        // Length and width are kept without their sign, which only told the side; the height keeps
        // its own. Sizes that came from a corner don't replace the defaults for length and width,
        // and a cube replaces only the length.
        lastSolid().height = m_height;
        if (m_hasLength)
            lastSolid().length = std::abs(m_length);
        if (m_hasWidth)
            lastSolid().width = std::abs(m_width);
    }

    const Body m_body;
    const Made m_made;
    LocalPoint m_first;  // a corner, or the centre
    ZrPoint<int> m_rest; // of the pointer, when that was given
    bool m_isCentred = false, m_hasLength = false, m_hasWidth = false;
    LocalVector m_xAxis;
    double m_length = 0, m_width = 0, m_height = 0; // from the first point; below 0: against the axis
};
} // namespace

void boxCommand()
{
    BoxCommand(Body::Box).run();
}

void wedgeCommand()
{
    BoxCommand(Body::Wedge).run();
}

// Made::Mesh only changes what the previews show. Nothing is added to the drawing here; the place
// and the signed sizes go back in asked.
bool askBox(AskedShape& asked)
{
    return BoxCommand(Body::Box, Made::Mesh).ask(asked);
}

bool askWedge(AskedShape& asked)
{
    return BoxCommand(Body::Wedge, Made::Mesh).ask(asked);
}
