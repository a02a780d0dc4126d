// ELLIPSE: by an axis and the other one, or as a circle that lies on an isometric plane; whole, or a part.
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbHeader.h"
#include "dragging/entity_drag.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "input/temporary_variable.h"
#include "input/ZrEdJig.h"
#include "variables/system_variables.h"

using std::numbers::pi;

namespace
{
struct HalfAxes {
    ZrGePoint3d centre;
    ZrGeVector3d first;
    double other = 0; // across

    bool isEllipse() const
    {
        constexpr double flattest = 0.01;
        const auto [shorter, longer] = std::minmax({first.length(), other});
        return shorter > 0 && std::isfinite(longer) && shorter >= flattest * longer;
    }
    ZrGeVector3d across() const { return ZrGeVector3d(-first.y, first.x, 0).normal() * other; }
};

std::unique_ptr<ZrDbEllipse> ellipseOf(const HalfAxes& axes)
{
    if (!axes.isEllipse())
        return nullptr;
    const double first = axes.first.length();
    const bool isSwapped = axes.other > first;
    return std::make_unique<ZrDbEllipse>(inWorld(axes.centre), planeNormal(),
                                         inWorld(isSwapped ? axes.across() : axes.first),
                                         isSwapped ? first / axes.other : axes.other / first);
}

// PELLIPSE: arcs that nearly are one, as old drawings have them. They pass through the ends of the axes and
// half-way between them, in the direction of the ellipse.
std::unique_ptr<ZrDbEntity> polylineOf(const HalfAxes& axes)
{
    if (!axes.isEllipse())
        return nullptr;
    auto made = std::make_unique<ZrDb2dPolyline>();
    made->setNormal(planeNormal());
    made->setElevation(axes.centre.z);
    made->setThickness(activeHeader()->thickness());
    constexpr int vertices = 8;
    for (int i = 0; i < vertices; ++i) {
        const double angle = 2 * pi * i / vertices, c = std::cos(angle), s = std::sin(angle);
        const ZrGePoint3d place = axes.centre + axes.first * c + axes.across() * s;
        auto* const vertex = new ZrDb2dVertex({place.x, place.y, 0});
        made->appendVertex(vertex);
        if (i % 2 == 0)
            continue;
        vertex->setTangent(angleOf(axes.across() * c - axes.first * s));
        vertex->useTangent();
    }
    made->makeClosed();
    made->curveFit();
    return made;
}

// A part of an ellipse. Angles count from its longer axis.
class EllipticalArc
{
public:
    explicit EllipticalArc(const ZrDbEllipse& whole)
        : m_whole(whole), m_base(L"ANGBASE", angleOf(inPlane(whole.majorAxis())) - angleInPlane(0))
    {
    }

    // Null: cancelled.
    std::unique_ptr<ZrDbEntity> ask()
    {
        const auto showWhole = [&] { return part(0, 2 * pi); };
        if (!askAngleOrParameter(Message::AskStartAngle, Message::AskStartParameter, Message::StartKeywords,
                                 showWhole))
            return nullptr;
        const double start = parameterOf(m_value); // the end may be given in the other way
        const auto showPart = [&] { return part(start, parameterOf(m_value)); };
        if (askAngleOrParameter(Message::AskEndAngle, Message::AskEndParameter, Message::EndKeywords,
                                showPart))
            return showPart();
        return m_wantsIncluded ? askIncluded(start) : nullptr;
    }

private:
    static ZrGeVector3d inPlane(ZrGeVector3d vector)
    {
        cvwtlv(vector.data(), vector.data());
        return vector;
    }

    int read(const ZrString& question, unsigned control, const wchar_t* keywords, const CurveMaker& make)
    {
        ZrGePoint3d centre;
        cvwtl(m_whole.center().data(), centre.data());
        setLastInputPoint(centre);
        prompt(question);
        const int status = askWithPreview(
            [&] {
                double raw = 0;
                CZrGetUserInput input(static_cast<int>(control | InputControl::FromLastPoint), keywords);
                return input.GetRawAngle(&m_value, &raw);
            },
            make);
        return status == ZrEdJig::Unchanged ? UDStatus::Value : status;
    }

    bool askAngleOrParameter(unsigned angleQuestion, unsigned parameterQuestion, unsigned keywords,
                             const CurveMaker& make)
    {
        enum Option { Angle = 1, Parameter, Included };
        for (;;) {
            const int status = read(rcCoreMsg(m_isParameter ? parameterQuestion : angleQuestion),
                                    InputControl::MatchKeywords, rcCoreMsg(keywords), make);
            m_wantsIncluded = status == Included;
            if (status != Angle && status != Parameter)
                return status == UDStatus::Value;
            m_isParameter = status == Parameter;
        }
    }

    // From the start on; Enter: the half.
    std::unique_ptr<ZrDbEntity> askIncluded(double start)
    {
        const double first = m_isParameter ? start : m_whole.angleAtParam(start);
        const auto show = [&] { return part(start, parameterOf(first + m_value)); };
        m_value = pi;
        const int status = read(ZrString::format(rcCoreMsg(Message::AskIncludedOfEllipse), pi),
                                InputControl::AllowNull, nullptr, show);
        if (status == UDStatus::Null)
            m_value = pi;
        return status == UDStatus::Value || status == UDStatus::Null ? show() : nullptr;
    }

    double parameterOf(double value) const { return m_isParameter ? value : m_whole.paramAtAngle(value); }

    // Between two parameters. Where it ends at its start it is whole.
    std::unique_ptr<ZrDbEntity> part(double from, double to) const
    {
        constexpr double nothing = 1e-7;
        double length = std::fmod(to - from, 2 * pi);
        if (length < 0)
            length += 2 * pi;
        if (length < nothing)
            length = 2 * pi;
        return std::make_unique<ZrDbEllipse>(m_whole.center(), m_whole.normal(), m_whole.majorAxis(),
                                             m_whole.axisRatio(), from, from + length);
    }

    const ZrDbEllipse& m_whole;
    const TemporaryReal m_base;
    double m_value = 0;
    bool m_isParameter = false, m_wantsIncluded = false;
};

class EllipseCommand
{
public:
    void run()
    {
        const int form = askForm();
        bool goesOn = form == UDStatus::Value ? askAxis()
                      : form == Centre        ? askCentre()
                                              : form == Isocircle && askCircle();
        while (goesOn && !draw())
            goesOn = form != Isocircle && askOther();
    }

private:
    enum Option { Centre = 1, Arc, Isocircle };

    // What a question offers depends on the plane.
    int askForm()
    {
        const auto ask = [&](unsigned flat, unsigned flatKeywords, unsigned isometric, unsigned keywords) {
            return askFirstPoint(rcCoreMsg(m_isIsometric ? isometric : flat), m_first,
                                 rcCoreMsg(m_isIsometric ? keywords : flatKeywords));
        };
        if (!m_isPolyline) {
            const int form = ask(Message::AskAxisEndOrArc, Message::EllipseArcKeywords,
                                 Message::AskAxisEndOrAny, Message::AnyEllipseKeywords);
            m_isArc = form == Arc;
            if (!m_isArc)
                return form;
        }
        constexpr int second = 2;
        const int form = ask(Message::AskAxisEnd, Message::EllipseKeywords, Message::AskAxisEndOrCircle,
                             Message::EllipseOrCircleKeywords);
        return form == second ? static_cast<int>(Isocircle) : form;
    }

    // At the height of the point before.
    static bool askEnd(unsigned question, const ZrGePoint3d& from, ZrGePoint3d& end)
    {
        const bool isGiven = askOtherPoint(rcCoreMsg(question), end, from) == UDStatus::Value;
        end.z = from.z;
        return isGiven;
    }

    bool askAxis()
    {
        ZrGePoint3d end;
        if (!askEnd(Message::AskOtherAxisEnd, m_first, end))
            return false;
        m_axes.centre = m_first + (end - m_first) / 2;
        m_axes.first = end - m_axes.centre;
        return askOther();
    }

    bool askCentre()
    {
        ZrGePoint3d end;
        if (askFirstPoint(rcCoreMsg(Message::AskEllipseCentre), m_axes.centre) != UDStatus::Value ||
            !askEnd(Message::AskEndOfAxis, m_axes.centre, end))
            return false;
        m_axes.first = end - m_axes.centre;
        return askOther();
    }

    // Its length, or how far a circle has turned about the first one.
    bool askOther()
    {
        constexpr int rotation = 1;
        const auto span = [&](const ZrGePoint3d&) {
            return std::pair(inWorld(m_axes.centre), inWorld(m_axes.centre + m_axes.across()));
        };
        const int status = askDistance(
            rcCoreMsg(Message::AskOtherAxis), m_axes.other, rcCoreMsg(Message::RotationKeyword),
            [&] { return shown(); }, m_axes.centre, Signed::No, span);
        if (status != rotation)
            return status == UDStatus::Value;
        double angle = 0;
        const auto turn = [&] {
            m_axes.other = std::abs(std::cos(angle)) * m_axes.first.length();
            return shown();
        };
        if (askAngle(rcCoreMsg(Message::AskEllipseRotation), angle, AngleKind::Included, m_axes.centre,
                     turn) != UDStatus::Value)
            return false;
        turn();
        return true;
    }

    // As it is seen on the plane that the user draws on.
    bool askCircle()
    {
        constexpr int diameter = 1;
        double value = 0;
        const auto lay = [&](double share) {
            return [&, share] {
                constexpr double axisAngles[] = {pi * 7 / 6, pi / 2, pi * 5 / 6};
                const double angle =
                    angleInPlane(axisAngles[getSysVarInt(L"SNAPISOPAIR", 0) % 3] + getSysVarReal(L"SNAPANG"));
                const double radius = value * share;
                m_axes.first = ZrGeVector3d(std::cos(angle), std::sin(angle), 0) * (radius * std::sqrt(0.5));
                m_axes.other = radius * std::sqrt(1.5);
                return shown();
            };
        };
        if (askFirstPoint(rcCoreMsg(Message::AskCircleCentre), m_axes.centre) != UDStatus::Value)
            return false;
        int status = askDistance(rcCoreMsg(Message::AskCircleRadius), value,
                                 rcCoreMsg(Message::DiameterKeyword), lay(1), m_axes.centre);
        const double share = status == diameter ? 0.5 : 1;
        if (status == diameter)
            status =
                askDistance(rcCoreMsg(Message::AskCircleDiameter), value, nullptr, lay(share), m_axes.centre);
        lay(share)();
        return status == UDStatus::Value;
    }

    std::unique_ptr<ZrDbEntity> shown() const
    {
        return m_isPolyline ? polylineOf(m_axes) : ellipseOf(m_axes);
    }

    // False: there is no such ellipse, and the user is asked again.
    bool draw() const
    {
        std::unique_ptr<ZrDbEntity> made = shown();
        if (!made)
            return !refuseAndAskAgain(Message::NoSuchEllipse);
        if (m_isArc)
            made = EllipticalArc(static_cast<const ZrDbEllipse&>(*made)).ask();
        addToDrawing(std::move(made));
        return true;
    }

    const bool m_isIsometric = getSysVarInt(L"SNAPSTYL", 0), m_isPolyline = getSysVarInt(L"PELLIPSE", 0);
    ZrGePoint3d m_first;
    HalfAxes m_axes;
    bool m_isArc = false;
};
} // namespace

void ellipseCmd()
{
    EllipseCommand().run();
}
